#pragma once

#include <string>

#include "tables/text/charset.h"

namespace desk {

/// How a text of another program is to be read as a table.
struct TextLayout {
    char delimiter = ',';
    bool hasTitles = false;
    tabrix::CharsetId charset = tabrix::CharsetId::WindowsLatin1;
    /// Some letters of a UTF-8 text have no place in that set.
    bool losesLetters = false;
};

/// Looks at the first lines for the delimiter and at all lines for the character set. Throws HostError for an empty
/// file and for one that is no plain text.
TextLayout guessTextLayout(const std::string& path);

/// Whether another delimiter parts more of the file's first lines than this one, which was right for an older file.
bool isOutdated(char delimiter, const std::string& path);

}  // namespace desk
