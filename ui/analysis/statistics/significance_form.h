#pragma once

#include "ui/analysis/statistics/statistics_form.h"

namespace gridman LU_DOOR {

/// "Significance Analysis": tells which of several grids weigh heavily in their principal components.
class TSignificance : public StatisticsForm {
public:
    TSignificance();

    void Button1Click() override;  ///< OK

    QLabel* Label10 = control<QLabel>("Label10", "Significance &Weight:");
    TDoubleEdit* DoubleEdit4 = control<TDoubleEdit>("DoubleEdit4");  ///< significance weight
};

}  // namespace gridman
