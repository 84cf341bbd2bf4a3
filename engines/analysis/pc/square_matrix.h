#pragma once

#include <cstddef>
#include <vector>

namespace pc {

/// As many rows of numbers as columns. It begins as the identity.
class SquareMatrix {
public:
    explicit SquareMatrix(std::size_t size) : size_(size), elements_(size * size) {
        for (std::size_t i = 0; i < size; ++i) at(i, i) = 1;
    }

    std::size_t size() const { return size_; }
    double& at(std::size_t row, std::size_t column) { return elements_[row * size_ + column]; }
    double at(std::size_t row, std::size_t column) const { return elements_[row * size_ + column]; }

    /// Sets an element and its mirror image.
    void setPair(std::size_t first, std::size_t second, double value) { at(first, second) = at(second, first) = value; }

private:
    std::size_t size_;
    std::vector<double> elements_;
};

}  // namespace pc
