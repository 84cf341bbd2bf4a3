#include "ui/analysis/terrain/sight_solution_form.h"

#include "platform/ui/number_text.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/unit_list.h"
#include "ui/frame/session/window_slot.h"

namespace gridman {
namespace {

constexpr int helpTopic = 2165;
constexpr int legendWidth = 150;

WindowSlot<TpointToPointSolution> solution(WindowRole::GridTool);

QString heightText(double height) {
    return platform::ui::fixedText(height, DecimalPlaces);
}

QString changeText(const char* end, double change, bool isVisible) {
    return TranslateText("The ") + '"' + TranslateText(end) + '"' +
           TranslateText(isVisible ? " height could be lowered by " : " height would have to be raised by ") +
           heightText(change);
}

}  // namespace

TpointToPointSolution::TpointToPointSolution()
    : ProfileWindow("Point-to-Point Solution", helpTopic, "Point-to-Point Visibility",
                    {"PTPST", "PTPSL", "PTPSW", "PTPSH"}) {
    QFont bold = VerdictLine->font();
    bold.setBold(true);
    VerdictLine->setFont(bold);
    for (QLabel* line : {VerdictLine, FromLine, ToLine}) line->setTextInteractionFlags(Qt::TextSelectableByMouse);
    ListBox1->setWordWrap(true);
    QBoxLayout* lines = column({VerdictLine, FromLine, ToLine});
    lines->setSpacing(2);
    setContent(column({lines, grow(Splitter1)}));
}

void TpointToPointSolution::fill(const SightAnswer& answer, const GridHeader& grid) {
    VerdictLine->setText(answer.isVisible ? TranslateText("The points ARE intervisible")
                                          : TranslateText("The points are NOT intervisible.  Obstruction Height = ") +
                                                heightText(answer.obstructionHeight));
    FromLine->setText(changeText("From", answer.fromChange, answer.isVisible));
    ToLine->setText(changeText("To", answer.toChange, answer.isVisible));

    VkGraph1->change([&grid](platform::ui::Chart& chart) {
        const GridUnitCode ground = grid.coordinateUnit();
        chart.xTitle = UnitNameFromCode(ground == GridUnitCode::Degrees ? GridUnitCode::Metres : ground);
        chart.axes.front().title = UnitNameFromCode(grid.surface->valueKind);
    });
    VkGraph1->profilePoints = answer.profile;
    plot(GraphMode::VisibilityProfile);
}

void TpointToPointSolution::FormShow() {
    layout()->activate();
    sizeSecondPane(Splitter1, legendWidth);
}

void TpointToPointSolution::FormClose() {
    if (solution.get() == this) solution.release();
}

void showSightSolution(const SightAnswer& answer, const GridHeader& grid) {
    TpointToPointSolution& window = solution.open();
    window.fill(answer, grid);
    window.showModeless();
}

}  // namespace gridman
