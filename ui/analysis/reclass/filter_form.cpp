#include "ui/analysis/reclass/filter_form.h"

#include <algorithm>
#include <limits>

#include "engines/analysis/classfilter/luClassFilter.h"
#include "ui/frame/forms/field_limits.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"

namespace gridman {
namespace {

constexpr int helpTopic = 2925;
constexpr int longestNumber = 14;

}  // namespace

TGridFilter::TGridFilter(GridHeader* gateGrid)
    : ToolForm("Classified Grid Filter", helpTopic), source_(ComboBox1, Panel4, GridKinds::Classified, gateGrid) {
    for (TDoubleEdit* number : {DoubleEdit1, DoubleEdit2}) {
        number->setIntegerMode(true);
        number->setMaxLength(longestNumber);
    }
    DoubleEdit1->SetValueUnchecked(10);
    DoubleEdit2->SetValueUnchecked(0);
    refuseUpTo(DoubleEdit1, 0, "Number of stranded cells must be greater than 0");
    refuseBelow(DoubleEdit2, 0, "Threshold must be greater than or equal to 0");
    refuseAbove(DoubleEdit2, 100, "Threshold must be less than or equal to 100");
    CheckBox1->setChecked(true);
    layOut();

    source_.requireFor({Button5});
    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ComboBox1Change(); });
    on(CheckBox1, &QCheckBox::toggled, [this] { CheckBox1Click(); });
    bind(Button8, [this] { Button8Click(); });
    bindOk(Button5, [this] { Button5Click(); });
    bindCancel(Button6);
    ComboBox1Change();
    CheckBox1Click();
}

void TGridFilter::layOut() {
    setContent(column({fields({{"&Grid:", source_.field()}}),
                       group("Spots",
                             column({hint("A patch of at most this many cells takes the class that is commonest around "
                                          "it. With a threshold, that class must hold more than this share of the "
                                          "cells there."),
                                     fields({{"&Number of stranded cells:", row({DoubleEdit1, stretch()})},
                                             {CheckBox1},
                                             {Label3, row({DoubleEdit2, Label4, stretch()})}})})),
                       fields({{"&File name:", Edit1, Button8}}), stretch(), buttonRow({Button5, Button6})}),
               {560, 207});
}

void TGridFilter::ComboBox1Change() {
    Edit1->setText(source_.proposedName("_filter.tab"));
}

void TGridFilter::CheckBox1Click() {
    for (QWidget* part : std::initializer_list<QWidget*>{Label3, DoubleEdit2, Label4})
        part->setEnabled(!CheckBox1->isChecked());
}

void TGridFilter::Button8Click() {
    completeName(Edit1);
    ChooseOutputTableName(Edit1, "Save Grid As");
}

void TGridFilter::Button5Click() {
    if (const std::optional<std::string> output = outputName(Edit1)) finishRun(runFilter(*output), *output);
}

/// The engine writes into the name that it is given, so it gets a copy.
RunOutcome TGridFilter::runFilter(std::string output) {
    const EngineLibrary tracing("vectorize.DLL");
    if (!tracing) return RunOutcome::Failed;

    const auto area = static_cast<int>(std::min<double>(DoubleEdit1->Value(), std::numeric_limits<int>::max()));
    const double level = CheckBox1->isChecked() ? 0 : DoubleEdit2->Value();
    return runEngine<decltype(classfilter::luClassGridFilter)>(
        "luClassFilter.DLL", "luClassGridFilter", "Processing Grid", [&](auto* luClassGridFilter) {
            return luClassGridFilter(source_.grid(), output.data(), area, level, luUpdateProgress,
                                     luUpdateProgressText);
        });
}

}  // namespace gridman

LU_EXPORT void callFilterGateMode(const char* path) {
    gridman::runGateEntry(path, [](gridfile::GridHeader& grid) {
        if (!grid.isClassified()) return gridman::notice("Please select a classified grid (.grc).");
        gridman::TGridFilter(&grid).showModal();
    });
}
