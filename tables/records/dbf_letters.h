#pragma once

#include <optional>
#include <string>

#include "tables/text/charset.h"

namespace tabrix {

/// What is said of the letters in a dBASE file: by the ".cpg" beside it, else by the language byte of its header.
struct DbfLetters {
    /// For UTF-8, which is no set of ours, the one under which such texts are noticed.
    std::optional<CharsetId> charset;
    bool isUtf8 = false;
};

DbfLetters lettersOfDbf(const std::string& path);

}  // namespace tabrix
