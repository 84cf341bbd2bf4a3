#include "ui/interpolation/modelling/curve_picture.h"

#include <QPainter>

#include "platform/ui/look.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

namespace colours = platform::ui::colours;

constexpr int segmentCount = 400;
constexpr int quarters = 4;

void drawAxes(QPainter& painter, const QRectF& plot, const QString& title) {
    const double line = painter.fontMetrics().height();
    for (int quarter = 0; quarter <= quarters; ++quarter) {
        const double y = plot.bottom() - plot.height() * quarter / quarters;
        painter.setPen(colours::line);
        painter.drawLine(QLineF(plot.left(), y, plot.right(), y));
        painter.setPen(colours::quietText);
        painter.drawText(QRectF(0, y - line / 2, plot.left() - line / 2, line), Qt::AlignRight,
                         QString::number(100 * quarter / quarters) + " %");
    }
    const QRectF below(plot.left(), plot.bottom() + line / 3, plot.width(), line);
    painter.drawText(below, Qt::AlignLeft, TranslateText("Exclusion radius"));
    painter.drawText(below, Qt::AlignRight, TranslateText("Search radius"));
    painter.setPen(colours::text);
    painter.drawText(QRectF(plot.left(), plot.top() - 1.5 * line, plot.width(), line), Qt::AlignHCenter, title);
}

}  // namespace

CurvePicture::CurvePicture(CurveKind kind, QWidget* parent) : QWidget(parent), kind_(kind), curve_(levelCurve(kind)) {
    setMinimumSize(320, 160);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void CurvePicture::setCurve(const interp::ProfileCurve& curve) {
    curve_ = curve;
    update();
}

void CurvePicture::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    painter.setPen(colours::line);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
    const bool isSearch = kind_ == CurveKind::Search;
    const int line = fontMetrics().height();
    const QRectF plot = rect().adjusted(4 * line, 2 * line, -line, -2 * line);
    drawAxes(painter, plot,
             TranslateText(isSearch ? "Weight of a site towards the search radius"
                                    : "Weight of a site towards the exclusion radius"));

    QPolygonF curve;
    for (int step = 0; step <= segmentCount; ++step) {
        const double place = static_cast<double>(step) / segmentCount;
        const double weight = isSearch ? curve_.fallingAt(place) : curve_.risingAt(place);
        curve << QPointF(plot.left() + place * plot.width(), plot.bottom() - weight * plot.height());
    }
    QColor veil = colours::accent;
    veil.setAlpha(35);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(veil);
    painter.drawPolygon(QPolygonF(curve) << plot.bottomRight() << plot.bottomLeft());
    painter.setPen(QPen(colours::accent, 2));
    painter.drawPolyline(curve);
}

}  // namespace gridman
