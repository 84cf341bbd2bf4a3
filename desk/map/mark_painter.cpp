#include <cmath>

#include "desk/map/layer_painters.h"
#include "desk/map/qt_styles.h"
#include "engines/geometry/search/for_each_where.h"

namespace desk {
namespace {

struct Spot {
    std::int32_t x;
    std::int32_t y;
    std::uint32_t symbol;
};

/// A premultiplied colour over an opaque one, two channels at a time.
QRgb blended(QRgb above, QRgb below) {
    constexpr std::uint32_t redBlue = 0x00FF00FF;
    const std::uint32_t rest = 256 - qAlpha(above);
    const QRgb shining = ((below & redBlue) * rest >> 8 & redBlue) | ((below & 0xFF00) * rest >> 8 & 0xFF00);
    return (above + shining) | 0xFF000000;
}

/// A symbol's pixels, to be copied into the picture many times. QPainter needs ten times as long for each.
class Stamp {
public:
    Stamp() = default;
    explicit Stamp(const QImage& symbol) : side_(symbol.width()) {
        const auto* first = reinterpret_cast<const QRgb*>(symbol.constBits());
        pixels_.assign(first, first + std::ptrdiff_t{side_} * side_);
    }

    bool isMade() const { return side_ > 0; }

    void press(QRgb* picture, QSize size, Spot spot) const {
        if (side_ == 1) return pressPixel(picture, size, spot);
        const int left = spot.x - side_ / 2;
        const int top = spot.y - side_ / 2;
        const int firstX = std::max(0, -left);
        const int endX = std::min(side_, size.width() - left);
        const int endY = std::min(side_, size.height() - top);
        for (int y = std::max(0, -top); y < endY; ++y) {
            const std::ptrdiff_t line = std::ptrdiff_t{top + y} * size.width() + left;
            for (int x = firstX; x < endX; ++x) picture[line + x] = blended(pixels_[y * side_ + x], picture[line + x]);
        }
    }

private:
    /// The case of millions. Such a pixel is opaque or blank, so the picture need not be read.
    void pressPixel(QRgb* picture, QSize size, Spot spot) const {
        const bool isInside = spot.x >= 0 && spot.x < size.width() && spot.y >= 0 && spot.y < size.height();
        if (isInside && pixels_[0] != 0) picture[std::ptrdiff_t{spot.y} * size.width() + spot.x] = pixels_[0];
    }

    int side_ = 0;
    std::vector<QRgb> pixels_;
};

double diameterOf(const Symbol& symbol, const Viewport& view) {
    return symbol.size * pixelsPerPoint * view.pixelRatio;
}

/// The size up to which so many symbols leave room between them.
double roomyDiameter(std::size_t count, const Viewport& view, const Extent& covered) {
    constexpr double shareOfSpacing = 0.6;
    constexpr std::size_t neverCrowded = 2000;
    if (count <= neverCrowded) return INFINITY;
    const double width = std::min<double>(covered.width() / view.xPerPixel, view.size.width());
    const double height = std::min<double>(covered.height() / view.yPerPixel, view.size.height());
    return shareOfSpacing * std::sqrt(width * height / static_cast<double>(count));
}

template <class MakePicture>
void pressAll(QImage& picture, const std::vector<Spot>& spots, const Scene& scene, const MakePicture& makePicture) {
    if (spots.empty()) return;
    std::vector<Stamp> stamps(scene.symbols.size());
    auto* pixels = reinterpret_cast<QRgb*>(picture.bits());
    const QSize size = picture.size();
    for (std::size_t i = 0; i < spots.size(); ++i) {
        // Spots lie all over the picture, which is larger than the fast memory. Where they reach beyond it, this does
        // nothing.
        constexpr std::size_t spotsAhead = 16;
        const Spot later = spots[std::min(i + spotsAhead, spots.size() - 1)];
        QRgb* const pixel = pixels + std::ptrdiff_t{later.y} * size.width() + later.x;
        for (const int line : {-1, 0, 1}) __builtin_prefetch(pixel + std::ptrdiff_t{line} * size.width(), 1);

        const Spot spot = spots[i];
        Stamp& stamp = stamps[spot.symbol];
        if (!stamp.isMade()) stamp = Stamp(makePicture(scene.symbols[spot.symbol]));
        stamp.press(pixels, size, spot);
    }
}

}  // namespace

void paintMarks(QImage& picture, const Viewport& view, const Scene& scene, const std::vector<bool>& selected) {
    double margin = 0;
    for (const Symbol& symbol : scene.symbols) margin = std::max(margin, std::ceil(diameterOf(symbol, view)));
    const Extent shown = view.extent(margin);
    const double xScale = 1 / view.xPerPixel;
    const double yScale = 1 / view.yPerPixel;
    const int shift = static_cast<int>(margin);

    std::vector<Spot> spots;
    spots.reserve(scene.marks.size());
    std::vector<Spot> selectedSpots;
    const auto isShown = [&](std::size_t i) {
        const auto [x, y] = scene.marks[i].place;
        return ((x >= shown.xMin) & (x <= shown.xMax) & (y >= shown.yMin) & (y <= shown.yMax)) != 0;
    };
    geometry::forEachWhere(scene.marks.size(), isShown, [&](std::size_t i) {
        const Scene::Mark& mark = scene.marks[i];
        const Spot spot{static_cast<int>((mark.place.x - shown.xMin) * xScale) - shift,
                        static_cast<int>((shown.yMax - mark.place.y) * yScale) - shift, mark.symbol};
        (!selected.empty() && selected[mark.row] ? selectedSpots : spots).push_back(spot);
    });

    const double roomy = roomyDiameter(spots.size() + selectedSpots.size(), view, scene.extent);
    pressAll(picture, spots, scene,
             [&](const Symbol& symbol) { return symbolPicture(symbol, std::min(diameterOf(symbol, view), roomy)); });
    const double roomyWhenSelected = roomyDiameter(selectedSpots.size(), view, scene.extent);
    pressAll(picture, selectedSpots, scene, [&](Symbol symbol) {
        symbol.colour = selectionColour;
        return symbolPicture(symbol, std::min(diameterOf(symbol, view) + 2 * view.pixelRatio, roomyWhenSelected));
    });
}

}  // namespace desk
