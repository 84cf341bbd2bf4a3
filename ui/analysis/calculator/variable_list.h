#pragma once

#include <QTreeWidget>
#include <vector>

#include "platform/door.h"
#include "ui/analysis/calculator/calculator_variable.h"

namespace gridman LU_DOOR {

/// The calculator's variables, one a row. No two have the same alias, whatever its case.
class VariableList : public QTreeWidget {
    Q_OBJECT

public:
    explicit VariableList(QWidget* parent = nullptr);

    const std::vector<CalculatorVariable>& variables() const { return variables_; }
    /// The variable of the selected row; null when there is none.
    const CalculatorVariable* selected() const;

    /// Replaces all rows by the open continuous grids, as Grid1, Grid2 and so on.
    void listOpenGrids();

    /// These two go through the variable editor, and tell the user when they refuse an alias.
    void addNumber();
    void modifySelected();
    void deleteSelected();

    QSize sizeHint() const override { return {300, 150}; }

Q_SIGNALS:
    void variablesChanged();

private:
    int selectedRow() const;
    bool isTaken(const QString& alias, int butForRow = -1) const;
    void showRows(int rowToSelect);

    std::vector<CalculatorVariable> variables_;
};

}  // namespace gridman
