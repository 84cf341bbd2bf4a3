#include "ui/analysis/calculator/calculator_save_form.h"

#include "platform/ui/app.h"

namespace gridman {
namespace {

constexpr int helpTopic = 13000;
/// Of a description or a unit's name.
constexpr int mostBytes = 31;

}  // namespace

TGridMathDlg::TGridMathDlg(const QString& expression, const std::string& proposedTable)
    : ToolForm("Grid Calculator - Save", helpTopic) {
    layOut();
    DescriptionEdit->setText(TranslateText("From: ") + expression);
    NameEdit->setText(platform::ui::toQt(proposedTable));
    FillUnitComboBox(UnitBox, UnitChoice::All);
    UnitBox->setCurrentText(UnitNameFromCode(GridUnitCode::UserDefined));
    on(UnitBox, &QComboBox::currentIndexChanged, [this] { UnitBoxChange(); });
    bindBrowse(BrowseButton, NameEdit);
    bindOk(OkButton, [this] { OkButtonClick(); });
    bindCancel(CancelButton);
}

void TGridMathDlg::layOut() {
    setContent(column({
                   group("New grid", fields({
                                         {"&Description:", DescriptionEdit},
                                         {"&Z-units:", UnitBox},
                                         {UserUnitLabel, UserUnitEdit},
                                     })),
                   fields({{"File &name:", NameEdit, BrowseButton}}),
                   buttonRow({OkButton, CancelButton}),
               }),
               {560, 0});
}

bool TGridMathDlg::isUserDefined() const {
    return UnitCodeFromName(UnitBox->currentText()) == GridUnitCode::UserDefined;
}

void TGridMathDlg::UnitBoxChange() {
    UserUnitLabel->setEnabled(isUserDefined());
    UserUnitEdit->setEnabled(isUserDefined());
}

void TGridMathDlg::OkButtonClick() {
    if (!outputName(NameEdit)) return;
    for (QLineEdit* edit : {DescriptionEdit, UserUnitEdit}) edit->setText(cutToBytes(edit->text(), mostBytes));
}

TGridMathDlg::Output TGridMathDlg::output() const {
    using platform::ui::toAnsi;
    return {.table = platform::ui::toUtf8(NameEdit->text()),
            .description = toAnsi(DescriptionEdit->text()),
            .zUnits = toAnsi(isUserDefined() ? UserUnitEdit->text() : UnitBox->currentText()),
            .zUnitCode = UnitCodeFromName(UnitBox->currentText())};
}

}  // namespace gridman
