#include "desk/windows/style_forms.h"

#include <QFontComboBox>
#include <QPainter>

#include "desk/map/qt_styles.h"
#include "desk/windows/style_fields.h"
#include "platform/ui/app.h"
#include "platform/ui/form.h"
#include "platform/ui/layout.h"

namespace desk {
namespace {

using namespace platform::ui;

/// The given fields above a sample that follows them.
class StyleForm : public Form {
public:
    StyleForm(const QString& caption, std::vector<LayoutItem> items,
              std::function<void(QPainter&, const QRectF&)> paintSample)
        : Form(caption) {
        auto* sample = new StyleSample(std::move(paintSample));
        auto* ok = control<QPushButton>("OK", "OK");
        auto* cancel = control<QPushButton>("Cancel", "Cancel");
        items.push_back(grow(sample));
        items.emplace_back(buttonRow({ok, cancel}));
        setContent(column(items));
        bindOk(ok);
        bindCancel(cancel);
        repaintAt(&QComboBox::currentIndexChanged, sample);
        repaintAt(&QSpinBox::valueChanged, sample);
        repaintAt(&QAbstractButton::toggled, sample);
        repaintAt(&ColourButton::colourChanged, sample);
    }

    bool isConfirmed(QWidget* owner) { return showModal(owner) == ModalResult::Ok; }

private:
    template <class Control, class Signal>
    void repaintAt(Signal Control::* signal, QWidget* sample) {
        for (Control* each : findChildren<Control*>()) connect(each, signal, sample, [sample] { sample->update(); });
    }
};

class FontFields {
public:
    explicit FontFields(const Font& font) : initial_(font), colour_(new ColourButton("TextColour", font.foreground)) {
        constexpr int largestSize = 240;
        family_->setEditable(false);
        family_->setCurrentFont(toQFont(font));
        initialFamily_ = family_->currentIndex();
        size_->setObjectName("TextSize");
        size_->setRange(1, largestSize);
        size_->setSuffix(" pt");
        size_->setValue(font.size);
        for (const auto& [bit, box] : effects_) box->setChecked((font.styleBits & bit) != 0);
    }

    QLayout* layout() const {
        return fields({{"&Font:", family_},
                       {"&Size:", size_},
                       {"&Colour:", colour_},
                       {row({effects_[0].second, effects_[1].second, effects_[2].second, stretch()})}});
    }

    Font font() const {
        Font font = initial_;
        // A font that this machine lacks keeps its name unless the user chooses another.
        if (family_->currentIndex() != initialFamily_) geo::CopyStyleName(toAnsi(family_->currentText()), font.name);
        font.size = static_cast<std::int16_t>(size_->value());
        font.foreground = colour_->colour();
        for (const auto& [bit, box] : effects_) font.styleBits = (font.styleBits & ~bit) | (box->isChecked() ? bit : 0);
        return font;
    }

private:
    Font initial_;
    int initialFamily_;
    QFontComboBox* family_ = new QFontComboBox;
    QSpinBox* size_ = new QSpinBox;
    ColourButton* colour_;
    std::array<std::pair<std::uint8_t, QCheckBox*>, 3> effects_{{{boldBit, new QCheckBox("&Bold")},
                                                                 {italicBit, new QCheckBox("&Italic")},
                                                                 {underlineBit, new QCheckBox("&Underlined")}}};
};

}  // namespace

void editLineStyle(Pen& pen, QWidget* owner) {
    const PenFields line(pen);
    StyleForm form("Line Style", {line.layout()}, [&](QPainter& painter, const QRectF& box) {
        painter.setPen(toQPen(line.pen()));
        painter.drawLine(box.bottomLeft(), box.topRight());
    });
    if (form.isConfirmed(owner)) pen = line.pen();
}

void editRegionStyle(Pen& border, Brush& brush, QWidget* owner) {
    BrushFields fill(brush);
    const PenFields edge(border);
    StyleForm form("Region Style", {group("Fill", fill.layout()), group("Border", edge.layout())},
                   [&](QPainter& painter, const QRectF& box) {
                       painter.setPen(toQPen(edge.pen()));
                       painter.setBrush(toQBrush(fill.brush()));
                       painter.drawRect(box);
                   });
    if (!form.isConfirmed(owner)) return;
    border = edge.pen();
    brush = fill.brush();
}

void editTextStyle(Font& font, QWidget* owner) {
    const FontFields text(font);
    StyleForm form("Text Style", {text.layout()}, [&](QPainter& painter, const QRectF& box) {
        painter.setFont(toQFont(text.font()));
        painter.setPen(toColour(text.font().foreground));
        painter.drawText(box, Qt::AlignCenter | Qt::TextDontClip, "Ridge 1,250 m");
    });
    if (form.isConfirmed(owner)) font = text.font();
}

}  // namespace desk
