#include "ui/interpolation/wizard/inverse_distance_page.h"

#include <algorithm>

#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/node_layout.h"
#include "ui/frame/session/engines.h"

namespace gridman {
namespace {

/// Added to the radius multiplier, it tells the engine to multiply the distance of the furthest point instead.
constexpr double ofFurthestPoint = 100;

}  // namespace

InverseDistancePage::InverseDistancePage(TInterpolateWizard& wizard)
    : GridPage(wizard, "TabSheet5", "Inverse Distance Weighting Interpolation") {
    layOut();
    refuseUpTo(DoubleEdit4, 0, "Search Radius must be greater than 0");
    refuseBelow(DoubleEdit6, 1, "Exponent must be 1 or greater");
    refuseFrom(DoubleEdit6, 10, "Exponent must be less than 10");
    refuseBelow(DoubleEdit7, 0, "Zone Orientation must be 0 or greater");
    refuseFrom(DoubleEdit7, 360, "Zone Orientation must be less than 360");
    refuseBelow(DoubleEdit8, 1, "Radius Multiplier must be 1 or greater");
    refuseAbove(DoubleEdit8, 100, "Radius Multiplier must be 100 or less");
    refuseUpTo(DoubleEdit32, 0);
    DoubleEdit34->setRange(1, 100, {});
    DoubleEdit5->OnVerifyValue = [this](double, double radius) { return DoubleEdit5VerifyValue(radius); };
    DoubleEdit5->OnValueChanged = [this] { showEstimate(); };
    DoubleEdit32->OnValueChanged = [this] { DoubleEdit32ValueChanged(); };
    DoubleEdit33->OnValueChanged = [this] { DoubleEdit33ValueChanged(); };
}

void InverseDistancePage::layOut() {
    QGroupBox* weights = group("Reach and weights", fields({
                                                        {"Search &radius:", distance(DoubleEdit4)},
                                                        {"&Display radius: ", distance(DoubleEdit5)},
                                                        {"Exp&onent: ", number(DoubleEdit6)},
                                                        {"R&adius multiplier:", number(DoubleEdit8)},
                                                        {CheckBox13},
                                                    }));
    QGroupBox* zones = group("Points in each zone", fields({
                                                        {"Number of &zones:", number(DoubleEdit34)},
                                                        {"Zone orien&tation:", number(DoubleEdit7, "°")},
                                                        {"&Minimum # of points:", number(DoubleEdit32)},
                                                        {"Ma&ximum # of points:", number(DoubleEdit33)},
                                                    }));
    setContent("Points within the search radius count; cells without a point in the display radius stay empty.",
               {gridGroup("Cell &size:", DoubleEdit3, Edit19, "Button17"), row({grow(weights), grow(zones)})},
               buttonRow({backToTableButton(), Button15, cancelButton()}, {extentsButton("Button31")}));
}

void InverseDistancePage::setDefaults() {
    const double diagonal = data().diagonal();
    const double searchRadius = 4 * data().spacing();
    refuseFrom(DoubleEdit4, 10 * diagonal, "Search Radius must be less than ");
    propose(DoubleEdit4, searchRadius);
    refuseFrom(DoubleEdit5, diagonal / 2, "Display Radius must be less than ");
    propose(DoubleEdit5, std::min(searchRadius, 0.49 * diagonal));
    proposeCellSize(diagonal / 300);
    propose(DoubleEdit6, 2);
    propose(DoubleEdit7, 0);
    propose(DoubleEdit8, 1);
    propose(DoubleEdit32, 1);
    propose(DoubleEdit33, 25);
    propose(DoubleEdit34, 1);
    DoubleEdit32ValueChanged();
    DoubleEdit33ValueChanged();
    CheckBox13->setChecked(false);
    Edit19->setText(proposedName(".tab"));
}

GridDimensions InverseDistancePage::dimensions(double cellSize) const {
    const estimators::NodeLayout nodes = estimators::paddedLayout(data().box, cellSize, DoubleEdit5->Value());
    return GridDimensions::of(nodes.columns, nodes.rows);
}

bool InverseDistancePage::acceptsCellSize(double cellSize) const {
    const double displayRadius = DoubleEdit5->Value();
    if (longerSide(displayRadius) / cellSize > mostNodesPerSide) {
        tellSmallestCellSize(longerSide(displayRadius));
        return false;
    }
    const double shorterSide = std::min(data().box.width(), data().box.height()) + 2 * displayRadius;
    if (cellSize >= shorterSide) plainNotice(TranslateText("Cell Size must be less than ") + limitText(shorterSide));
    return cellSize < shorterSide;
}

void InverseDistancePage::cellSizeChanged() {
    const double cellSize = DoubleEdit3->Value();
    refuseBelow(DoubleEdit5, cellSize, "Display Radius cannot be smaller than ");
    if (DoubleEdit5->Value() < cellSize) propose(DoubleEdit5, cellSize);
}

bool InverseDistancePage::DoubleEdit5VerifyValue(double displayRadius) const {
    const double largest = (mostNodesPerSide * DoubleEdit3->Value() - data().box.largerSide()) / 2;
    if (displayRadius <= largest) return true;
    plainNotice(TranslateText("With this cell size the Display Radius must be less than ") + limitText(largest));
    return false;
}

void InverseDistancePage::DoubleEdit32ValueChanged() {
    refuseBelow(DoubleEdit33, DoubleEdit32->Value());
}

void InverseDistancePage::DoubleEdit33ValueChanged() {
    refuseAbove(DoubleEdit32, DoubleEdit33->Value());
}

void InverseDistancePage::Button15Click() {
    const std::optional<std::string> output = form.outputName(Edit19);
    if (!output) return;
    const double multiplier = DoubleEdit8->Value() + (CheckBox13->isChecked() ? ofFurthestPoint : 0);
    const RunOutcome outcome = runEngine<decltype(interp::luInvDistWeighting)>(
        "luInterp.dll", "luInvDistWeighting", "Creating IDW Interpolation", [&](auto* interpolate) {
            return interpolate(wizard.points.PointFileName().c_str(), output->c_str(), DoubleEdit3->Value(),
                               DoubleEdit4->Value(), DoubleEdit6->Value(), DoubleEdit5->Value(), DoubleEdit7->Value(),
                               multiplier, DoubleEdit32->IntValue(), DoubleEdit33->IntValue(), DoubleEdit34->IntValue(),
                               luUpdateProgress);
        });
    form.finishRun(outcome, *output);
}

}  // namespace gridman
