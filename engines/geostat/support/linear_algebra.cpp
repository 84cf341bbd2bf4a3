/*
 * Solves linear systems in place and supplies the vector arithmetic around them. GaussJordan
 * scales the rows, then the columns, eliminates one column after another, and finally takes the
 * column scaling back out of the solutions. Each step that finds too small a number returns false,
 * which becomes a status; the matrix is then left partly changed.
 */
#include "engines/geostat/support/linear_algebra.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace geostat {
namespace {

constexpr double leastPivot = 1e-40;
constexpr double leastColumn = 1e-12;

void divide(std::span<double> elements, double divisor) {
    for (double& element : elements) element /= divisor;
}

// Only the coefficients are summed, but the right-hand sides are divided too, so the solution
// stays the same: 2 2 | 8 becomes 0.5 0.5 | 2.
bool balanceRows(matrNl_Nc& system) {
    for (std::size_t i = 0; i < system.Nl(); ++i) {
        double size = 0;
        for (const double element : system.row(i).first(system.Nl())) size += std::abs(element);
        // The negated comparison also refuses NaN.
        if (!(size >= leastPivot)) return false;
        divide(system.row(i), size);
    }
    return true;
}

// Adds to `sizes`, which must therefore come in as zeros, one for each equation. The caller keeps
// them to undo the scaling.
bool balanceColumns(matrNl_Nc& system, std::span<double> sizes) {
    for (std::size_t i = 0; i < system.Nl(); ++i) {
        for (std::size_t j = 0; j < sizes.size(); ++j) sizes[j] += std::abs(system.e(i, j));
    }
    if (!std::all_of(sizes.begin(), sizes.end(), [](double size) { return size >= leastColumn; })) return false;
    for (std::size_t i = 0; i < system.Nl(); ++i) {
        for (std::size_t j = 0; j < sizes.size(); ++j) system.e(i, j) /= sizes[j];
    }
    return true;
}

bool eliminate(matrNl_Nc& system, std::size_t column) {
    std::size_t best = column;
    for (std::size_t i = column + 1; i < system.Nl(); ++i) {
        if (std::abs(system.e(i, column)) > std::abs(system.e(best, column))) best = i;
    }
    if (!(std::abs(system.e(best, column)) >= leastPivot)) return false;

    // The columns before this one hold nothing but zeros in both rows.
    const std::span<double> pivotRow = system.row(column).subspan(column);
    if (best != column) std::swap_ranges(pivotRow.begin(), pivotRow.end(), &system.e(best, column));
    // The divisor is passed by value, so it survives the front element becoming 1.
    divide(pivotRow, pivotRow.front());
    // Rows above the pivot are cleared as well, which makes back substitution unnecessary.
    for (std::size_t i = 0; i < system.Nl(); ++i) {
        if (i == column) continue;
        const std::span<double> row = system.row(i).subspan(column);
        // Copied, because the first step of the loop below overwrites the front element.
        const double factor = row.front();
        for (std::size_t j = 0; j < row.size(); ++j) row[j] -= factor * pivotRow[j];
    }
    return true;
}

}  // namespace

vectN& operator+=(vectN& left, const vectN& right) {
    for (std::size_t i = 0; i < left.size(); ++i) left[i] += right[i];
    return left;
}

vectN& operator-=(vectN& left, const vectN& right) {
    for (std::size_t i = 0; i < left.size(); ++i) left[i] -= right[i];
    return left;
}

vectN& operator*=(vectN& vector, double factor) {
    for (double& element : vector) element *= factor;
    return vector;
}

double operator*(const vectN& left, const vectN& right) {
    return std::inner_product(left.begin(), left.end(), right.begin(), 0.0);
}

vectN& operator*=(vectN& vector, const matrNl_Nc& matrix) {
    // The old elements are needed until the last row is done, so the product grows in a vector of
    // its own.
    vectN product(vector.size());
    for (std::size_t i = 0; i < vector.size(); ++i) {
        for (std::size_t j = 0; j < vector.size(); ++j) product[i] += matrix.e(i, j) * vector[j];
    }
    vector.swap(product);
    return vector;
}

SolverResult GaussJordan(matrNl_Nc& system) {
    const std::size_t equations = system.Nl();
    // Tested first, so a matrix without rows or columns reports NoRightHandSide, while 0 rows by 3
    // columns reports NoEquation.
    if (equations >= system.Nc()) return NoRightHandSide;
    if (equations == 0) return NoEquation;
    if (!balanceRows(system)) return RowOfZeros;
    std::vector<double> columnSizes(equations);
    if (!balanceColumns(system, columnSizes)) return ColumnOfZeros;
    for (std::size_t column = 0; column < equations; ++column) {
        if (!eliminate(system, column)) return NoPivot;
    }
    // Dividing column i by its size made unknown i that many times larger; row i now holds that
    // unknown, and dividing again restores it.
    for (std::size_t i = 0; i < equations; ++i) divide(system.row(i).subspan(equations), columnSizes[i]);
    return Solved;
}

}  // namespace geostat
