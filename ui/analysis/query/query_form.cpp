/*
 * Holds the query wizard together: it starts on the conditions page, judges the logic for the
 * pages, and is shown modally by callQueryGateMode once at least one grid is open.
 */
#include "ui/analysis/query/query_form.h"

#include "ui/frame/session/session.h"

namespace gridman {

TGridSelect::TGridSelect() {
    setWindowTitle("Enter Grid Conditions");
}

void TGridSelect::FormShow() {
    ConditionsPage->open();
}

bool TGridSelect::checkLogic() {
    // An empty query is caught first, because its logic is a bare pair of brackets, in which
    // faultOfLogic finds nothing wrong.
    const char* fault = query.empty() ? "There are no conditions entered" : faultOfLogic(query.logic());
    if (!fault) return true;
    refuse(fault);
    ConditionsPage->open(ConditionsPage->ConditionList);
    return false;
}

}  // namespace gridman

/// The path is not used: the query offers all open grids.
LU_EXPORT void callQueryGateMode(const char* /*path*/) {
    using namespace gridman;
    runEntry({}, [] {
        if (openGrids().count() == 0) return notice("No open grids to query");
        // Built inside runGuarded but needed after it; if construction fails, the optional stays
        // empty and nothing is shown.
        std::optional<TGridSelect> form;
        runGuarded("Error in Query create", [&] { form.emplace(); });
        if (form) form->showModal();
    });
}
