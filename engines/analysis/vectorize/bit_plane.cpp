/*
 * Carries cells between a raster, whose rows may begin within a byte, and the plane, whose rows
 * begin at a word. Both directions go by eight cells at a time and share Octet for the positions.
 */
#include "engines/analysis/vectorize/bit_plane.h"

#include <algorithm>

namespace vectorize {
namespace {

/// Eight cells of a row, or the last few, and where a raster holds them.
struct Octet {
    // For row 1, column 8 of 13 columns: bit 21, so byte 2 and offset 5; five cells are left,
    // which reach into byte 3; the mask is 0xF8 and the place in the word 48. Callers step by 8
    // columns, which keeps that place from going below 0.
    Octet(int row, std::size_t column, std::size_t columns) {
        const std::size_t bit = row * columns + column;
        const int count = int(std::min<std::size_t>(8, columns - column));
        byte = bit / 8;
        offset = int(bit % 8);
        spansTwoBytes = offset + count > 8;
        mask = 0xFF00U >> count & 0xFF;
        placeInWord = int(56 - column % 64);
    }

    std::size_t byte;
    int offset;
    bool spansTwoBytes;
    unsigned mask;
    int placeInWord;
};

}  // namespace

// The word added at the very end is read as the right neighbour of the frame row below the last
// row.
BitPlane::BitPlane(int rows, int columns)
    : rows_(rows),
      columns_(columns),
      stride_((std::size_t(columns) + 63) / 64 + 1),
      words_((std::size_t(rows) + 2) * stride_ + 1, 0) {}

BitPlane::BitPlane(int rows, int columns, const std::uint8_t* raster) : BitPlane(rows, columns) {
    for (int row = 0; row < rows; ++row) {
        for (std::size_t column = 0; column < std::size_t(columns); column += 8) {
            const Octet octet(row, column, columns);
            // The second byte is read only when needed, as it may lie past the raster's end.
            const unsigned both = raster[octet.byte] << 8 | (octet.spansTwoBytes ? raster[octet.byte + 1] : 0);
            // The mask drops cells of the next row, which would otherwise break the clear frame.
            words_[indexOf(row, int(column))] |= Word(both >> (8 - octet.offset) & octet.mask) << octet.placeInWord;
        }
    }
}

void BitPlane::clearIn(std::uint8_t* raster) const {
    for (int row = 0; row < rows_; ++row) {
        for (std::size_t column = 0; column < std::size_t(columns_); column += 8) {
            const Octet octet(row, column, columns_);
            const unsigned cells = words_[indexOf(row, int(column))] >> octet.placeInWord & 0xFF;
            // Cells past the row's end are clear in the plane, so the next row's bits in a shared
            // byte survive.
            raster[octet.byte] &= std::uint8_t(~(cells >> octet.offset));
            if (octet.spansTwoBytes) raster[octet.byte + 1] &= std::uint8_t(~(cells << (8 - octet.offset)));
        }
    }
}

BitPlane& BitPlane::operator-=(const BitPlane& other) {
    // Goes by this plane's size, so both planes must have the same dimensions.
    for (std::size_t i = 0; i < words_.size(); ++i) words_[i] &= ~other.words_[i];
    return *this;
}

}  // namespace vectorize
