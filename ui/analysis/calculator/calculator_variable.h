#pragma once

#include <QString>
#include <string>

namespace gridman {

/// A name that the calculator's expressions can use: an open grid or a number.
struct CalculatorVariable {
    QString alias = {};
    QString caption = {};        ///< the grid's file name, or the number as it is shown
    std::string tablePath = {};  ///< of a grid; empty for a number
    double value = 0;            ///< of a number, with all its digits

    bool isGrid() const { return !tablePath.empty(); }
    QString typeName() const { return isGrid() ? "GRD" : "NUM"; }
};

}  // namespace gridman
