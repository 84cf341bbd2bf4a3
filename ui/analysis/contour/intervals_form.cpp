#include "ui/analysis/contour/intervals_form.h"

#include "platform/ui/number_text.h"
#include "ui/frame/forms/field_limits.h"

namespace gridman {
namespace {

constexpr int helpTopic = 2935;

void showFixed(ValueLabel* label, double value, double beside) {
    label->setRounded(platform::ui::fixedText(value, decimalsFor(value, beside)), platform::ui::exactText(value));
}

}  // namespace

TIntervals::TIntervals(const Proposal& proposal, const gridfile::GridSurfaceInfo* surface)
    : ToolForm("Intervals", helpTopic), values_(proposal) {
    layOut(surface != nullptr);
    if (surface) {
        showFixed(ZMinLabel, surface->zmin, surface->zmax);
        showFixed(ZMaxLabel, surface->zmax, surface->zmin);
    }
    if (values_.maximum <= values_.minimum) values_.maximum = values_.minimum + values_.interval;  // a lone line
    IntervalButton->setChecked(true);
    setUpFields();
    MethodChange();
    on(IntervalButton, &QRadioButton::toggled, [this] { MethodChange(); });
    bindOk(OkButton, [this] { OkButtonClick(); });
    bindCancel(CancelButton);
}

void TIntervals::layOut(bool hasGrid) {
    QGroupBox* grid = group("Grid", fields({{"Z-min:", ZMinLabel}, {"Z-max:", ZMaxLabel}}));
    setContent(column({
                   grid,
                   group("Range", fields({{"&Minimum:", MinimumEdit}, {"Ma&ximum:", MaximumEdit}})),
                   group("Method", fields({
                                       {row({IntervalButton, NumberButton, stretch()})},
                                       {"&Value", ValueEdit},
                                       {SummaryLabel},
                                   })),
                   buttonRow({OkButton, CancelButton}),
               }),
               {340, 0});
    grid->setVisible(hasGrid);
}

void TIntervals::setUpFields() {
    for (TDoubleEdit* end : {MinimumEdit, MaximumEdit}) end->setAllowNegative(true);
    propose(MinimumEdit, values_.minimum);
    propose(MaximumEdit, values_.maximum);
    ValueEdit->setMinimum(0, dMinLessThanEqualTo);
    MinimumEdit->OnMaxVoid = [this] { plainNotice(TranslateText("Value must be less than ") + MaximumEdit->text()); };
    MaximumEdit->OnMinVoid = [this] {
        plainNotice(TranslateText("Value must be greater than ") + MinimumEdit->text());
    };
    ValueEdit->OnMinVoid = [] { notice("Interval must be greater than 0"); };
    MinimumEdit->OnValueChanged = [this] {
        values_.minimum = MinimumEdit->Value();
        showSpacing();
    };
    MaximumEdit->OnValueChanged = [this] {
        values_.maximum = MaximumEdit->Value();
        showSpacing();
    };
    ValueEdit->OnValueChanged = [this] {
        if (IntervalButton->isChecked()) {
            values_.interval = ValueEdit->Value();
        } else {
            values_.count = ValueEdit->IntValue();
        }
        showSpacing();
    };
}

void TIntervals::MethodChange() {
    const bool byInterval = IntervalButton->isChecked();
    ValueEdit->setIntegerMode(!byInterval);
    propose(ValueEdit, byInterval ? values_.interval : values_.count);
    showSpacing();
}

void TIntervals::showSpacing() {
    MinimumEdit->setMaximum(values_.maximum, dMaxMoreThanEqualTo);
    MaximumEdit->setMinimum(values_.minimum, dMinLessThanEqualTo);
    const LevelSpacing steps = spacing();
    SummaryLabel->setText(
        steps.count > mostLevels
            ? TranslateText(values_.tooMany)
            : TranslateText("Intervals: %1, each %2 wide").arg(steps.count).arg(limitText(steps.interval)));
}

LevelSpacing TIntervals::spacing() const {
    return IntervalButton->isChecked() ? LevelSpacing::byInterval(values_.minimum, values_.maximum, values_.interval)
                                       : LevelSpacing::byCount(values_.minimum, values_.maximum, values_.count);
}

void TIntervals::OkButtonClick() {
    if (spacing().count > mostLevels) refuse(values_.tooMany, ValueEdit);
}

}  // namespace gridman
