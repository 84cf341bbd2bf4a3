#include "ui/interpolation/modelling/location_page.h"

#include <algorithm>

#include "engines/estimators/interp/luInterp.h"
#include "ui/frame/session/engines.h"
#include "ui/interpolation/modelling/curves_page.h"
#include "ui/interpolation/modelling/site_table_page.h"

namespace gridman {

LocationPage::LocationPage(TModellingWizard& wizard) : SitePage(wizard, "TabSheet5", "Location Profiler") {
    share({DoubleEdit1, DoubleEdit3, ComboBox2, Panel4, Panel15, Panel16, NTIBitBtn4, NTIBitBtn5, Edit19, Button17},
          {DoubleEdit2, DoubleEdit8});
    layOut();
    refuseUpTo(DoubleEdit2, 0, "Search Radius must be greater than 0");
    refuseBelow(DoubleEdit8, 0, "Exclusion Radius must be greater than or equal to 0");
    DoubleEdit2->OnVerifyValue = [this](double, double radius) {
        return acceptsGrid(DoubleEdit1->Value(), std::min(radius, DoubleEdit3->Value()));
    };
    DoubleEdit2->OnValueChanged = [this] { showEstimate(); };

    for (QSpinBox* count : {SpinEdit4, SpinEdit5}) {
        count->setMinimum(1);
        count->setKeyboardTracking(false);  // the first digit of a number is no limit for the other field
    }
    connect(SpinEdit4, &QSpinBox::valueChanged, SpinEdit5, &QSpinBox::setMinimum);
    connect(SpinEdit5, &QSpinBox::valueChanged, SpinEdit4, &QSpinBox::setMaximum);
    CheckBox4->setChecked(true);
    form.on(CheckBox4, &QCheckBox::toggled, [this] { CheckBox4Click(); });
}

void LocationPage::layOut() {
    QGroupBox* radii = group("Radii", fields({
                                          {"Search &radius:", number(DoubleEdit2)},
                                          {"Dis&play radius: ", number(DoubleEdit3)},
                                          {"E&xclusion radius:", number(DoubleEdit8)},
                                          unitField(),
                                      }));
    QGroupBox* points = group("Points for each cell", fields({
                                                          {"&Minimum # of points:", number(SpinEdit4)},
                                                          {"M&aximum # of points:", number(SpinEdit5)},
                                                          {row({CheckBox4, Button11, stretch()})},
                                                      }));
    setContent("Sites between the exclusion and the search radius count; cells beyond the display radius stay empty.",
               {gridGroup(), row({grow(radii), grow(points)}), measureRow()}, foot("Button22", "Button16", Button15));
}

void LocationPage::setDefaults() {
    SitePage::setDefaults();
    refuseFrom(DoubleEdit1, data().diagonal() / 2, "Cell Size must be less than ");
    propose(DoubleEdit2, DoubleEdit3->Value() + diagonal());
    propose(DoubleEdit8, 0);
    showEstimate();

    const int count = data().pointCount;
    SpinEdit4->setMaximum(count);
    SpinEdit5->setMaximum(count);
    SpinEdit5->setValue(count);
    CheckBox4->setEnabled(wizard.TabSheet2->hasValueColumn());
    CheckBox4Click();
}

void LocationPage::limitRadii() {
    SitePage::limitRadii();
    refuseFrom(DoubleEdit2, 10 * diagonal(), "Search Radius must be less than ");
    refuseFrom(DoubleEdit8, diagonal(), "Exclusion Radius must be less than ");
}

double LocationPage::reachFor(double displayRadius) const {
    return std::min(displayRadius, DoubleEdit2->Value());
}

void LocationPage::CheckBox4Click() {
    Button11->setEnabled(CheckBox4->isEnabled() && CheckBox4->isChecked());
}

void LocationPage::Button11Click() {
    wizard.TabSheet6->open();
}

void LocationPage::Button15Click() {
    if (DoubleEdit8->Value() >= DoubleEdit2->Value()) {
        return form.refuse("Exclusion Radius must be less than the Search Radius", DoubleEdit8);
    }
    const std::optional<std::string> output = form.outputName(Edit19);
    if (!output) return;
    const auto curve = [this](CurveKind kind) {
        return CheckBox4->isChecked() ? wizard.TabSheet6->chosenCurve(kind) : levelCurve(kind);
    };
    const interp::ProfileCurve decay = curve(CurveKind::Search);
    const interp::ProfileCurve rise = curve(CurveKind::Exclusion);
    for (QSpinBox* count : {SpinEdit4, SpinEdit5}) count->interpretText();

    const RunOutcome outcome = runEngine<decltype(interp::luLocationProfiler)>(
        "luInterp.dll", "luLocationProfiler", "Creating Location Profile Grid", [&](auto* profile) {
            return profile(wizard.points.PointFileName().c_str(), output->c_str(), DoubleEdit1->Value(),
                           forEngine(DoubleEdit2->Value()), forEngine(DoubleEdit3->Value()), SpinEdit4->value(),
                           SpinEdit5->value(), forEngine(DoubleEdit8->Value()), DistanceMode(), decay.position,
                           decay.value, decay.slope, rise.position, rise.value, rise.slope, luUpdateProgress);
        });
    form.finishRun(outcome, *output);
}

}  // namespace gridman
