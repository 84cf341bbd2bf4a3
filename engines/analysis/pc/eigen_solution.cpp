#include "engines/analysis/pc/eigen_solution.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace pc {
namespace {

constexpr double tolerance = 1e-6;

double normBesideDiagonal(const SquareMatrix& matrix) {
    double squares = 0;
    for (std::size_t i = 0; i < matrix.size(); ++i)
        for (std::size_t j = 0; j < i; ++j) squares += matrix.at(i, j) * matrix.at(i, j);
    return std::sqrt(2 * squares);
}

/// Turns the axes m and l so that the element between them vanishes.
void rotate(SquareMatrix& matrix, SquareMatrix& vectors, std::size_t m, std::size_t l) {
    const double u = matrix.at(m, l);
    const double v = matrix.at(m, m);
    const double w = matrix.at(l, l);
    const double sineOfTwice = v == w ? -1 : (w > v ? u : -u) / std::hypot(u, (v - w) / 2);
    const double s = sineOfTwice / std::sqrt(2 * (1 + std::sqrt(1 - sineOfTwice * sineOfTwice)));
    const double c = std::sqrt(1 - s * s);

    for (std::size_t j = 0; j < matrix.size(); ++j) {
        const double alongM = vectors.at(j, m);
        const double alongL = vectors.at(j, l);
        vectors.at(j, l) = c * alongL + s * alongM;
        vectors.at(j, m) = c * alongM - s * alongL;
        if (j == m || j == l) continue;
        const double withM = matrix.at(j, m);
        const double withL = matrix.at(j, l);
        matrix.setPair(j, l, c * withL + s * withM);
        matrix.setPair(j, m, c * withM - s * withL);
    }
    matrix.at(m, m) = s * s * w + c * c * v - 2 * u * c * s;
    matrix.at(l, l) = c * c * w + s * s * v + 2 * u * c * s;
    matrix.setPair(m, l, u * (c * c - s * s) + s * c * (v - w));
}

/// Rotates every pair whose element exceeds the threshold; false when there was none.
bool sweep(SquareMatrix& matrix, SquareMatrix& vectors, double threshold) {
    bool rotated = false;
    for (std::size_t l = 1; l < matrix.size(); ++l) {
        for (std::size_t m = 0; m < l; ++m) {
            if (std::abs(matrix.at(m, l)) <= threshold) continue;
            rotate(matrix, vectors, m, l);
            rotated = true;
        }
    }
    return rotated;
}

}  // namespace

std::optional<std::vector<EigenPair>> solveEigenProblem(SquareMatrix matrix) {
    const double norm = normBesideDiagonal(matrix);
    if (norm == 0) return std::nullopt;

    const auto size = double(matrix.size());
    SquareMatrix vectors(matrix.size());
    for (double threshold = norm; threshold >= tolerance * norm / size;) {
        threshold /= size;
        while (sweep(matrix, vectors, threshold)) {
        }
    }

    std::vector<EigenPair> pairs(matrix.size());
    for (std::size_t j = 0; j < matrix.size(); ++j) {
        pairs[j].value = matrix.at(j, j);
        for (std::size_t i = 0; i < matrix.size(); ++i) pairs[j].vector.push_back(vectors.at(i, j));
    }
    std::ranges::stable_sort(pairs, std::greater(), &EigenPair::value);
    return pairs;
}

}  // namespace pc
