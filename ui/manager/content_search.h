#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// How a text must stand in a file. A word begins after a blank and ends before a blank, comma or full stop; the ends
/// of the file and zero bytes end words too.
enum TextPlace { sst_Normal, sst_Word, sst_Prefix, sst_Suffix };
/// Whether a file must hold all of the texts, any of them, or none.
enum TextChoice { st_And, st_Or, st_Not };

/// A search for texts in the bytes of a file, which is read block by block.
struct ContentSearch {
    std::vector<std::string> SearchStrings;
    TextPlace SearchStringType = sst_Normal;
    TextChoice SearchType = st_Or;
    bool CaseSense = false;

    /// Both are called for each block and each text that is still looked for.
    std::function<void()> OnBeforeBufferScan;
    std::function<void()> OnAfterBufferScan;

    /// Throws `platform::FileError`.
    bool accepts(const std::string& path) const;
};

}  // namespace gridman
