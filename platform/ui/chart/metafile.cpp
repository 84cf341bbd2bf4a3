#include "platform/ui/chart/metafile.h"

#include <QPaintEngine>
#include <QPainterPath>
#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

namespace platform::ui {
namespace {

using Words = std::vector<std::uint16_t>;

constexpr int unitsPerInch = 2540;
constexpr int mostPoints = std::numeric_limits<std::int16_t>::max();

enum class Function : std::uint16_t {
    End = 0x0000,
    SetPolyFillMode = 0x0106,
    SelectObject = 0x012D,
    DeleteObject = 0x01F0,
    SetWindowOrigin = 0x020B,
    SetWindowExtent = 0x020C,
    CreatePen = 0x02FA,
    CreateBrush = 0x02FC,
    PolyPolygon = 0x0538,
};

constexpr std::uint16_t nullPenStyle = 5;
constexpr std::uint16_t alternateFill = 1;
constexpr std::uint16_t windingFill = 2;

std::uint16_t word(std::size_t value) {
    return static_cast<std::uint16_t>(value & 0xFFFF);
}

std::uint16_t coordinate(double value) {
    return static_cast<std::uint16_t>(qRound(std::clamp<double>(value, -mostPoints, mostPoints)));
}

/// Records everything as filled polygons, which every reader draws alike. Object 0 is a pen that draws nothing;
/// the brushes take turns in places 1 and 2, since a selected object must not be deleted.
class MetafileEngine : public QPaintEngine {
public:
    explicit MetafileEngine(QSize size) : QPaintEngine(AllFeatures), size_(size) {
        add(Function::SetWindowOrigin, {0, 0});
        add(Function::SetWindowExtent, {word(size.height()), word(size.width())});
        add(Function::CreatePen, {nullPenStyle, 0, 0, 0, 0});
        add(Function::SelectObject, {0});
    }

    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    Type type() const override { return User; }
    void updateState(const QPaintEngineState&) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}

    void drawPath(const QPainterPath& path) override {
        if (painter()->brush().style() != Qt::NoBrush) fill(path, painter()->brush().color());
        stroke(path);
    }

    using QPaintEngine::drawPolygon;
    void drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) override {
        QPainterPath path;
        path.addPolygon(QList<QPointF>(points, points + count));
        if (mode == PolylineMode) return stroke(path);
        path.closeSubpath();
        drawPath(path);
    }

    QByteArray finish() {
        add(Function::End, {});
        Words file = headers();
        file.insert(file.end(), records_.begin(), records_.end());
        QByteArray bytes;
        for (const std::uint16_t value : file)
            bytes.append(static_cast<char>(value)).append(static_cast<char>(value >> 8));
        return bytes;
    }

private:
    void add(Function function, const Words& parameters) {
        const std::size_t length = parameters.size() + 3;
        records_.insert(records_.end(), {word(length), word(length >> 16), static_cast<std::uint16_t>(function)});
        records_.insert(records_.end(), parameters.begin(), parameters.end());
        longestRecord_ = std::max(longestRecord_, length);
    }

    Words headers() const {
        constexpr std::uint16_t headerWords = 9;
        constexpr std::uint16_t inMemory = 1;
        constexpr std::uint16_t version = 0x0300;
        constexpr std::uint16_t objects = 3;
        Words words{0xCDD7, 0x9AC6, 0, 0, 0, word(size_.width()), word(size_.height()), unitsPerInch, 0, 0};
        std::uint16_t checksum = 0;
        for (const std::uint16_t value : words) checksum ^= value;
        const std::size_t length = headerWords + records_.size();
        words.insert(words.end(), {checksum, inMemory, headerWords, version, word(length), word(length >> 16), objects,
                                   word(longestRecord_), word(longestRecord_ >> 16), 0});
        return words;
    }

    void selectBrush(const QColor& colour) {
        if (brushPlace_ != 0 && colour == brushColour_) return;
        const auto onWhite = [&colour](int part) { return 255 - (255 - part) * colour.alpha() / 255; };
        add(Function::CreateBrush,
            {0, word(onWhite(colour.red()) | onWhite(colour.green()) << 8), word(onWhite(colour.blue())), 0});
        const std::uint16_t former = std::exchange(brushPlace_, brushPlace_ == 1 ? 2 : 1);
        add(Function::SelectObject, {brushPlace_});
        if (former != 0) add(Function::DeleteObject, {former});
        brushColour_ = colour;
    }

    void stroke(const QPainterPath& path) {
        const QPen pen = painter()->pen();
        if (pen.style() == Qt::NoPen) return;
        QPainterPathStroker stroker(pen);
        if (pen.style() == Qt::CustomDashLine) stroker.setDashPattern(pen.dashPattern());
        fill(stroker.createStroke(path), pen.color());
    }

    void fill(const QPainterPath& path, const QColor& colour) {
        // Curves are flattened before they are enlarged, or each would take hundreds of points.
        constexpr double fineness = 4;
        const QTransform toFile = QTransform::fromScale(1 / fineness, 1 / fineness) * painter()->transform();
        const QList<QPolygonF> rings = path.toSubpathPolygons(QTransform::fromScale(fineness, fineness));
        if (rings.isEmpty()) return;
        Words parameters{word(rings.size())};
        Words points;
        for (const QPolygonF& ring : rings) {
            const qsizetype stride = ring.size() / mostPoints + 1;
            parameters.push_back(word((ring.size() + stride - 1) / stride));
            for (qsizetype index = 0; index < ring.size(); index += stride) {
                const QPointF point = toFile.map(ring[index]);
                points.insert(points.end(), {coordinate(point.x()), coordinate(point.y())});
            }
        }
        parameters.insert(parameters.end(), points.begin(), points.end());
        selectBrush(colour);
        add(Function::SetPolyFillMode, {path.fillRule() == Qt::WindingFill ? windingFill : alternateFill});
        add(Function::PolyPolygon, parameters);
    }

    QSize size_;
    Words records_;
    std::size_t longestRecord_ = 0;
    std::uint16_t brushPlace_ = 0;
    QColor brushColour_;
};

class MetafileDevice : public QPaintDevice {
public:
    MetafileDevice(QSize size, MetafileEngine& engine) : size_(size), engine_(engine) {}

    QPaintEngine* paintEngine() const override { return &engine_; }

protected:
    int metric(PaintDeviceMetric which) const override {
        constexpr int screenDpi = 96;  // fonts are laid out as on the screen and enlarged with the rest
        switch (which) {
            case PdmWidth: return size_.width();
            case PdmHeight: return size_.height();
            case PdmWidthMM: return size_.width() / 100;
            case PdmHeightMM: return size_.height() / 100;
            case PdmNumColors: return std::numeric_limits<int>::max();
            case PdmDepth: return 24;
            case PdmDevicePixelRatio: return 1;
            case PdmDevicePixelRatioScaled: return static_cast<int>(devicePixelRatioFScale());
            default: return screenDpi;
        }
    }

private:
    QSize size_;
    MetafileEngine& engine_;
};

}  // namespace

QByteArray recordMetafile(QSize size, const std::function<void(QPainter&)>& draw) {
    MetafileEngine engine(size);
    MetafileDevice device(size, engine);
    QPainter painter(&device);
    draw(painter);
    painter.end();
    return engine.finish();
}

}  // namespace platform::ui
