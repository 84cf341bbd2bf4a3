#include "ui/interpolation/wizard/natural_advanced_pages.h"

#include <utility>

namespace gridman {

using natneigh::BoundaryMode;
using natneigh::SolutionMethod;

NaturalAggregationPage::NaturalAggregationPage(TInterpolateWizard& wizard)
    : MethodPage(wizard, "TabSheet9", "Natural Neighbour: Point Aggregation") {
    setContent("Points that lie close together are merged first. Choose how they are grouped and which value they get.",
               {
                   row({RadioGroup5, grow(RadioGroup1)}),
                   group("Close points", fields({
                                             {"Aggregation &distance:", distance(DoubleEdit15)},
                                             {hint("Aggregation distance is based on radius not diameter.")},
                                         })),
               },
               buttonRow({backToTableButton(), Button35, cancelButton()}, {extentsButton("Button55")}));
    RadioGroup1->setItemIndex(natneigh::Statistic::Average);
}

void NaturalAggregationPage::setDefaults() {
    propose(DoubleEdit15, 0.1 * data().spacing());
    wizard.TabSheet10->Edit10->setText(proposedName(".tab"));
}

void NaturalAggregationPage::Button35Click() {
    const AggregationResult result = aggregate(wizard.points, {.technique = RadioGroup5->ItemIndex(),
                                                               .densityExponent = 1.5,
                                                               .distance = DoubleEdit15->Value(),
                                                               .statistic = RadioGroup1->ItemIndex()});
    if (!result.points) return;
    if (!result.points->makesATriangle()) return form.refuse("More than 2 points required", DoubleEdit15);
    wizard.TabSheet10->takePoints(result.points);
    wizard.TabSheet11->open();
}

NaturalSolutionPage::NaturalSolutionPage(TInterpolateWizard& wizard)
    : MethodPage(wizard, "TabSheet11", "Natural Neighbour: Solution Method") {
    QGroupBox* weights = group("Weights", fields({{"S&kewness factor:", number(DoubleEdit20)}, {CheckBox6}}));
    QGroupBox* slopes =
        group("Slopes",
              fields({{"&Weight factor:", number(DoubleEdit22)}, {"&Exponent:", number(DoubleEdit23)}, {CheckBox10}}));
    setContent(
        "Constant takes the nearest point's value, Linear blends the neighbours, Slope also follows their slopes.",
        {RadioGroup3, row({grow(weights), grow(slopes)})}, buttonRow({Button45, Button39, cancelButton()}));
    refuseBelow(DoubleEdit20, 0.001, "Skewness value must be greater than 0.001");
    refuseFrom(DoubleEdit20, 1000, "Skewness value must be less than 1000");
    refuseUpTo(DoubleEdit22, 0, "Weighting factor must be greater than 0");
    refuseFrom(DoubleEdit22, 10, "Weighting factor must be less than 10");
    refuseUpTo(DoubleEdit23, 0, "Exponent must be greater than 0");
    refuseFrom(DoubleEdit23, 10, "Exponent must be less than 10");
    RadioGroup3->setItemIndex(SolutionMethod::Slope);
    form.on(RadioGroup3->buttons(), &QButtonGroup::idToggled, [this] { RadioGroup3Click(); });
}

natneigh::NatNeighParams NaturalSolutionPage::settings() const {
    return {
        .solutionMethod = static_cast<std::int16_t>(RadioGroup3->ItemIndex()),
        .skewness = DoubleEdit20->Value(),
        .hermitianSmoothing = CheckBox6->isChecked(),
        .slopeWeight = DoubleEdit22->Value(),
        .slopeExponent = DoubleEdit23->Value(),
        .restrictOvershoot = !CheckBox10->isChecked(),
    };
}

void NaturalSolutionPage::RadioGroup3Click() {
    const int method = RadioGroup3->ItemIndex();
    for (QWidget* ofWeights : QWidgetList{DoubleEdit20, CheckBox6}) {
        enableField(ofWeights, method != SolutionMethod::Constant);
    }
    for (QWidget* ofSlopes : QWidgetList{DoubleEdit22, DoubleEdit23, CheckBox10}) {
        enableField(ofSlopes, method == SolutionMethod::Slope);
    }
}

void NaturalSolutionPage::Button45Click() {
    wizard.TabSheet9->open();
}

void NaturalSolutionPage::Button39Click() {
    wizard.TabSheet10->open();
}

NaturalGridPage::NaturalGridPage(TInterpolateWizard& wizard)
    : GridPage(wizard, "TabSheet10", "Natural Neighbour: Interpolation") {
    setContent("Choose how far the grid reaches, and how fine it is.",
               {
                   RadioGroup8,
                   group("Hull", fields({
                                     {"&Triangle size limit:", distance(DoubleEdit16)},
                                     {"H&ull boundary width:", distance(DoubleEdit17)},
                                     {"Corner &increment:", number(DoubleEdit18, "°")},
                                 })),
                   gridGroup("Cell &size:", DoubleEdit19, Edit10, "Button47"),
               },
               buttonRow({Button40, Button44, cancelButton()}, {extentsButton("Button54")}));
    refuseUpTo(DoubleEdit16, 0, "Triangle size limit must be greater than 0");
    refuseUpTo(DoubleEdit17, 0, "Hull boundary width must be greater than 0");
    refuseBelow(DoubleEdit18, 1, "Corner increment cannot be less than 1 degree");
    refuseAbove(DoubleEdit18, 30, "Corner increment cannot be greater than 30 degrees");
    DoubleEdit16->OnValueChanged = [this] { DoubleEdit16ValueChanged(); };
    DoubleEdit17->OnValueChanged = DoubleEdit18->OnValueChanged = [this] { showEstimate(); };
    form.on(RadioGroup8->buttons(), &QButtonGroup::idToggled, [this] { RadioGroup8Click(); });
}

void NaturalGridPage::takePoints(std::shared_ptr<const AggregatedPoints> points) {
    points_ = std::move(points);
    const int revision = wizard.points.valuesRevision();
    if (std::exchange(preparedFor_, revision) != revision) setData(points_->AggExtent);
}

void NaturalGridPage::setDefaults() {
    const double diagonal = data().diagonal();
    refuseAbove(DoubleEdit16, diagonal);
    propose(DoubleEdit16, diagonal);
    propose(DoubleEdit17, 0.05 * diagonal);
    propose(DoubleEdit18, 15);
    proposeCellSize(naturalCellSize(data()));
    DoubleEdit16ValueChanged();
}

GridDimensions NaturalGridPage::dimensions(double cellSize) const {
    return naturalDimensions(data(), settings(cellSize));
}

natneigh::NatNeighParams NaturalGridPage::settings(double cellSize) const {
    natneigh::NatNeighParams all = wizard.TabSheet11->settings();
    all.boundaryMode = static_cast<std::int16_t>(RadioGroup8->ItemIndex());
    all.maxTriangleSide = DoubleEdit16->Value();
    all.hullMargin = DoubleEdit17->Value();
    all.cornerIncrement = DoubleEdit18->Value();
    all.cellSize = cellSize;
    return all;
}

void NaturalGridPage::RadioGroup8Click() {
    const bool followsHull = RadioGroup8->ItemIndex() == BoundaryMode::Hull;
    enableField(DoubleEdit17, followsHull);
    enableField(DoubleEdit18, followsHull);
}

void NaturalGridPage::DoubleEdit16ValueChanged() {
    const double widest = DoubleEdit16->Value() / 2;
    refuseAbove(DoubleEdit17, widest);
    if (DoubleEdit17->Value() > widest) propose(DoubleEdit17, widest);
    showEstimate();
}

void NaturalGridPage::Button40Click() {
    wizard.TabSheet11->open();
}

void NaturalGridPage::Button44Click() {
    const std::optional<std::string> output = form.outputName(Edit10);
    if (output) finishNaturalGrid(form, {points_, *output, settings(DoubleEdit19->Value())});
}

}  // namespace gridman
