#include "platform/ui/drawn_icon.h"

#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>

#include "platform/ui/look.h"

namespace platform::ui {
namespace {

QPainterPath pathOf(const char* drawing) {
    QPainterPath path;
    QStringList words = QString(drawing).split(' ', Qt::SkipEmptyParts);
    const auto accept = [&](const char* word) { return words.front() == word && words.removeOne(word); };
    const auto takeNumber = [&] { return words.takeFirst().toDouble(); };
    const auto takePoint = [&] { return QPointF{takeNumber(), takeNumber()}; };
    while (!words.isEmpty()) {
        if (accept("M")) {
            path.moveTo(takePoint());
        } else if (accept("Z")) {
            path.closeSubpath();
        } else if (accept("O")) {
            const QPointF centre = takePoint();
            const double radius = takeNumber();
            path.addEllipse(centre, radius, radius);
        } else {
            path.lineTo(takePoint());
        }
    }
    return path;
}

class DrawnIcon : public QIconEngine {
public:
    explicit DrawnIcon(Drawing drawing) : plain_(pathOf(drawing.plain)), accented_(pathOf(drawing.accented)) {}

    void paint(QPainter* painter, const QRect& box, QIcon::Mode mode, QIcon::State) override {
        constexpr double side = 20;
        const auto pen = [&](QColor colour) {
            if (mode == QIcon::Disabled) colour = colours::border;
            if (mode == QIcon::Selected) colour = Qt::white;
            return QPen(colour, 1.4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
        };
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->translate(box.topLeft());
        painter->scale(box.width() / side, box.height() / side);
        painter->strokePath(plain_, pen(colours::quietText.darker(125)));
        painter->strokePath(accented_, pen(colours::accent));
        painter->restore();
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap picture(size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        paint(&painter, picture.rect(), mode, state);
        return picture;
    }

    QIconEngine* clone() const override { return new DrawnIcon(*this); }

private:
    QPainterPath plain_;
    QPainterPath accented_;
};

}  // namespace

QIcon drawnIcon(Drawing drawing) {
    return QIcon(new DrawnIcon(drawing));
}

}  // namespace platform::ui
