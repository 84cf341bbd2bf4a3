#include "ui/analysis/contour/contour_preview.h"

#include <QPainter>
#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <numeric>

#include "platform/ui/look.h"
#include "ui/frame/session/engine_bindings.h"

namespace gridman {
namespace {

constexpr int mostSamples = 400;
constexpr int noData = -1;
constexpr int frameWidth = 8;

/// Of `count` nodes the one that sample `index` of `samples` takes; the outermost are among them.
int nodeOf(int index, int samples, int count) {
    return static_cast<int>(std::lround(index * double(count - 1) / std::max(samples - 1, 1)));
}

void fillBands(QPainter& painter, std::span<const Level> bands, std::span<const int> reached, QSize size,
               double scale) {
    std::vector<QBrush> brushes;
    for (const Level& band : bands) {
        brushes.push_back(band.style.brush.toQBrush());
        brushes.back().setTransform(QTransform::fromScale(scale, scale));
    }
    for (int y = 0; y < size.height(); ++y) {
        const auto row = reached.subspan(std::size_t(y) * size.width(), size.width());
        for (int begin = 0, end = 0; begin < size.width(); begin = end) {
            while (end < size.width() && row[end] == row[begin]) ++end;
            const int band = row[begin] - 1;
            if (band >= 0 && band < std::ssize(bands)) painter.fillRect(begin, y, end - begin, 1, brushes[band]);
        }
    }
}

/// Whether a pen leaves ink that far from the beginning of a line; both in pixels.
bool leavesInk(const QPen& pen, double width, int distance) {
    const QList<qreal> dashes = pen.style() == Qt::CustomDashLine ? pen.dashPattern() : QList<qreal>();
    double rest = std::fmod(distance / width, std::max(std::accumulate(dashes.begin(), dashes.end(), 0.0), 1.0));
    for (qsizetype part = 0; part < dashes.size(); ++part) {
        if (rest < dashes[part]) return part % 2 == 0;
        rest -= dashes[part];
    }
    return true;
}

/// A dot of the line, or of both bands' borders, wherever two neighbouring pixels lie on different sides of a level.
/// Along a line that falls to the right x + y counts its pixels, else x - y, and so places its dashes.
void traceEdges(QPainter& painter, const LevelList& levels, std::span<const int> reached, QSize size, double scale,
                const std::function<bool(int x, int y)>& fallsToTheRight) {
    std::vector<QPen> pens;
    for (const auto& [value, style] : levels.allBounds()) {
        pens.push_back((levels.hasBands() ? style.border : style.line).toQPen());
    }
    const auto dot = [&](int x, int y, const QPen& pen) {
        const int width = std::max(qRound(pen.widthF() * scale), 1);
        if (pen.style() == Qt::NoPen) return;
        const bool isDashed = pen.style() != Qt::SolidLine;
        if (isDashed && !leavesInk(pen, width, fallsToTheRight(x, y) ? x + y : x - y + size.height())) return;
        painter.fillRect(x - width / 2, y - width / 2, width, width, pen.color());
    };
    for (int y = 0; y + 1 < size.height(); ++y) {
        for (int x = 0; x + 1 < size.width(); ++x) {
            const std::size_t pixel = std::size_t(y) * size.width() + x;
            const auto [low, high] = std::minmax({reached[pixel], reached[pixel + 1], reached[pixel + size.width()]});
            if (low == high || low == noData) continue;
            if (levels.hasBands() && low > 0) dot(x + 1, y + 1, pens[low - 1]);
            dot(x + 1, y + 1, pens[high - 1]);
        }
    }
}

}  // namespace

ContourPreview::ContourPreview(const LevelList* levels, QWidget* parent) : QWidget(parent), levels_(*levels) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void ContourPreview::setGrid(const gridfile::GridHeader* grid) {
    samples_.clear();
    showLevels();
    if (!grid) return;
    gridSize_ = {grid->ncols, grid->nrows};
    sampleSize_ = gridSize_.boundedTo({mostSamples, mostSamples});
    std::vector<float> cells(grid->ncols);
    std::vector<float> samples;
    for (int row = 0; row < sampleSize_.height(); ++row) {
        // Despite its name this reads the rows of either kind of grid.
        const int gridRow = nodeOf(row, sampleSize_.height(), grid->nrows);
        if (EngineBindings.luReadGRCRow(grid, gridRow, 0, grid->ncols, cells.data()) != 0) return;
        for (int column = 0; column < sampleSize_.width(); ++column) {
            const float value = cells[nodeOf(column, sampleSize_.width(), grid->ncols)];
            samples.push_back(gridfile::isNull(value) ? std::numeric_limits<float>::quiet_NaN() : value);
        }
    }
    samples_ = std::move(samples);
}

void ContourPreview::showLevels() {
    picture_ = {};
    update();
}

float ContourPreview::valueAt(double column, double row) const {
    const auto sample = [this](int x, int y) {
        return samples_[std::min(y, sampleSize_.height() - 1) * sampleSize_.width() +
                        std::min(x, sampleSize_.width() - 1)];
    };
    const auto between = [](float from, float to, double share) { return from + (to - from) * float(share); };
    const int west = static_cast<int>(column);
    const int north = static_cast<int>(row);
    return between(between(sample(west, north), sample(west + 1, north), column - west),
                   between(sample(west, north + 1), sample(west + 1, north + 1), column - west), row - north);
}

/// For each pixel how many levels lie at or below its value. A band's top belongs to it when nothing lies above.
std::vector<int> ContourPreview::levelsReached(QSize size) const {
    std::vector<float> bounds;
    for (const Level& level : levels_.allBounds()) bounds.push_back(static_cast<float>(level.value));
    if (levels_.hasBands()) bounds.back() = std::nextafter(bounds.back(), std::numeric_limits<float>::max());
    const double columnStep = double(sampleSize_.width() - 1) / size.width();
    const double rowStep = double(sampleSize_.height() - 1) / size.height();
    std::vector<int> reached;
    reached.reserve(std::size_t(size.width()) * size.height());
    for (int y = 0; y < size.height(); ++y) {
        for (int x = 0; x < size.width(); ++x) {
            const float value = valueAt((x + 0.5) * columnStep, (y + 0.5) * rowStep);
            reached.push_back(std::isnan(value) ? noData
                                                : int(std::ranges::upper_bound(bounds, value) - bounds.begin()));
        }
    }
    return reached;
}

QImage ContourPreview::picture(QSize largest, double pixelRatio) const {
    constexpr int finerBy = 2;  // so that the lines come out smooth
    if (samples_.empty() || largest.isEmpty()) return {};
    const QSize size = gridSize_.scaled(largest * pixelRatio, Qt::KeepAspectRatio).expandedTo({1, 1});
    QImage fine(size * finerBy, QImage::Format_RGB32);
    fine.fill(Qt::white);
    {
        QPainter painter(&fine);
        const std::vector<int> reached = levelsReached(fine.size());
        if (levels_.hasBands()) fillBands(painter, levels_.rows(), reached, fine.size(), finerBy * pixelRatio);
        traceEdges(painter, levels_, reached, fine.size(), finerBy * pixelRatio, [&](int x, int y) {
            constexpr int reach = 4;
            const auto at = [&](int column, int row) {
                return valueAt(std::clamp(column, 0, fine.width() - 1) * (sampleSize_.width() - 1.0) / fine.width(),
                               std::clamp(row, 0, fine.height() - 1) * (sampleSize_.height() - 1.0) / fine.height());
            };
            return (at(x + reach, y) - at(x - reach, y)) * (at(x, y + reach) - at(x, y - reach)) < 0;
        });
    }
    QImage image = fine.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    image.setDevicePixelRatio(pixelRatio);
    return image;
}

void ContourPreview::resizeEvent(QResizeEvent*) {
    showLevels();
}

void ContourPreview::paintEvent(QPaintEvent*) {
    if (picture_.isNull()) picture_ = picture(size() - QSize(2, 2) * frameWidth, devicePixelRatioF());
    QPainter painter(this);
    painter.setPen(platform::ui::colours::border);
    painter.setBrush(Qt::white);
    painter.drawRect(QRectF(rect()).adjusted(0, 0, -1, -1));
    const QSize margin = (size() - picture_.deviceIndependentSize().toSize()) / 2;
    painter.drawImage(margin.width(), margin.height(), picture_);
}

}  // namespace gridman
