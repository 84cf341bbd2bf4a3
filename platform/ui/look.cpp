#include "platform/ui/look.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QPainter>
#include <QPainterPath>
#include <QProxyStyle>
#include <QStyleOption>
#include <array>
#include <cmath>
#include <numbers>

namespace platform::ui {
namespace {

constexpr double cornerRadius = 4;
constexpr int controlHeight = 26;
constexpr QColor heldFace{0xd6, 0xe7, 0xf6};

QRectF onPixelCentres(const QRect& rect) {
    return QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5);
}

void drawRounded(QPainter& painter, const QRect& rect, const QColor& edge, const QBrush& face) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(edge);
    painter.setBrush(face);
    painter.drawRoundedRect(onPixelCentres(rect), cornerRadius, cornerRadius);
    painter.restore();
}

bool isDefaultButton(const QStyleOption* option) {
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
    return button && (button->features & QStyleOptionButton::DefaultButton) && (button->state & QStyle::State_Enabled);
}

QFont emphasised(QFont font) {
    font.setBold(true);
    return font;
}

/// The sign of a message box: a mark on a disc.
QIcon messageIcon(const QColor& colour, const QString& mark) {
    constexpr int size = 128;
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    painter.drawEllipse(picture.rect().adjusted(2, 2, -2, -2));
    QFont font = emphasised(painter.font());
    font.setPixelSize(size * 2 / 3);
    QPainterPath outline;
    outline.addText(0, 0, font, mark);
    painter.fillPath(outline.translated(QRectF(picture.rect()).center() - outline.boundingRect().center()), Qt::white);
    return picture;
}

/// Fusion with flat faces, more air, and groups as cards under a bold title.
class ProductStyle : public QProxyStyle {
public:
    ProductStyle() : QProxyStyle("Fusion") {}

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
            case PM_LayoutLeftMargin:
            case PM_LayoutTopMargin:
            case PM_LayoutRightMargin:
            case PM_LayoutBottomMargin: return widget && widget->isWindow() ? 14 : 10;
            case PM_LayoutHorizontalSpacing:
            case PM_LayoutVerticalSpacing: return 8;
            case PM_MessageBoxIconSize: return 36;
            default: return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        switch (hint) {
            case SH_DialogButtonLayout: return QDialogButtonBox::WinLayout;
            case SH_DialogButtonBox_ButtonsHaveIcons:
            case SH_ComboBox_Popup: return 0;
            case SH_UnderlineShortcut: return 1;
            default: return QProxyStyle::styleHint(hint, option, widget, answer);
        }
    }

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override {
        switch (icon) {
            case SP_MessageBoxInformation: return messageIcon(colours::accent, "i");
            case SP_MessageBoxQuestion: return messageIcon(colours::accent, "?");
            case SP_MessageBoxWarning: return messageIcon({0xe0, 0x92, 0x1a}, "!");
            case SP_MessageBoxCritical: return messageIcon({0xc9, 0x3a, 0x32}, QChar(0xD7));
            default: return QProxyStyle::standardIcon(icon, option, widget);
        }
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override {
        const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        switch (type) {
            case CT_PushButton: return size.expandedTo({contents.width() + 24, controlHeight});
            case CT_LineEdit:
            case CT_ComboBox:
            case CT_SpinBox: return size.expandedTo({0, controlHeight});
            case CT_ItemViewItem: return size + QSize(0, 4);
            default: return size;
        }
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        switch (element) {
            case PE_PanelButtonCommand: drawButtonFace(*option, *painter); break;
            case PE_Frame: drawFrame(*option, *painter); break;
            case PE_FrameGroupBox: drawRounded(*painter, option->rect, colours::line, colours::card); break;
            default: QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        if (element == CE_PushButtonLabel && isDefaultButton(option)) {
            QStyleOptionButton onAccent = *static_cast<const QStyleOptionButton*>(option);
            onAccent.palette.setColor(QPalette::ButtonText, Qt::white);
            QProxyStyle::drawControl(element, &onAccent, painter, widget);
        } else if (element == CE_MenuItem && option->state.testFlags(State_Selected | State_Enabled)) {
            QStyleOptionMenuItem onAccent = *static_cast<const QStyleOptionMenuItem*>(option);
            const int side = pixelMetric(PM_SmallIconSize, option, widget);
            const double scale = painter->device()->devicePixelRatioF();
            if (!onAccent.icon.isNull())
                onAccent.icon = onAccent.icon.pixmap(QSize(side, side), scale, QIcon::Selected);
            QProxyStyle::drawControl(element, &onAccent, painter, widget);
        } else {
            QProxyStyle::drawControl(element, option, painter, widget);
        }
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        const auto* group = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
        if (control == CC_GroupBox && group && !(group->subControls & SC_GroupBoxCheckBox)) {
            drawGroup(*group, *painter, widget);
        } else {
            QProxyStyle::drawComplexControl(control, option, painter, widget);
        }
    }

private:
    /// Fusion's own hairline loses two of its sides under the content at scales such as 150 percent.
    static void drawFrame(const QStyleOption& option, QPainter& painter) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(option.state & State_HasFocus ? colours::accent : colours::border, 1));
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(onPixelCentres(option.rect));
        painter.restore();
    }

    static void drawButtonFace(const QStyleOption& option, QPainter& painter) {
        const bool enabled = option.state & State_Enabled;
        const bool focused = option.state & State_HasFocus;
        QColor face = isDefaultButton(&option) ? colours::accent : option.palette.color(QPalette::Button);
        const bool held = option.state & State_On;
        if (held && face == Qt::white) {
            face = heldFace;
        } else if (held || (option.state & State_Sunken)) {
            face = face.darker(115);
        } else if (enabled && (option.state & State_MouseOver)) {
            face = face.darker(105);
        }
        const QColor edge = focused || held || isDefaultButton(&option) ? colours::accent : colours::border;
        drawRounded(painter, option.rect, enabled ? edge : colours::line, face);
        if (focused && isDefaultButton(&option)) {
            drawRounded(painter, option.rect.adjusted(2, 2, -2, -2), QColor(255, 255, 255, 150), Qt::NoBrush);
        }
    }

    void drawGroup(const QStyleOptionGroupBox& group, QPainter& painter, const QWidget* widget) const {
        const int titleHeight = group.text.isEmpty() ? 0 : group.fontMetrics.height() + 4;
        drawRounded(painter, group.rect.adjusted(0, titleHeight, 0, 0), colours::line, colours::card);
        painter.save();
        if (widget) painter.setFont(emphasised(widget->font()));
        painter.setPen(group.state & State_Enabled ? colours::text : colours::disabledText);
        painter.drawText(group.rect.adjusted(1, 0, 0, 0), Qt::AlignLeft | Qt::AlignTop | Qt::TextShowMnemonic,
                         group.text);
        painter.restore();
    }
};

