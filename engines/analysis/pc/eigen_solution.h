#pragma once

#include <optional>
#include <vector>

#include "engines/analysis/pc/square_matrix.h"

namespace pc {

struct EigenPair {
    double value;
    /// The eigenvector, of length 1; its sign means nothing.
    std::vector<double> vector;
};

/// The eigenvalues and eigenvectors of a symmetric matrix, the largest value first and equal ones in the order of the
/// diagonal. Nothing for a matrix that is diagonal already.
///
/// It is Jacobi's method with a falling threshold (Pope and Tompkins, "Maximizing functions of rotations", 1957), and
/// ends when what is left beside the diagonal is a millionth of what stood there at first.
std::optional<std::vector<EigenPair>> solveEigenProblem(SquareMatrix matrix);

}  // namespace pc
