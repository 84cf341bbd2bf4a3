/*
 * Edits the cell size and edges of a query's result in a copy of the wizard's extent, which goes
 * back to the wizard only on Ok. Each field writes its own member of the copy, and a change renews
 * the limits of the edges and the texts for dimensions and file size. The page has to be shown
 * through openFrom, since Ok and closing both return to the caller stored there.
 */
#include "ui/analysis/query/query_form.h"
#include "ui/frame/forms/field_limits.h"

namespace gridman {
namespace {

constexpr int helpTopic = 2411;
constexpr int bytesPerCell = 2;
constexpr const char* illegalCellSize = "Changing this value results in an illegal cell size";

}  // namespace

QueryExtentsPage::QueryExtentsPage(TGridSelect& wizard)
    : WizardPage(wizard, "ExtentsPage", "Extents"), wizard_(wizard) {
    platform::ui::setHelpTopic(this, helpTopic);
    link(CellSizeEdit, &QueryExtent::cellSize);
    link(XMinEdit, &QueryExtent::xmin);
    link(XMaxEdit, &QueryExtent::xmax);
    link(YMinEdit, &QueryExtent::ymin);
    link(YMaxEdit, &QueryExtent::ymax);
    CellSizeEdit->OnVerifyValue = [this](double, double cellSize) {
        // The new cell size is tried on a copy together with the edges as they stand, so a refused
        // one leaves edited_ alone.
        QueryExtent tried = edited_;
        tried.cellSize = cellSize;
        if (!tried.makesGrid()) notice(illegalCellSize);
        return tried.makesGrid();
    };
    QPushButton* ok = nextButton("OkButton", [this] { OkClick(); }, "Ok");
    setContent(
        "The result covers all grids of the conditions with the finest of their cells, unless you say otherwise.",
        {
            group("Cells", fields({
                               {"&Cell size:", CellSizeEdit},
                               {"Dimensions:", DimensionsLabel},
                               {"Grid file size:", FileSizeLabel},
                           })),
            group("Edges", fields({
                               {"&X-min:", XMinEdit},
                               {"X-m&ax:", XMaxEdit},
                               {"&Y-min:", YMinEdit},
                               {"Y-&max:", YMaxEdit},
                           })),
            TrimCheck,
        },
        buttonRow({ok, cancelButton()}));
}

void QueryExtentsPage::link(TDoubleEdit* edit, double QueryExtent::* member) {
    // Edges may lie below zero; a cell size may not.
    edit->setAllowNegative(edit != CellSizeEdit);
    edit->OnValueChanged = [this, edit, member] {
        edited_.*member = edit->Value();
        showConsequences();
    };
}

void QueryExtentsPage::openFrom(WizardPage* caller) {
    caller_ = caller;
    showQueryExtent();
    open();
}

void QueryExtentsPage::showQueryExtent() {
    edited_ = wizard_.extent;
    propose(CellSizeEdit, edited_.cellSize);
    propose(XMinEdit, edited_.xmin);
    propose(XMaxEdit, edited_.xmax);
    propose(YMinEdit, edited_.ymin);
    propose(YMaxEdit, edited_.ymax);
    TrimCheck->setChecked(wizard_.trimsNulls);
    showConsequences();
}

// Each edge is limited by its opposite: with X from 0 to 100, X-min refuses values from 100 on and
// X-max refuses values up to 0. The limits are plain numbers taken from edited_, so they must be
// set again after each change.
void QueryExtentsPage::showConsequences() {
    refuseFrom(XMinEdit, edited_.xmax, "Value must be less than ");
    refuseUpTo(XMaxEdit, edited_.xmin, "Value must be greater than ");
    refuseFrom(YMinEdit, edited_.ymax, "Value must be less than ");
    refuseUpTo(YMaxEdit, edited_.ymin, "Value must be greater than ");
    DimensionsLabel->setText(edited_.dimensions().text());
    FileSizeLabel->setText(edited_.dimensions().fileSizeText(bytesPerCell));
}

void QueryExtentsPage::OkClick() {
    // The cell size was verified against the edges of that moment. Edges changed since then can
    // leave too few or too many nodes, so the whole extent is tested again.
    if (!edited_.makesGrid()) return form.refuse(illegalCellSize, CellSizeEdit);
    wizard_.extent = edited_;
    wizard_.trimsNulls = TrimCheck->isChecked();
    caller_->open();
}

// Leaving without Ok drops the edits, the trim check included, by loading the page from the wizard
// again.
bool QueryExtentsPage::closeQuery() {
    showQueryExtent();  // or the other pages' buttons would still check what was typed here
    caller_->open();
    return false;
}

}  // namespace gridman
