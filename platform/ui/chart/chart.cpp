#include "platform/ui/chart/chart.h"

#include <QMouseEvent>
#include <QPainter>
#include <algorithm>

#include "platform/ui/app.h"
#include "platform/ui/chart/chart_plot.h"

namespace platform::ui {
namespace {

/// A shorter drag is a click, and a click this near hits a point.
constexpr double clickReach = 6;

}  // namespace

ChartView::ChartView(QWidget* parent) : ChartWidget(parent), zoom_(std::make_unique<ChartZoom>()) {
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

ChartView::~ChartView() = default;

void ChartView::setChart(Chart chart) {
    chart_ = std::move(chart);
    undoZoom();
}

void ChartView::change(const std::function<void(Chart&)>& edit) {
    redraw();
    edit(chart_);
    redraw();
}

void ChartView::redraw() {
    plot_.reset();
    picture_ = {};
    update();
}

const ChartPlot& ChartView::plot() const {
    if (!plot_ || plotSize_ != size()) {
        plotSize_ = size();
        plot_ = std::make_unique<ChartPlot>(chart_, *zoom_, plotSize_, font());
    }
    return *plot_;
}

std::optional<ChartRange> ChartView::xRange() const {
    if (plot().panes().empty()) return {};
    return plot().panes().front().x.range();
}

std::optional<ChartRange> ChartView::yRange(int axis) const {
    if (axis < 0 || axis >= std::ssize(plot().panes())) return {};
    return plot().panes()[axis].y.range();
}

QPointF ChartView::placeOf(int axis, double x, double y) const {
    return plot().panes().at(axis).placeOf(x, y);
}

bool ChartView::isZoomed() const {
    return zoom_->x.has_value();
}

void ChartView::undoZoom() {
    *zoom_ = {};
    redraw();
}

void ChartView::zoomInto(const QRectF& box) {
    ChartZoom zoom = *zoom_;
    for (int axis = 0; axis < std::ssize(plot().panes()); ++axis) {
        const ChartPane& pane = plot().panes()[axis];
        const QRectF part = box.adjusted(0, 0, 0.01, 0.01) & pane.box;  // a level drag has no area of its own
        if (part.isEmpty()) continue;
        const QPointF low = pane.valuesAt(part.bottomLeft());
        const QPointF high = pane.valuesAt(part.topRight());
        zoom.x = part.width() >= clickReach ? ChartRange{low.x(), high.x()} : pane.x.range();
        if (part.height() >= clickReach) zoom.y[axis] = {low.y(), high.y()};
    }
    *zoom_ = zoom;
    redraw();
}

std::optional<int> ChartView::axisAt(const QPointF& place) const {
    const auto& panes = plot().panes();
    const auto found = std::ranges::find_if(panes, [&](const ChartPane& pane) { return pane.reach().contains(place); });
    if (found == panes.end()) return {};
    return static_cast<int>(found - panes.begin());
}

std::optional<ChartView::HotSpot> ChartView::hotSpotAt(const QPointF& place) const {
    const std::optional<int> axis = axisAt(place);
    if (!onHotSpot || !axis) return {};
    const ChartPane& pane = plot().panes()[*axis];
    std::optional<HotSpot> nearest;
    double least = clickReach * clickReach;
    for (int set = 0; set < std::ssize(chart_.dataSets); ++set) {
        if (chart_.dataSets[set].axis != *axis) continue;
        const std::vector<ChartPoint>& points = chart_.dataSets[set].points;
        for (int point = 0; point < std::ssize(points); ++point) {
            const QPointF offset = pane.placeOf(points[point].x, points[point].y) - place;
            const double squaredDistance = QPointF::dotProduct(offset, offset);
            if (squaredDistance < least && !chart_.isNull(points[point])) {
                least = squaredDistance;
                nearest = HotSpot{set, point};
            }
        }
    }
    return nearest;
}

QString ChartView::cursorPrompt() const {
    constexpr int extraDigits = 2;
    if (!cursor_) return {};
    const std::optional<int> axis = axisAt(*cursor_);
    if (!axis) return {};
    const ChartPane& pane = plot().panes()[*axis];
    const QPointF values = pane.valuesAt(*cursor_);
    return "x: " + pane.x.label(values.x(), extraDigits) + "   y: " + pane.y.label(values.y(), extraDigits);
}

void ChartView::draw(QPainter& painter, QSizeF size) const {
    ChartPlot(chart_, *zoom_, size, font()).paint(painter);
}

ChartWidget* ChartView::makeTwin() const {
    auto* twin = new ChartView;
    twin->chart_ = chart_;
    *twin->zoom_ = *zoom_;
    return twin;
}

void ChartView::paintEvent(QPaintEvent*) {
    if (size().isEmpty()) return;
    if (picture_.size() != size() * devicePixelRatioF()) {
        picture_ = QPixmap(size() * devicePixelRatioF());
        picture_.setDevicePixelRatio(devicePixelRatioF());
        picture_.fill(chart_.deskColour);
        QPainter painter(&picture_);
        plot().paint(painter);
    }
    QPainter painter(this);
    painter.drawPixmap(0, 0, picture_);
    if (dragStart_ && cursor_) {
        QColor veil = colours::accent;
        veil.setAlpha(40);
        painter.setPen(colours::accent);
        painter.setBrush(veil);
        painter.drawRect(QRectF(*dragStart_, *cursor_).normalized());
    }
    paintCursorPrompt(painter);
}

void ChartView::paintCursorPrompt(QPainter& painter) const {
    const QString prompt = cursorPrompt();
    if (prompt.isEmpty() || !cursor_) return;
    QRectF box(*cursor_ + QPointF(14, -26),
               QSizeF(fontMetrics().horizontalAdvance(prompt) + 12, fontMetrics().height() + 6));
    if (box.right() > width()) box.moveRight(cursor_->x() - 8);
    box.moveTopLeft({std::max(box.left(), 0.0), std::max(box.top(), 0.0)});
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(colours::border);
    painter.setBrush(colours::card);
    painter.drawRoundedRect(box, 3, 3);
    painter.setPen(colours::text);
    painter.drawText(box, Qt::AlignCenter, prompt);
}

void ChartView::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && axisAt(event->position())) {
        cursor_ = dragStart_ = event->position();
    } else {
        ChartWidget::mousePressEvent(event);
    }
}

