#pragma once

#include "ui/analysis/statistics/statistics_form.h"

namespace gridman LU_DOOR {

/// "Correlation Matrix": shows how closely each of several grids follows each other one.
class Tcorrelation : public StatisticsForm {
public:
    Tcorrelation();

    void Button1Click() override;  ///< OK

    QLineEdit* Edit18 = control<QLineEdit>("Edit18");  ///< output table
    QPushButton* Button30 = control<QPushButton>("Button30", "Bro&wse...");
};

}  // namespace gridman
