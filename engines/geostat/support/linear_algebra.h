#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/door.h"

namespace geostat LU_DOOR {

struct vectN : std::vector<double> {
    using std::vector<double>::vector;
};

/// A matrix of Nl rows and Nc columns. As a linear system its columns from Nl on are the right-hand sides.
class matrNl_Nc {
public:
    matrNl_Nc() = default;
    matrNl_Nc(std::size_t rows, std::size_t columns) { reset(rows, columns); }

    /// Makes it a matrix of zeros, in the memory it has if that suffices.
    void reset(std::size_t rows, std::size_t columns) {
        rows_ = rows;
        columns_ = columns;
        elements_.assign(rows * columns, 0);
    }

    std::size_t Nl() const { return rows_; }
    std::size_t Nc() const { return columns_; }
    double& e(std::size_t i, std::size_t j) { return elements_[i * columns_ + j]; }
    double e(std::size_t i, std::size_t j) const { return elements_[i * columns_ + j]; }
    std::span<double> row(std::size_t i) { return std::span(elements_).subspan(i * columns_, columns_); }

private:
    std::size_t rows_ = 0;
    std::size_t columns_ = 0;
    std::vector<double> elements_;
};

/// Element by element; the right operand is at least as large as the left.
vectN& operator+=(vectN& left, const vectN& right);
vectN& operator-=(vectN& left, const vectN& right);
vectN& operator*=(vectN& vector, double factor);
/// The dot product.
double operator*(const vectN& left, const vectN& right);
/// vector := matrix times vector
vectN& operator*=(vectN& vector, const matrNl_Nc& matrix);

enum SolverResult : int {
    Solved = 0,
    NoRightHandSide = 1,
    NoEquation = 2,
    RowOfZeros = 4,
    ColumnOfZeros = 5,
    NoPivot = 6,
};

/// Gauss-Jordan elimination with balanced rows and columns and partial pivoting. The solutions take the place of the
/// right-hand sides; the coefficients are used up.
SolverResult GaussJordan(matrNl_Nc& system);

}  // namespace geostat