QPalette lightPalette() {
    QPalette palette(Qt::white, colours::window);
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::AlternateBase, colours::window);
    palette.setColor(QPalette::Mid, colours::border);
    palette.setColor(QPalette::Highlight, colours::accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, colours::accent);
    palette.setColor(QPalette::PlaceholderText, colours::disabledText);
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(role, colours::text);
        palette.setColor(QPalette::Disabled, role, colours::disabledText);
    }
    palette.setColor(QPalette::Disabled, QPalette::Base, colours::window);
    palette.setColor(QPalette::Disabled, QPalette::Button, colours::window);
    palette.setColor(QPalette::Disabled, QPalette::Highlight, colours::border);
    return palette;
}

/// A closed height line around the summit of the logo's hill, in the unit square.
QPolygonF heightLine(double radius) {
    constexpr int corners = 72;
    const QPointF summit(0.62 - 0.22 * radius, 0.38 + 0.22 * radius);
    QPolygonF line;
    for (int corner = 0; corner < corners; ++corner) {
        const double angle = 2 * std::numbers::pi * corner / corners;
        const double reach = radius * (1 + 0.13 * std::sin(2 * angle + 3.4) + 0.07 * std::sin(3 * angle + 4 * radius));
        line << summit + reach * QPointF(std::cos(angle), std::sin(angle));
    }
    return line;
}

}  // namespace

void applyLook(QApplication& application) {
    QApplication::setStyle(new ProductStyle);
    QApplication::setPalette(lightPalette());
    QFont font = application.font();
    font.setPointSizeF(9);
    QApplication::setFont(font);
    QApplication::setWindowIcon(logoPixmap(64));
}

void paintLogo(QPainter& painter, const QRectF& box, int variant) {
    using Bands = std::array<QRgb, 5>;
    static constexpr std::array<Bands, 3> variants{{
        {0x17508a, 0x2a8fb0, 0x5cc0a0, 0xd6e58a, 0xfff6d8},
        {0x1f5f45, 0x3f9158, 0x8fbf5f, 0xe5d27a, 0xfff6e0},
        {0x5a2a6e, 0xa83c72, 0xe5694f, 0xf8b65a, 0xfff3cf},
    }};
    const Bands& bands = variants.at(static_cast<std::size_t>(variant));

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.topLeft());
    painter.scale(box.width(), box.height());
    QPainterPath tile;
    tile.addRoundedRect(0, 0, 1, 1, 0.2, 0.2);
    painter.fillPath(tile, QColor(bands[0]));
    painter.setPen(Qt::NoPen);
    for (std::size_t band = 1; band < bands.size(); ++band) {
        painter.setBrush(QColor(bands[band]));
        painter.drawPolygon(heightLine(0.48 - 0.1 * static_cast<double>(band)));
    }
    painter.restore();
}

QPixmap logoPixmap(int size, int variant) {
    const double scale = qApp->devicePixelRatio();
    QPixmap picture(QSize(size, size) * scale);
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    paintLogo(painter, QRectF(0, 0, size, size), variant);
    return picture;
}

}  // namespace platform::ui
