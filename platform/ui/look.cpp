/*
 * Gives all widgets one appearance by placing a proxy in front of Qt's Fusion style, and paints
 * the logo from computed shapes. `applyLook` installs style, palette, font and window icon; from
 * then on Qt calls the overrides of `ProductStyle` whenever it measures or paints a widget. What
 * an override does not pick out goes on to Fusion through a qualified `QProxyStyle::` call.
 * Measuring and painting depend on each other through the constants below, and several painters
 * take their disabled colours from `lightPalette`, so such places have to be changed together.
 */
#include "platform/ui/look.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QPainter>
#include <QPainterPath>
#include <QProxyStyle>
#include <QStyleOption>
#include <QTabBar>
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <tuple>

#include "platform/ui/drawn_icon.h"

namespace platform::ui {
namespace {

// `drawTab` also derives from it how much of a tab's shape to hide.
constexpr double cornerRadius = 4;
// A lower limit, not a fixed height: larger contents still make a control taller.
constexpr int controlHeight = 26;
// For a checked button whose own face is white, where darkening would only give grey.
constexpr QColor heldFace{0xd6, 0xe7, 0xf6};
/// Between the edge of a cell, of a list or table, or of a heading, and its text.
constexpr int cellInset = 5;
/// A menu's arrow beside the caption of a tool button.
constexpr int menuArrow = 7;
// Counts twice in the width that `sizeFromContents` adds, and once in the arrow's position in
// `drawMenuButton`.
constexpr int menuArrowGap = 4;

// A pen of width 1 is centred on its path, so a path on whole coordinates would smear over two
// rows of pixels. A rectangle from 0 to 10 becomes 0.5 to 9.5, and its line fills exactly the
// outermost pixels at scale 1.
QRectF onPixelCentres(const QRect& rect) {
    return QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5);
}

// Passing the same colour twice gives a plain shape without a visible edge, and `Qt::NoBrush` as
// the face gives an outline only. The painter's state is restored, so callers may go on with their
// own pen and clip.
void drawRounded(QPainter& painter, const QRect& rect, const QColor& edge, const QBrush& face) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(edge);
    painter.setBrush(face);
    painter.drawRoundedRect(onPixelCentres(rect), cornerRadius, cornerRadius);
    painter.restore();
}

// A null option or one of another type gives false, and so does a disabled default button, which
// is then painted like any other. A true result also proves that the option is a
// `QStyleOptionButton`; `drawControl` relies on that for its cast.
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
    // Well above the 36 points of `PM_MessageBoxIconSize`, so the picture is scaled down, not up,
    // even on a screen at 300 percent (108 pixels).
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
    // Centred by the outline of the glyph itself, not by the metrics of the font, as marks such as
    // "i" and the cross fill their line very differently.
    painter.fillPath(outline.translated(QRectF(picture.rect()).center() - outline.boundingRect().center()), Qt::white);
    return picture;
}

// Only these two shapes are painted by `drawTab`; upright and triangular tabs stay with Fusion.
bool isAcross(const QStyleOptionTab& tab) {
    return tab.shape == QTabBar::RoundedNorth || tab.shape == QTabBar::RoundedSouth;
}

/// Whether the button opens a menu, and shows its caption below its picture.
const QStyleOptionToolButton* asMenuButton(const QStyleOption* option) {
    // The cast gives null for other options, which the next line checks before it reads
    // `features`. Callers use the result both as a test and as the typed option.
    const auto* button = qstyleoption_cast<const QStyleOptionToolButton*>(option);
    const bool opensMenu = button && button->features.testFlag(QStyleOptionToolButton::HasMenu);
    return opensMenu && button->toolButtonStyle == Qt::ToolButtonTextUnderIcon ? button : nullptr;
}

