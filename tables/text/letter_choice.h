#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string_view>
#include <vector>

#include "tables/text/charset.h"

namespace tabrix {

/// A character set for texts in UTF-8, and how many of them it would cost a letter.
struct LetterSet {
    CharsetId charset = CharsetId::WindowsLatin1;
    std::ptrdiff_t missing = 0;
};

/// Chooses the character set in which a foreign file's texts are kept, from all its cells in UTF-8. Signs that are no
/// letters don't count: a table can do without a "½".
class LetterChoice {
public:
    void add(std::string_view utf8Cell);

    /// The preferred set if it has all letters, else the Windows set that loses the fewest cells.
    LetterSet best(CharsetId preferred = CharsetId::WindowsLatin1) const;

private:
    /// Character sets, a bit for each by its number.
    using Sets = std::uint64_t;
    static_assert(charsetCount < 64);

    Sets setsWithout(char16_t letter);

    std::vector<Sets> setsWithout_;         ///< By letter, as far as it was asked for.
    std::map<Sets, std::ptrdiff_t> cells_;  ///< How many lose a letter in just these sets.
};

}  // namespace tabrix
