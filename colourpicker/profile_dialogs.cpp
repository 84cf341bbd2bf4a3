/*
 * Builds the two forms that ask whether a profile goes by value or by percentile. Each constructor
 * has layOut make the shared part and bind Cancel, then binds OK itself: the save form without a
 * condition, the add form with a check of the name.
 */
#include "colourpicker/profile_dialogs.h"

#include "platform/ui/layout.h"
#include "platform/ui/message_box.h"

namespace colourpicker {
namespace {

using namespace platform::ui;

constexpr int saveTopic = 60213;
constexpr int addTopic = 60214;
constexpr int longestName = 260;

}  // namespace

void ProfileKindForm::layOut(const QString& question, QLayout* above) {
    ValueButton->setChecked(true);
    QBoxLayout* content = column({
        group(question, fields({{row({ValueButton, PercentileButton, stretch()})}})),
        hint("By value, equal values get equal colours on every grid. By percentile, the colours are spread over "
             "whatever values a grid has."),
        buttonRow({OkButton, CancelButton}),
    });
    // Put in at index 0, which moves the question down below the name.
    if (above) content->insertLayout(0, above);
    setContent(content, {360, 0});
    bindCancel(CancelButton);
}

CSaveProfileDlg::CSaveProfileDlg() : ProfileKindForm("Colour Profile Type", saveTopic) {
    layOut("Save profile by:");
    bindOk(OkButton);
}

CAddProfileDlg::CAddProfileDlg(const QString& proposedName, QStringList takenNames)
    : ProfileKindForm("Add Profile", addTopic), takenNames_(std::move(takenNames)) {
    layOut("Save by:", fields({{"Profile &Name:", NameEdit}}));
    NameEdit->setMaxLength(longestName);
    NameEdit->setText(proposedName);
    // Selected, so that typing replaces the proposed name.
    NameEdit->selectAll();
    bindOk(OkButton, [this] { askBeforeOverwriting(); });
}

void CAddProfileDlg::askBeforeOverwriting() {
    // name() is trimmed, so blanks around a taken name do not get past this.
    if (!takenNames_.contains(name())) return;
    const ModalResult answer = messageBox({.text = QString("Overwrite profile %1?").arg(name()),
                                           .kind = MessageKind::Warning,
                                           .buttons = {MessageButton::Yes, MessageButton::No},
                                           .defaultButton = MessageButton::No,
                                           .cancelButton = MessageButton::No});
    if (answer == ModalResult::Yes) return;
    // Takes the acceptance back; a free name or a Yes returns earlier and lets it stand.
    setModalResult(ModalResult::None);
    // With the tab reason a QLineEdit selects its whole text, ready to be replaced.
    NameEdit->setFocus(Qt::TabFocusReason);
}

}  // namespace colourpicker
