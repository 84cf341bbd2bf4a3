#pragma once

#include <QCheckBox>

#include "ui/analysis/statistics/statistics_form.h"

namespace gridman LU_DOOR {

/// "Group Analysis": sorts grids into groups that correlate strongly within themselves.
class Tgrouper : public StatisticsForm {
public:
    Tgrouper();

    void Button1Click() override;  ///< OK

    QLabel* Label10 = control<QLabel>("Label10", "&Group similarity:");
    TDoubleEdit* DoubleEdit4 = control<TDoubleEdit>("DoubleEdit4");  ///< group similarity
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Create correlation matrix");
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< output table
    QPushButton* Button25 = control<QPushButton>("Button25", "Bro&wse...");
};

}  // namespace gridman
