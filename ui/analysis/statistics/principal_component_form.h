#pragma once

#include <QCheckBox>

#include "ui/analysis/statistics/statistics_form.h"

namespace gridman LU_DOOR {

/// "Principal Components": shows which few mixtures of several grids explain most of their variation.
class TPrincipalComponent : public StatisticsForm {
public:
    TPrincipalComponent();

    void Button1Click() override;  ///< OK

    QLabel* Label7 = control<QLabel>("Label7", "&Maximum number:");
    TDoubleEdit* DoubleEdit2 = control<TDoubleEdit>("DoubleEdit2");  ///< most components
    QLabel* Label6 = control<QLabel>("Label6", "&Cumulative variance:");
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< cumulative variance
    QLabel* Label8 = control<QLabel>("Label8", "&Use grids with weights:");
    TDoubleEdit* DoubleEdit3 = control<TDoubleEdit>("DoubleEdit3");  ///< least weight of a grid
    QLabel* Label1 = control<QLabel>("Label1", "or greater");
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "Show c&orrelation matrix");
    QCheckBox* CheckBox2 = control<QCheckBox>("CheckBox2", "Show &eigen vectors");
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");  ///< output table
    QPushButton* Button31 = control<QPushButton>("Button31", "Bro&wse...");
};

}  // namespace gridman