void ChartView::mouseMoveEvent(QMouseEvent* event) {
    cursor_ = event->position();
    const Qt::CursorShape plain = axisAt(*cursor_) ? Qt::CrossCursor : Qt::ArrowCursor;
    setCursor(!dragStart_ && hotSpotAt(*cursor_) ? Qt::PointingHandCursor : plain);
    update();
}

void ChartView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton || !dragStart_) {
        ChartWidget::mouseReleaseEvent(event);
        return;
    }
    const QRectF box = QRectF(*dragStart_, event->position()).normalized();
    dragStart_.reset();
    update();
    if (std::max(box.width(), box.height()) >= clickReach) {
        zoomInto(box);
    } else if (const auto spot = hotSpotAt(event->position())) {
        runReported([&] { onHotSpot(spot->dataSet, spot->point); });
    }
}

void ChartView::mouseDoubleClickEvent(QMouseEvent*) {
    undoZoom();
}

void ChartView::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Z) {
        undoZoom();
    } else {
        ChartWidget::keyPressEvent(event);
    }
}

void ChartView::leaveEvent(QEvent*) {
    cursor_.reset();
    update();
}

PolarView::PolarView(QWidget* parent) : ChartWidget(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void PolarView::setChart(PolarChart chart) {
    chart_ = std::move(chart);
    update();
}

void PolarView::draw(QPainter& painter, QSizeF size) const {
    paintPolarChart(painter, chart_, size, font());
}

ChartWidget* PolarView::makeTwin() const {
    auto* twin = new PolarView;
    twin->chart_ = chart_;
    return twin;
}

void PolarView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    draw(painter, size());
}

}  // namespace platform::ui
