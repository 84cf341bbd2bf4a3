/*
 * Shows the significance weight and the labels of the significant grids as read-only text.
 */
#include "ui/analysis/statistics/significance_info_form.h"

#include "platform/ui/number_text.h"
#include "ui/frame/session/preferences.h"

namespace gridman {

TSignificanceInfo::TSignificanceInfo(double weight, const GridSelection& significant)
    : ToolForm("Significance Info", 2890) {
    QStringList lines{"", TranslateText("Significance Level >= ") + platform::ui::fixedText(weight, DecimalPlaces), "",
                      TranslateText("Significant Grids:"), ""};
    // With no significant grid the loop adds nothing, and the report ends below its heading.
    for (const GridHeader* grid : significant) lines << gridLabel(*grid);
    Memo1->setPlainText(lines.join('\n'));
    Memo1->setReadOnly(true);
    Memo1->setLineWrapMode(QPlainTextEdit::NoWrap);
    // Click focus keeps the Tab key from stopping in the report, while its text can still be
    // selected with the mouse.
    Memo1->setFocusPolicy(Qt::ClickFocus);
    setContent(column({grow(Memo1), buttonRow({Button1})}), {220, 220});
    bindOk(Button1);
}

void TSignificanceInfo::FormShow() {
    Button1->setFocus();
}

}  // namespace gridman
