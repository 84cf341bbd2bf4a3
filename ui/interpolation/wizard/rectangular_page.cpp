#include "ui/interpolation/wizard/rectangular_page.h"

#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/node_layout.h"
#include "ui/frame/session/engines.h"

namespace gridman {

RectangularPage::RectangularPage(TInterpolateWizard& wizard)
    : GridPage(wizard, "TabSheet4", "Rectangular Interpolation") {
    setContent("A cell gets a value when each of the four quadrants around it has a point within the search radius.",
               {
                   gridGroup("Cell &size:", DoubleEdit1, Edit18, "Button13"),
                   group("Search", fields({{"Search &radius:", distance(DoubleEdit2)}})),
               },
               buttonRow({backToTableButton(), Button11, cancelButton()}, {extentsButton("Button29")}));
}

void RectangularPage::setDefaults() {
    proposeCellSize(data().cellSizeFor(200));
    refuseUpTo(DoubleEdit2, 0, "Search Radius must be greater than 0");
    refuseAbove(DoubleEdit2, 4 * data().diagonal(), "Search Radius must be less than ");
    propose(DoubleEdit2, data().diagonal() / 4);
    Edit18->setText(proposedName(".tab"));
}

GridDimensions RectangularPage::dimensions(double cellSize) const {
    const estimators::NodeLayout nodes = estimators::snappedLayout(data().box, cellSize);
    return GridDimensions::of(nodes.columns, nodes.rows);
}

void RectangularPage::Button11Click() {
    const std::optional<std::string> output = form.outputName(Edit18);
    if (!output) return;
    const RunOutcome outcome = runEngine<decltype(interp::luRectangularInterpolation)>(
        "luInterp.dll", "luRectangularInterpolation", "Creating Rectangular Interpolation", [&](auto* interpolate) {
            return interpolate(wizard.points.PointFileName().c_str(), output->c_str(), DoubleEdit1->Value(),
                               DoubleEdit2->Value(), luUpdateProgress);
        });
    form.finishRun(outcome, *output);
}

}  // namespace gridman