/// Fusion with flat faces, more air, and groups as cards under a bold title.
class ProductStyle : public QProxyStyle {
public:
    // Fusion in turn asks its proxy, this object, for metrics and parts while it paints, so the
    // overrides also take effect inside controls that Fusion draws.
    ProductStyle() : QProxyStyle("Fusion") {}

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
            case PM_LayoutLeftMargin:
            case PM_LayoutTopMargin:
            case PM_LayoutRightMargin:
            // Windows get the wider margin of 14; nested layouts, and calls without a widget, get
            // 10.
            case PM_LayoutBottomMargin: return widget && widget->isWindow() ? 14 : 10;
            case PM_LayoutHorizontalSpacing:
            case PM_LayoutVerticalSpacing: return 8;
            case PM_MessageBoxIconSize: return 36;
            // With the one that Qt adds, the text of a cell starts 5 pixels from the edge, in line
            // with the headings, whose margin is `cellInset` too.
            case PM_FocusFrameHMargin: return cellInset - 1;  // Qt adds one
            case PM_HeaderMargin: return cellInset;
            // Row height of tables: a font 15 pixels high gives 15 + 2 * 5 = 25.
            case PM_HeaderDefaultSectionSizeVertical:
                return QFontMetrics(QApplication::font(widget)).height() + 2 * cellInset;
            // Labels of chosen and other tabs stand at the same height; `drawTab` marks the chosen
            // one by its face and accent line instead.
            case PM_TabBarTabShiftVertical: return 0;
            default: return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override {
        // Edits without a frame, such as the one inside a spin box, keep the rectangle that Fusion
        // gives them.
        const QRect rect = QProxyStyle::subElementRect(element, option, widget);
        // As far from the edge as the text of a list of choice.
        return element == SE_LineEditContents && isFramed(*option) ? rect.adjusted(2, 0, -2, 0) : rect;
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        switch (hint) {
            // Fixes the order of dialog buttons, which would otherwise depend on the desktop.
            case SH_DialogButtonLayout: return QDialogButtonBox::WinLayout;
            case SH_DialogButtonBox_ButtonsHaveIcons:
            // With 0 the list of a combo box drops down below it instead of covering it like a
            // menu.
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
            // The multiplication sign, used as a cross.
            case SP_MessageBoxCritical: return messageIcon({0xc9, 0x3a, 0x32}, QChar(0xD7));
            case SP_ArrowBack: return drawnIcon({"M 16.5 10 3.5 10 M 9 4.5 3.5 10 9 15.5", ""});
            case SP_ArrowForward: return drawnIcon({"M 3.5 10 16.5 10 M 11 4.5 16.5 10 11 15.5", ""});
            case SP_FileDialogToParent: return drawnIcon({"M 10 16.5 10 3.5 M 4.5 9 10 3.5 15.5 9", ""});
            case SP_FileDialogNewFolder:
                return drawnIcon({drawings::closedFolder.plain, "M 9.5 8.5 9.5 13.5 M 7 11 12 11"});
            case SP_FileDialogListView:
                return drawnIcon(
                    {"M 3 3 8 3 8 8 3 8 Z M 12 3 17 3 17 8 12 8 Z "
                     "M 3 12 8 12 8 17 3 17 Z M 12 12 17 12 17 17 12 17 Z",
                     ""});
            case SP_FileDialogDetailedView: return drawnIcon({"M 3 5 17 5 M 3 10 17 10 M 3 15 17 15", ""});
            // Links and the home folder deliberately share one picture with ordinary folders, so a
            // file dialog does not tell them apart by icon.
            case SP_DirIcon:
            case SP_DirLinkIcon:
            case SP_DirHomeIcon:
            case SP_DirClosedIcon: return drawnIcon({"", drawings::closedFolder.plain});
            case SP_FileIcon:
            case SP_FileLinkIcon:
                return drawnIcon({"M 5 2.5 12 2.5 15.5 6 15.5 17.5 5 17.5 Z M 12 2.5 12 6 15.5 6", ""});
            case SP_ComputerIcon:
            case SP_DriveHDIcon:
                return drawnIcon({"M 2.5 4 17.5 4 17.5 13 2.5 13 Z M 7 16.5 13 16.5 M 10 13 10 16.5", ""});
            default: return QProxyStyle::standardIcon(icon, option, widget);
        }
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override {
        // Fusion's size is the starting point; most cases below only enlarge it.
        const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        switch (type) {
            // Leaves at least 12 pixels on either side of the caption: contents 60 wide give a
            // button of 84 or more.
            case CT_PushButton: return size.expandedTo({contents.width() + 24, controlHeight});
            case CT_LineEdit:
            case CT_ComboBox: return size.expandedTo({0, controlHeight});
            // Takes only the width from Fusion. The height comes from the contents, so 18 becomes
            // 26 and 30 stays 30, whatever height Fusion would add.
            case CT_SpinBox: return {size.width(), std::max(contents.height(), controlHeight)};
            case CT_ItemViewItem: return size + QSize(0, 6);
            // The caption is centred and the arrow stands on its right, so the room is added on
            // both sides: 2 * (7 + 4) = 22 pixels.
            case CT_ToolButton: return asMenuButton(option) ? size + QSize(2 * (menuArrow + menuArrowGap), 0) : size;
            default: return size;
        }
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        switch (element) {
            case PE_PanelButtonCommand: drawButtonFace(*option, *painter); break;
            case PE_Frame: drawFrame(*option, *painter); break;
            case PE_PanelLineEdit:
                // Without a frame nothing of ours is drawn; otherwise the edit inside a spin box
                // would get a second border within that of `drawSpinBox`.
                if (isFramed(*option)) return drawField(*option, *painter);
                QProxyStyle::drawPrimitive(element, option, painter, widget);
                break;
            case PE_IndicatorHeaderArrow: drawSortingArrow(*option, *painter, widget); break;
            // White like the chosen tab in `drawTab`, so that tab and page look like one piece.
            case PE_FrameTabWidget: drawRounded(*painter, option->rect, colours::line, Qt::white); break;
            case PE_FrameGroupBox: drawRounded(*painter, option->rect, colours::line, colours::card); break;
            default: QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        // `drawButtonFace` fills an enabled default button with the accent, on which the usual
        // dark caption would be hard to read. The option is const, hence the changed copy.
        if (element == CE_PushButtonLabel && isDefaultButton(option)) {
            QStyleOptionButton onAccent = *static_cast<const QStyleOptionButton*>(option);
            onAccent.palette.setColor(QPalette::ButtonText, Qt::white);
            QProxyStyle::drawControl(element, &onAccent, painter, widget);
        } else if (element == CE_MenuItem && option->state.testFlags(State_Selected | State_Enabled)) {
            QStyleOptionMenuItem onAccent = *static_cast<const QStyleOptionMenuItem*>(option);
            const int side = pixelMetric(PM_SmallIconSize, option, widget);
            // The pixmap is fetched for the device's scale to stay sharp: 16 points at 150 percent
            // give 24 pixels. Both state flags must be set, so a disabled item under the mouse
            // keeps its ordinary icon.
            const double scale = painter->device()->devicePixelRatioF();
            if (!onAccent.icon.isNull())
                onAccent.icon = onAccent.icon.pixmap(QSize(side, side), scale, QIcon::Selected);
            QProxyStyle::drawControl(element, &onAccent, painter, widget);
        } else if (element == CE_HeaderSection || element == CE_HeaderEmptyArea || element == CE_ToolBar) {
            // Only a real heading section gets the line on its right; a tool bar and the empty
            // rest of a header get just the one below.
            drawStrip(*option, *painter, element == CE_HeaderSection);
        } else if (element == CE_ProgressBarGroove) {
            drawRounded(*painter, option->rect, colours::border, Qt::white);
        } else if (const auto* progress = qstyleoption_cast<const QStyleOptionProgressBar*>(option);
                   element == CE_ProgressBarContents && progress && progress->maximum > progress->minimum) {
            // Only a bar with a range comes here, which also keeps the division in `drawProgress`
            // from dividing by zero. A busy bar, whose minimum equals its maximum, is left to
            // Fusion.
            drawProgress(*progress, *painter);
        } else if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
                   element == CE_TabBarTabShape && tab && isAcross(*tab)) {
            drawTab(*tab, *painter);
        } else {
            QProxyStyle::drawControl(element, option, painter, widget);
        }
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        const auto* group = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
        // Groups with a check box stay with Fusion, since `drawGroup` paints a title but no box to
        // tick.
        if (control == CC_GroupBox && group && !(group->subControls & SC_GroupBoxCheckBox)) {
            drawGroup(*group, *painter, widget);
        } else if (const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
                   control == CC_ScrollBar && bar) {
            drawScrollBar(*bar, *painter, widget);
        } else if (const auto* spin = qstyleoption_cast<const QStyleOptionSpinBox*>(option);
                   control == CC_SpinBox && spin && spin->frame) {
            drawSpinBox(*spin, *painter, widget);
        } else if (const QStyleOptionToolButton* opener = asMenuButton(option); control == CC_ToolButton && opener) {
            drawMenuButton(*opener, *painter, widget);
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

    static bool isFramed(const QStyleOption& option) {
        // Other kinds of option count as unframed. Qt reports a line edit whose frame is switched
        // off with a line width of 0.
        const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(&option);
        return frame && frame->lineWidth > 0;
    }

    static void drawField(const QStyleOption& option, QPainter& painter) {
        // Focus outranks the enabled state in the choice of the edge. The face comes from the
        // option's palette, so a disabled field turns grey through `lightPalette` and a widget
        // with its own base colour keeps it.
        const bool isEnabled = option.state & State_Enabled;
        const QColor edge = option.state & State_HasFocus ? colours::accent
                            : isEnabled                   ? colours::border
                                                          : colours::line;
        drawRounded(painter, option.rect, edge, option.palette.brush(QPalette::Base));
    }

    void drawSpinBox(const QStyleOptionSpinBox& spin, QPainter& painter, const QWidget* widget) const {
        // The ground has to come first, as the arrows and their highlights lie on it. The number
        // itself is a child widget that paints itself.
        drawField(spin, painter);
        const std::tuple<SubControl, PrimitiveElement, QAbstractSpinBox::StepEnabledFlag> ends[] = {
            {SC_SpinBoxUp, PE_IndicatorArrowUp, QAbstractSpinBox::StepUpEnabled},
            {SC_SpinBoxDown, PE_IndicatorArrowDown, QAbstractSpinBox::StepDownEnabled},
        };
        for (const auto& [part, sign, step] : ends) {
            // Copies only the part common to all options, such as state and palette; the arrow
            // then gets its own rectangle and state.
            QStyleOption arrow = spin;
            arrow.rect = subControlRect(CC_SpinBox, &spin, part, widget);
            // An arrow greys out by itself at the end of the range: at the maximum `StepUpEnabled`
            // is missing, while the lower arrow stays active.
            arrow.state.setFlag(State_Enabled, (spin.state & State_Enabled) && spin.stepEnabled.testFlag(step));
            const bool isUnderMouse =
                (spin.activeSubControls & part) && (spin.state & (State_MouseOver | State_Sunken));
            if (isUnderMouse && (arrow.state & State_Enabled)) painter.fillRect(arrow.rect, colours::line);
            drawPrimitive(sign, &arrow, &painter, widget);
        }
    }

    /// The part to take hold of is the dark one.
    void drawScrollBar(const QStyleOptionSlider& bar, QPainter& painter, const QWidget* widget) const {
        constexpr QColor handle{0x8a, 0x94, 0x9f};
        painter.fillRect(bar.rect, colours::window);
        const bool isUpright = bar.orientation == Qt::Vertical;
        const std::pair<SubControl, PrimitiveElement> ends[] = {
            {SC_ScrollBarSubLine, isUpright ? PE_IndicatorArrowUp : PE_IndicatorArrowLeft},
            {SC_ScrollBarAddLine, isUpright ? PE_IndicatorArrowDown : PE_IndicatorArrowRight},
        };
        for (const auto& [part, sign] : ends) {
            QStyleOption arrow = bar;
            // Four pixels less on each side: a button of 16 leaves an arrow of 8.
            arrow.rect = subControlRect(CC_ScrollBar, &bar, part, widget).adjusted(4, 4, -4, -4);
            drawPrimitive(sign, &arrow, &painter, widget);
        }
        // Nothing to scroll, so the bar shows its ground and arrows but no handle.
        if (bar.minimum == bar.maximum) return;
        const QRect slider = subControlRect(CC_ScrollBar, &bar, SC_ScrollBarSlider, widget);
        const bool isHeld =
            (bar.activeSubControls & SC_ScrollBarSlider) && (bar.state & (State_MouseOver | State_Sunken));
        const QColor face = isHeld ? colours::quietText : handle;
        // The handle is narrowed by 4 across the bar and by 1 along it, so an upright bar 14 wide
        // has a handle of 6.
        drawRounded(painter, isUpright ? slider.adjusted(4, 1, -4, -1) : slider.adjusted(1, 4, -1, -4), face, face);
    }

    /// The ground of headings and tool bars.
    static void drawStrip(const QStyleOption& option, QPainter& painter, bool hasNeighbour) {
        painter.fillRect(option.rect, colours::window);
        painter.setPen(colours::line);
        painter.drawLine(option.rect.bottomLeft(), option.rect.bottomRight());
        if (hasNeighbour) painter.drawLine(option.rect.topRight(), option.rect.bottomRight());
    }

    /// Qt's place for it lies above the middle, the further the wider the margins of headings are.
    void drawSortingArrow(const QStyleOption& option, QPainter& painter, const QWidget* widget) const {
        painter.save();
        painter.translate(0, cellInset - 1);
        // The qualified call reaches Fusion. An unqualified one would end in this class's own
        // `drawPrimitive`, which calls this method again without end.
        QProxyStyle::drawPrimitive(PE_IndicatorHeaderArrow, &option, &painter, widget);
        painter.restore();
    }

    static void drawProgress(const QStyleOptionProgressBar& bar, QPainter& painter) {
        // The cast makes it a division of fractions: 30 in a range from 0 to 120 gives 0.25, which
        // fills 50 of 200 pixels.
        const double share = static_cast<double>(bar.progress - bar.minimum) / (bar.maximum - bar.minimum);
        // Also covers a bar that has been reset, whose value lies below its minimum.
        if (share <= 0) return;
        painter.save();
        // The bar is drawn at full width and cut off, not drawn shorter. Thus the left end keeps
        // its rounding even at a small share, and the right end is rounded only when full.
        painter.setClipRect(QRectF(QPointF(bar.rect.topLeft()), QSizeF(share * bar.rect.width(), bar.rect.height())));
        drawRounded(painter, bar.rect, colours::accent, colours::accent);
        painter.restore();
    }

    /// The chosen tab is one with its page, and has a line in the accent at its far edge.
    static void drawTab(const QStyleOptionTab& tab, QPainter& painter) {
        constexpr int accentHeight = 2;
        // A tab that is not chosen has no shape of its own, only a highlight under the mouse. Its
        // label is a separate element and is still drawn.
        if (!(tab.state & State_Selected)) {
            if (tab.state & State_MouseOver) painter.fillRect(tab.rect.adjusted(0, 2, 0, -2), colours::line);
            return;
        }
        const bool isAbove = tab.shape == QTabBar::RoundedNorth;
        // The shape reaches 8 pixels past the tab on the side of the page, and the clip below cuts
        // that part off. Rounded corners and edge line vanish there, leaving the tab open towards
        // its page.
        const int hidden = 2 * static_cast<int>(cornerRadius);
        QRect edge = tab.rect.adjusted(1, 0, -1, 0);
        // The bottom of a `QRect` is inclusive, hence the 1: from top 0 the bottom becomes 1,
        // which is two rows.
        isAbove ? edge.setBottom(edge.top() + accentHeight - 1) : edge.setTop(edge.bottom() - accentHeight + 1);
        painter.save();
        painter.setClipRect(tab.rect);
        drawRounded(painter, tab.rect.adjusted(0, isAbove ? 0 : -hidden, 0, isAbove ? hidden : 0), colours::line,
                    Qt::white);
        painter.fillRect(edge, tab.state & State_Enabled ? colours::accent : colours::border);
        painter.restore();
    }

    void drawMenuButton(const QStyleOptionToolButton& button, QPainter& painter, const QWidget* widget) const {
        QStyleOptionToolButton plain = button;
        // Keeps Fusion from drawing its own menu sign beside the arrow painted below.
        plain.features.setFlag(QStyleOptionToolButton::HasMenu, false);
        QProxyStyle::drawComplexControl(CC_ToolButton, &plain, &painter, widget);
        const QSize caption = button.fontMetrics.size(Qt::TextShowMnemonic, button.text);
        QStyleOption arrow = button;
        // Starts right of the centred caption and is level with its middle. With the centre at 40
        // and a caption 30 wide and 14 high, the arrow begins at 40 + 15 + 4 = 59, and its top is
        // 3 + 10 above the bottom.
        arrow.rect = QRect(button.rect.center().x() + caption.width() / 2 + menuArrowGap,
                           button.rect.bottom() - 3 - (caption.height() + menuArrow) / 2, menuArrow, menuArrow);
        drawPrimitive(PE_IndicatorArrowDown, &arrow, &painter, widget);
    }

    static void drawButtonFace(const QStyleOption& option, QPainter& painter) {
        const bool enabled = option.state & State_Enabled;
        const bool focused = option.state & State_HasFocus;
        QColor face = isDefaultButton(&option) ? colours::accent : option.palette.color(QPalette::Button);
        const bool held = option.state & State_On;
        // The order matters: a checked white button takes the blue tint, any other checked or
        // pressed one is darkened strongly, and the slight darkening under the mouse is left for
        // enabled buttons in neither state.
        if (held && face == Qt::white) {
            face = heldFace;
        } else if (held || (option.state & State_Sunken)) {
            face = face.darker(115);
        } else if (enabled && (option.state & State_MouseOver)) {
            face = face.darker(105);
        }
        const QColor edge = focused || held || isDefaultButton(&option) ? colours::accent : colours::border;
        drawRounded(painter, option.rect, enabled ? edge : colours::line, face);
        // Its edge already has the accent colour, so focus shows as a translucent white ring two
        // pixels inside.
        if (focused && isDefaultButton(&option)) {
            drawRounded(painter, option.rect.adjusted(2, 2, -2, -2), QColor(255, 255, 255, 150), Qt::NoBrush);
        }
    }

    void drawGroup(const QStyleOptionGroupBox& group, QPainter& painter, const QWidget* widget) const {
        // The card starts below the title; with a font 15 high that is 19 pixels down. Without a
        // title it fills the whole rectangle.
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
    // Qt derives the remaining roles from these two colours; the lines below replace those that
    // matter here.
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
        // Must follow the line above, which sets the role for all colour groups, the disabled one
        // included.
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
    // The smaller the line, the nearer its centre is to (0.62, 0.38): radius 0.38 gives about
    // (0.54, 0.46), radius 0.08 about (0.60, 0.40). The bands therefore crowd together at the
    // upper right, like a steeper slope.
    const QPointF summit(0.62 - 0.22 * radius, 0.38 + 0.22 * radius);
    QPolygonF line;
    for (int corner = 0; corner < corners; ++corner) {
        const double angle = 2 * std::numbers::pi * corner / corners;
        // The waves change the radius by at most 0.13 + 0.07, a fifth, which keeps the largest
        // line inside the unit square. Whole multiples of the angle make the line close, and the
        // radius in the second phase gives each line a different shape.
        const double reach = radius * (1 + 0.13 * std::sin(2 * angle + 3.4) + 0.07 * std::sin(3 * angle + 4 * radius));
        line << summit + reach * QPointF(std::cos(angle), std::sin(angle));
    }
    return line;
}

}  // namespace

void applyLook(QApplication& application) {
    // The application takes ownership of the style. The palette is set explicitly afterwards, so
    // it does not depend on the style's standard one.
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
    // The first colour fills the tile, the others the bands from the outside in. A variant outside
    // 0 to 2 makes `at` throw, a negative one too, since the cast turns it into a huge index.
    const Bands& bands = variants.at(static_cast<std::size_t>(variant));

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.topLeft());
    // Everything below is in the unit square; a box that is not square stretches the logo.
    painter.scale(box.width(), box.height());
    QPainterPath tile;
    tile.addRoundedRect(0, 0, 1, 1, 0.2, 0.2);
    painter.fillPath(tile, QColor(bands[0]));
    painter.setPen(Qt::NoPen);
    // Radii run 0.38, 0.28, 0.18, 0.08. The largest must be painted first, or it would cover the
    // smaller ones.
    for (std::size_t band = 1; band < bands.size(); ++band) {
        painter.setBrush(QColor(bands[band]));
        painter.drawPolygon(heightLine(0.48 - 0.1 * static_cast<double>(band)));
    }
    painter.restore();
}

QPixmap logoPixmap(int size, int variant) {
    // Needs an existing application object. At 150 percent a size of 64 gives 96 pixels, while
    // painting below still uses 64 units because the picture knows its ratio.
    const double scale = qApp->devicePixelRatio();
    QPixmap picture(QSize(size, size) * scale);
    picture.setDevicePixelRatio(scale);
    // A new pixmap has undefined contents, which would show at the rounded corners of the tile.
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    paintLogo(painter, QRectF(0, 0, size, size), variant);
    return picture;
}

}  // namespace platform::ui
