#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "tables/records/sheets/sheet_record.h"
#include "tables/text/charset.h"

// The texts of Excel files. All come back in the current character set, cut to what a field can hold.

namespace tabrix {

/// The generations of Excel's file format.
enum class BiffLevel : std::uint8_t { Biff2, Biff3, Biff4, Biff5, Biff8 };

/// How one file stores its texts: up to BIFF5 as bytes of a code page, in BIFF8 as Unicode behind an option byte.
struct BiffTextForm {
    BiffLevel level = BiffLevel::Biff2;
    CharsetId charset = CurrentCharset();

    /// The text of `count` characters that begins at `at`.
    std::string read(const SheetRecord& record, std::size_t at, std::size_t count) const;
    /// The number of bytes that such a text takes.
    std::size_t sizeOf(const SheetRecord& record, std::size_t at, std::size_t count) const;
};

/// The set of a CODEPAGE record; none for a page that has no set.
std::optional<CharsetId> charsetOfBook(int codePage);

/// The strings of an SST record and of the CONTINUE records behind it.
std::vector<std::string> readSharedStrings(const SheetRecord& table);

}  // namespace tabrix
