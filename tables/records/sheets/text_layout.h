#pragma once

#include <optional>
#include <string>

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
TextLayout guessTextLayout(const std::string& path);

/// Of a text in UTF-8 the preferred set if it has all letters, else the first that has, else the one that lacks fewest.
/// Of any other the preferred one.
LetterSet charsetFor(const std::string& path, CharsetId preferred = CharsetId::WindowsLatin1);

/// Whether another delimiter parts more of the file's first lines than this one, which was right for an older file.
bool isOutdated(char delimiter, const std::string& path);

/// Whether a text's first line holds no numbers, as titles do; nothing when it holds both, as titles and rows may.
std::optional<bool> beginsWithTitles(const std::string& path, char delimiter);

}  // namespace tabrix
