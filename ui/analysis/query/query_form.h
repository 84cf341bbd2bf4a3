#pragma once

#include "platform/door.h"
#include "ui/analysis/query/grid_query.h"
#include "ui/analysis/query/query_pages.h"
#include "ui/frame/forms/wizard_form.h"

namespace gridman LU_DOOR {

/// "Enter Grid Conditions": makes a grid that tells where a combination of conditions on the open grids holds.
class TGridSelect : public WizardForm {
public:
    TGridSelect();

    /// Whether the conditions can be evaluated; if not, the user has been told why.
    bool checkLogic();

    GridQuery query;
    QueryExtent extent;
    bool trimsNulls = true;

    QueryConditionsPage* ConditionsPage = new QueryConditionsPage(*this);
    QueryOutputPage* OutputPage = new QueryOutputPage(*this);
    QueryExtentsPage* ExtentsPage = new QueryExtentsPage(*this);

protected:
    void FormShow() override;
};

}  // namespace gridman
