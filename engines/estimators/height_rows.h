#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <vector>

#include "platform/door.h"

namespace estimators LU_DOOR {

/// The cells of a net, row after row in one array: `rows[row][column]`.
template <class Height>
class HeightRows {
public:
    HeightRows() = default;
    HeightRows(int rows, int columns, Height height)
        : columns_(std::max(columns, 0)), cells_(columns_ * std::max(rows, 0), height) {}

    bool empty() const { return cells_.empty(); }

    std::span<Height> operator[](int row) { return cells().subspan(row * columns_, columns_); }
    std::span<const Height> operator[](int row) const { return cells().subspan(row * columns_, columns_); }

    std::span<Height> cells() { return cells_; }
    std::span<const Height> cells() const { return cells_; }

    /// A pointer to each row and a null one, as a `TNet` wants them; valid until the rows are assigned or freed.
    Height** table() {
        table_.clear();
        for (std::size_t first = 0; first < cells_.size(); first += columns_) table_.push_back(&cells_[first]);
        table_.push_back(nullptr);
        return table_.data();
    }

private:
    std::size_t columns_ = 0;
    std::vector<Height> cells_;
    std::vector<Height*> table_;
};

}  // namespace estimators
