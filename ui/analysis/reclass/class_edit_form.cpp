#include "ui/analysis/reclass/class_edit_form.h"

#include "platform/ui/dialogs.h"
#include "ui/grids/legends/class_label.h"

namespace gridman {
namespace {

constexpr int helpTopic = 2905;

}  // namespace

TgrcReclassEdit::TgrcReclassEdit() : ToolForm("Add", helpTopic) {
    kindChoice_ = panel(row({ClassButton, GroupButton, stretch()}));
    setContent(column({
                   fields({{"&Name:", NameEdit}, {kindChoice_}, {"C&olour:", row({ColourButton, stretch()})}}),
                   buttonRow({OkButton, CancelButton}),
               }),
               {360, 0});
    ClassButton->setChecked(true);
    showColour();
    on(ClassButton, &QRadioButton::toggled, [this] { showColour(); });
    bind(ColourButton, [this] { ColourButtonClick(); });
    bindOk(OkButton, [this] { OkButtonClick(); });
    bindCancel(CancelButton);
}

TgrcReclassEdit::TgrcReclassEdit(const QString& oldName, const std::optional<QColor>& oldColour) : TgrcReclassEdit() {
    setWindowTitle("Edit");
    kindChoice_->hide();
    NameEdit->setText(oldName);
    NameEdit->selectAll();
    colour_ = oldColour.value_or(colour_);
    GroupButton->setChecked(!oldColour);
    showColour();
}

std::optional<QColor> TgrcReclassEdit::colour() const {
    return ClassButton->isChecked() ? std::optional(colour_) : std::nullopt;
}

void TgrcReclassEdit::showColour() {
    ColourButton->setColor(colour().value_or(palette().color(QPalette::Button)));
    enableField(ColourButton, ClassButton->isChecked());
}

void TgrcReclassEdit::ColourButtonClick() {
    colour_ = platform::ui::chooseColour(colour_).value_or(colour_);
    showColour();
}

void TgrcReclassEdit::OkButtonClick() {
    if (const char* refusal = refusalOfClassName(name())) refuse(refusal, NameEdit);
}

}  // namespace gridman
