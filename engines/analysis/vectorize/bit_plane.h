#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

#include "engines/geometry/bulk_vector.h"

namespace vectorize {

/// A set of a raster's cells, 64 to a word, so that a rule about neighbours is applied to as many at once. It is framed
/// by clear cells: the rows and columns just outside may be read.
class BitPlane {
public:
    using Word = std::uint64_t;

    /// For each cell of a word, whether each of its eight neighbours is set.
    struct Around {
        Word upLeft, up, upRight, left, right, downLeft, down, downRight;
    };

    /// All clear.
    BitPlane(int rows, int columns);
    /// From a raster without padding, the highest bit of a byte first.
    BitPlane(int rows, int columns, const std::uint8_t* raster);

    /// Clears in such a raster the cells that are set here.
    void clearIn(std::uint8_t* raster) const;

    bool has(int row, int column) const { return (words_[indexOf(row, column)] & bitOf(column)) != 0; }
    void set(int row, int column) { words_[indexOf(row, column)] |= bitOf(column); }
    void clear(int row, int column) { words_[indexOf(row, column)] &= ~bitOf(column); }

    BitPlane& operator-=(const BitPlane& other);

    /// The set cells for which `rule(Around)` holds.
    template <class Rule>
    BitPlane where(Rule rule) const {
        BitPlane chosen(rows_, columns_);
        const auto leftOf = [&](std::size_t i) { return words_[i] >> 1 | words_[i - 1] << 63; };
        const auto rightOf = [&](std::size_t i) { return words_[i] << 1 | words_[i + 1] >> 63; };
        for (std::size_t i = indexOf(0, 0), end = indexOf(rows_, -1); i < end; ++i) {
            const std::size_t up = i - stride_, down = i + stride_;
            chosen.words_[i] = words_[i] & rule(Around{leftOf(up), words_[up], rightOf(up), leftOf(i), rightOf(i),
                                                       leftOf(down), words_[down], rightOf(down)});
        }
        return chosen;
    }

    /// Calls `visit(row, column)` for the set cells, in the order of reading.
    template <class Visit>
    void forEach(Visit visit) const {
        for (int row = 0; row < rows_; ++row) {
            for (std::size_t word = 0; word + 1 < stride_; ++word) {
                for (Word rest = words_[indexOf(row, 0) + word]; rest != 0;) {
                    const int bit = std::countl_zero(rest);
                    rest &= ~bitOf(bit);
                    visit(row, int(word * 64) + bit);
                }
            }
        }
    }

private:
    /// A clear word stands before each row, and serves the row before as its end.
    std::size_t indexOf(int row, int column) const { return std::size_t(row + 1) * stride_ + 1 + (column >> 6); }
    static Word bitOf(int column) { return Word(1) << (63 - (column & 63)); }

    int rows_;
    int columns_;
    std::size_t stride_;
    geometry::BulkVector<Word> words_;
};

inline BitPlane operator-(BitPlane cells, const BitPlane& without) {
    cells -= without;
    return cells;
}

}  // namespace vectorize
