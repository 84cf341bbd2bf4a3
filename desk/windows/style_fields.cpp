#include "desk/windows/style_fields.h"

#include <QPainter>

#include "desk/map/qt_styles.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/layout.h"
#include "platform/ui/look.h"

namespace desk {
namespace {

namespace colours = platform::ui::colours;

constexpr QSize swatchSize{64, 14};
constexpr int widestPen = 10;

QIcon swatch(const QWidget& widget, const std::function<void(QPainter&, const QRectF&)>& paint) {
    QPixmap picture(swatchSize * widget.devicePixelRatioF());
    picture.setDevicePixelRatio(widget.devicePixelRatioF());
    picture.fill(Qt::white);
    QPainter painter(&picture);
    paint(painter, QRectF(QPointF(), swatchSize));
    return picture;
}

void paintFill(QPainter& painter, const QRectF& box, const QBrush& brush) {
    painter.setPen(colours::border);
    painter.setBrush(brush);
    painter.drawRect(box.adjusted(0.5, 0.5, -1, -1));
}

/// The patterns up to `last`, and the current one should it be beyond them.
QComboBox* patternList(const QString& name, std::uint32_t last, std::uint32_t current,
                       void (*paint)(QPainter&, const QRectF&, std::uint32_t)) {
    auto* list = new QComboBox;
    list->setObjectName(name);
    list->setIconSize(swatchSize);
    list->setMaxVisibleItems(static_cast<int>(last) + 1);
    const auto add = [&](std::uint32_t pattern) {
        const QString text = pattern == noPattern      ? "None"
                             : pattern == solidPattern ? "Solid"
                                                       : "Pattern " + QString::number(pattern);
        list->addItem(swatch(*list, [&](QPainter& painter, const QRectF& box) { paint(painter, box, pattern); }), text,
                      pattern);
    };
    for (std::uint32_t pattern = noPattern; pattern <= last; ++pattern) add(pattern);
    if (current > last) add(current);
    list->setCurrentIndex(std::max(0, list->findData(current)));
    return list;
}

void paintPenPattern(QPainter& painter, const QRectF& box, std::uint32_t pattern) {
    painter.setPen(toQPen({2, pattern, 0, geo::black}));
    painter.drawLine(QLineF(box.left(), box.center().y(), box.right(), box.center().y()));
}

void paintBrushPattern(QPainter& painter, const QRectF& box, std::uint32_t pattern) {
    paintFill(painter, box, toQBrush({pattern, fromColour(colours::quietText), geo::white, 0}));
}

}  // namespace

ColourButton::ColourButton(const QString& name, std::uint32_t colour) {
    setObjectName(name);
    setAutoDefault(false);
    setIconSize(swatchSize);
    setColour(colour);
    connect(this, &QPushButton::clicked, this, [this] {
        if (const auto chosen = platform::ui::chooseColour(toColour(colour_))) setColour(fromColour(*chosen));
    });
}

void ColourButton::setColour(std::uint32_t colour) {
    colour_ = colour;
    setIcon(swatch(*this, [&](QPainter& painter, const QRectF& box) { paintFill(painter, box, toColour(colour)); }));
    setToolTip(toColour(colour).name());
    Q_EMIT colourChanged();
}

StyleSample::StyleSample(std::function<void(QPainter&, const QRectF&)> paint) : paint_(std::move(paint)) {
    setMinimumSize(280, 72);
}

void StyleSample::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(colours::line);
    painter.setBrush(Qt::white);
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    paint_(painter, QRectF(rect()).adjusted(24, 14, -24, -14));
}

PenFields::PenFields(const Pen& pen)
    : initial_(pen),
      pattern_(patternList("PenPattern", lastPenPattern, pen.pattern, paintPenPattern)),
      colour_(new ColourButton("PenColour", pen.colour)) {
    width_->setObjectName("PenWidth");
    width_->setRange(1, widestPen);
    width_->setSuffix(" px");
    width_->setValue(pen.width);
}

QLayout* PenFields::layout() const {
    return platform::ui::fields({{"&Style:", pattern_}, {"&Colour:", colour_}, {"&Width:", width_}});
}

Pen PenFields::pen() const {
    // A width in points lies beyond the field's range, and stays unless the user has set another.
    const bool keepsWidth = width_->value() == std::clamp<int>(initial_.width, 1, widestPen);
    return {keepsWidth ? initial_.width : static_cast<std::int16_t>(width_->value()), pattern_->currentData().toUInt(),
            initial_.thirdWord, colour_->colour()};
}

BrushFields::BrushFields(const Brush& brush)
    : pattern_(patternList("BrushPattern", lastBrushPattern, brush.pattern, paintBrushPattern)),
      foreground_(new ColourButton("Foreground", brush.foreground)),
      background_(new ColourButton("Background", brush.background)) {
    hasBackground_->setChecked(brush.transparent == 0);
    QObject::connect(pattern_, &QComboBox::currentIndexChanged, [this] { enableWhatCounts(); });
    QObject::connect(hasBackground_, &QCheckBox::toggled, [this] { enableWhatCounts(); });
    enableWhatCounts();
}

QLayout* BrushFields::layout() const {
    return platform::ui::fields(
        {{"&Pattern:", pattern_}, {"C&olour:", foreground_}, {hasBackground_}, {"&Background:", background_}});
}

Brush BrushFields::brush() const {
    return {pattern_->currentData().toUInt(), foreground_->colour(), background_->colour(),
            !hasBackground_->isChecked()};
}

void BrushFields::enableWhatCounts() {
    const std::uint32_t pattern = pattern_->currentData().toUInt();
    foreground_->setEnabled(pattern != noPattern);
    hasBackground_->setEnabled(pattern > solidPattern);
    background_->setEnabled(pattern > solidPattern && hasBackground_->isChecked());
}

}  // namespace desk
