#pragma once

#include <string>
#include <vector>

#include "tables/text/letter_choice.h"

namespace tabrix {

/// How a text of another program is to be read as a table.
struct TextLayout {
    char delimiter = ',';
    bool hasTitles = false;
    LetterSet letters{};
};

/// Looks at the first lines for the delimiter and at all lines for the character set. Throws `TableError` for an empty
/// file and for one that is no plain text.
///
/// The delimiter is a guess: of tab, ";", "," and "|" the one that cuts most lines into equally many cells, best as
/// many as the first, which may be a heading. A break within quotes ends no line, a sign in one line of many is part of
/// a cell, and so is a comma in a number between other signs, as in "1,5;10,25".
///
/// Blanks stand within cells, too. They are the delimiter if all lines have some, and no other sign cuts the text but
/// commas that may be decimal signs, as in "3500100,5 5400200,25".
TextLayout guessTextLayout(const std::string& path);

/// Whether a text has got another delimiter than this one, which was right before: one that cuts more lines, the first
/// among them, and cuts them more evenly.
bool isOutdated(char delimiter, const std::string& path);

/// The cells in the first line of a text, which may be empty.
std::vector<std::string> firstRowOf(const std::string& path, char delimiter);

/// What a row's cells hold, but for empty ones.
struct CellKinds {
    bool hasNumbers = false;
    bool hasWords = false;
};
CellKinds kindsOf(const std::vector<std::string>& row);

/// The character set in which a text in UTF-8 loses the fewest cells, best the preferred one. That one for any other.
LetterSet charsetFor(const std::string& path, char delimiter, CharsetId preferred = CharsetId::WindowsLatin1);

}  // namespace tabrix
