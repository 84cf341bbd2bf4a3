// The lines of a raster table's text, for the code that reads and edits it.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "gridfile/format/raster_table.h"
#include "platform/text.h"

namespace gridfile {

constexpr std::string_view tableLineEnd = "\r\n";
constexpr char endOfTextMark = '\x1A';

/// A line without its end, and where it begins and the next one does.
struct TableLine {
    std::string_view content;
    std::size_t begin;
    std::size_t end;

    /// What follows the line's first word, when that is `word` in any case.
    std::optional<std::string_view> after(std::string_view word) const {
        const std::string_view text = platform::trimmed(content);
        if (!platform::startsWithNoCase(text, word)) return std::nullopt;
        const std::string_view rest = text.substr(word.size());
        if (!rest.empty() && !platform::isSpace(rest.front()) && rest.front() != '"') return std::nullopt;
        return platform::trimmed(rest);
    }
};

std::vector<TableLine> tableLines(std::string_view text);

/// The text with blanks for control characters, none of which may reach a table.
std::string onOneLine(std::string_view text);
/// A text as the table's language takes it: in quotes, its own doubled, and on one line.
std::string quotedText(std::string_view text);

/// What stands between the first two double quotes, pointing into `text`.
std::optional<std::string_view> quotedPart(std::string_view text);

/// The quoted name in the first File line, pointing into `text`.
std::optional<std::string_view> namedFile(std::string_view text);

/// The name in the "!charset" line; empty without one.
std::string_view declaredCharset(std::string_view text);

/// A file's name as a table in that character set holds it: converted, unless the set lacks one of its characters.
std::string fileNameIn(std::string_view charset, std::string_view fileName);

/// The text of a metadata block, from "begin_metadata" to "end_metadata", with line ends.
std::string metadataBlock(const std::vector<MetadataEntry>& entries);

}  // namespace gridfile
