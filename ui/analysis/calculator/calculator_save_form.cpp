/*
 * Asks for the file, description and unit of a new grid and hands them over in the encodings that
 * the engine takes. The constructor fills in the proposed name and the expression; OkButtonClick
 * settles the texts, so output is to be read after it.
 */
#include "ui/analysis/calculator/calculator_save_form.h"

#include "platform/ui/app.h"

namespace gridman {
namespace {

constexpr int helpTopic = 13000;

}  // namespace

TGridMathDlg::TGridMathDlg(const QString& expression, const std::string& proposedTable)
    : ToolForm("Grid Calculator - Save", helpTopic) {
    layOut();
    DescriptionEdit->setText(TranslateText("From: ") + expression);
    NameEdit->setText(platform::ui::toQt(proposedTable));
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

void TGridMathDlg::OkButtonClick() {
    // A refused name ends here, with the other fields left as typed.
    if (!outputName(NameEdit)) return;
    // Cut by bytes and not by characters, since output passes these texts in the ANSI code page,
    // where one character can take two bytes.
    for (QLineEdit* edit : {DescriptionEdit, UserUnitEdit})
        edit->setText(cutToBytes(edit->text(), mostBytesOfGridText));
}

TGridMathDlg::Output TGridMathDlg::output() const {
    using platform::ui::toAnsi;
    return {.table = platform::ui::toUtf8(NameEdit->text()),
            .description = toAnsi(DescriptionEdit->text()),
            .zUnits = toAnsi(unit_.name()),
            .zUnitCode = unit_.code()};
}

}  // namespace gridman
