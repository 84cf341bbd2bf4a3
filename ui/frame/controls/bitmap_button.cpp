#include "ui/frame/controls/bitmap_button.h"

#include <QMenu>
#include <QMouseEvent>
#include <QStyleOptionButton>
#include <QStylePainter>
#include <algorithm>
#include <array>

#include "platform/ui/app.h"

namespace gridman {
namespace {

constexpr int mostBitmaps = 4;
constexpr int glyphGap = 6;

enum Picture { NormalPicture, DisabledPicture, PressedPicture, DownPicture };

bool asksForMenu(const QEvent& event) {
    const bool isPress = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    return event.type() == QEvent::ContextMenu ||
           (isPress && static_cast<const QMouseEvent&>(event).button() == Qt::LeftButton);
}

}  // namespace

TNTIBitBtn::TNTIBitBtn(const QString& caption, QWidget* parent) : QPushButton(caption, parent) {
    setCheckable(true);
}

void TNTIBitBtn::setColor(const QColor& face) {
    constexpr int darkestUnderBlack = 128;
    QPalette colours = palette();
    for (const QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive}) {
        colours.setColor(group, QPalette::Button, face);
        colours.setColor(group, QPalette::ButtonText, qGray(face.rgb()) < darkestUnderBlack ? Qt::white : Qt::black);
    }
    setPalette(colours);
}

void TNTIBitBtn::setBitmap(const QPixmap& strip) {
    strip_ = strip;
    const bool isStrip =
        !strip.isNull() && strip.width() % strip.height() == 0 && strip.width() <= mostBitmaps * strip.height();
    numBitmaps_ = isStrip ? strip.width() / strip.height() : 1;
    updateGeometry();
    update();
}

void TNTIBitBtn::setGlyphLayout(GlyphLayout layout) {
    layout_ = layout;
    updateGeometry();
    update();
}

void TNTIBitBtn::setMargin(int margin) {
    margin_ = std::max(margin, 0);
    update();
}

QSize TNTIBitBtn::glyphSize() const {
    return QSize(strip_.width() / numBitmaps_, strip_.height()) / strip_.devicePixelRatio();
}

QSize TNTIBitBtn::captionSize() const {
    return text().isEmpty() ? QSize(0, 0) : fontMetrics().size(Qt::TextShowMnemonic, text());
}

QSize TNTIBitBtn::contentSize() const {
    const QSize both = glyphSize() + captionSize();
    const QSize larger = glyphSize().expandedTo(captionSize());
    const int gap = strip_.isNull() || text().isEmpty() ? 0 : glyphGap;
    return isStacked() ? QSize(larger.width(), both.height() + gap) : QSize(both.width() + gap, larger.height());
}

QSize TNTIBitBtn::sizeHint() const {
    return QPushButton::sizeHint().expandedTo(contentSize() + QSize(24, 10));
}

QPixmap TNTIBitBtn::glyph() const {
    const Picture wanted = !isEnabled() ? DisabledPicture
                           : isDown()   ? PressedPicture
                           : Down()     ? DownPicture
                                        : NormalPicture;
    const bool hasIt = wanted < numBitmaps_;
    const int width = strip_.width() / numBitmaps_;
    const QPixmap picture = strip_.copy(hasIt ? wanted * width : 0, 0, width, strip_.height());
    QStyleOption option;
    option.initFrom(this);
    return hasIt || isEnabled() ? picture : style()->generatedIconPixmap(QIcon::Disabled, picture, &option);
}

QColor TNTIBitBtn::captionColour() const {
    const bool isHot = HotTrack && isEnabled() && underMouse() && !(DropDownMenu && DropDownMenu->isVisible());
    return isHot ? HighlightColor : palette().color(QPalette::ButtonText);
}

void TNTIBitBtn::paintEvent(QPaintEvent*) {
    // The glyph's edge, then the caption's, for each layout.
    static constexpr std::array<std::array<Qt::Alignment, 2>, 4> edges{{
        {Qt::AlignLeft | Qt::AlignVCenter, Qt::AlignRight | Qt::AlignVCenter},
        {Qt::AlignRight | Qt::AlignVCenter, Qt::AlignLeft | Qt::AlignVCenter},
        {Qt::AlignTop | Qt::AlignHCenter, Qt::AlignBottom | Qt::AlignHCenter},
        {Qt::AlignBottom | Qt::AlignHCenter, Qt::AlignTop | Qt::AlignHCenter},
    }};
    const auto [glyphEdge, captionEdge] = edges.at(static_cast<std::size_t>(layout_));

    QStylePainter painter(this);
    QStyleOptionButton face;
    initStyleOption(&face);
    if (underMouse()) face.features.setFlag(QStyleOptionButton::Flat, false);
    painter.drawControl(QStyle::CE_PushButtonBevel, face);

    const QRect room = rect().marginsRemoved(QMargins() + margin_);
    QRect content =
        QStyle::alignedRect(Qt::LeftToRight, margin_ > 0 ? glyphEdge : Qt::AlignCenter, contentSize(), room);
    if (Down() || isDown()) content.translate(1, 1);
    if (!strip_.isNull()) painter.drawItemPixmap(content, static_cast<int>(glyphEdge), glyph());
    painter.setPen(captionColour());
    painter.drawText(content, static_cast<int>(captionEdge) | Qt::TextShowMnemonic | Qt::TextDontClip, text());
}

bool TNTIBitBtn::event(QEvent* event) {
    if (isEnabled() && DropDownMenu && asksForMenu(*event)) {
        platform::ui::runReported([this] { dropMenu(); });
        return true;
    }
    if (isEnabled() && event->type() == QEvent::Enter && OnMouseEnter) platform::ui::runReported(OnMouseEnter);
    if (isEnabled() && event->type() == QEvent::Leave && OnMouseExit) platform::ui::runReported(OnMouseExit);
    return QPushButton::event(event);
}

void TNTIBitBtn::dropMenu() {
    if (OnDropping && !OnDropping()) return;
    const QPoint position = mapToGlobal(QPoint(0, height()));
    const bool wasDown = Down();
    setDown(true);
    DropDownMenu->exec(position);
    setDown(wasDown);
    if (OnDropDown) OnDropDown(position);
}

}  // namespace gridman
