#include <algorithm>

#include "gridfile/format/raster_table.h"
#include "gridfile/format/status.h"
#include "gridfile/format/table_lines.h"
#include "platform/file.h"
#include "platform/file_set.h"
#include "platform/named_charsets.h"
#include "platform/patience.h"
#include "platform/text.h"

namespace gridfile {
namespace {

constexpr std::string_view beginMetadata = "begin_metadata";
constexpr std::string_view endMetadata = "end_metadata";
constexpr auto npos = std::string_view::npos;

using LineIterator = std::vector<TableLine>::const_iterator;

LineIterator findLine(LineIterator from, LineIterator to, std::string_view start) {
    return std::find_if(from, to, [start](const TableLine& line) { return line.content.starts_with(start); });
}

std::string undoubled(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        result += text[i];
        if (text.substr(i).starts_with("\"\"")) ++i;
    }
    return result;
}

/// Where the text that opens with the quote at `open` closes.
std::size_t closingQuote(std::string_view line, std::size_t open) {
    std::size_t quote = line.find('"', open + 1);
    while (quote != npos && line.substr(quote).starts_with("\"\"")) quote = line.find('"', quote + 2);
    return quote;
}

std::string entryLine(const MetadataEntry& entry) {
    return quotedText(entry.key) + " = " + quotedText(entry.value) + std::string(tableLineEnd);
}

/// `text` with whole lines in place of the stretch from `begin` to `end`.
std::string spliced(std::string_view text, std::size_t begin, std::size_t end, std::string_view lines) {
    std::string result(text.substr(0, begin));
    if (!result.empty() && result.back() != '\n') result += tableLineEnd;
    return result.append(lines).append(text.substr(end));
}

std::size_t endOfLines(const std::vector<TableLine>& lines) {
    return lines.empty() ? 0 : lines.back().end;
}

}  // namespace

std::string onOneLine(std::string_view text) {
    std::string line(text);
    std::ranges::replace_if(line, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    return line;
}

std::string quotedText(std::string_view text) {
    std::string result = "\"";
    for (const char c : onOneLine(text)) result.append(c == '"' ? 2 : 1, c);
    return result + '"';
}

std::vector<TableLine> tableLines(std::string_view text) {
    text = text.substr(0, text.find(endOfTextMark));
    std::vector<TableLine> lines;
    for (std::size_t begin = 0; begin < text.size(); begin = lines.back().end) {
        const std::size_t feed = std::min(text.find('\n', begin), text.size());
        std::string_view content = text.substr(begin, feed - begin);
        if (content.ends_with('\r')) content.remove_suffix(1);
        lines.push_back({content, begin, std::min(feed + 1, text.size())});
    }
    return lines;
}

std::optional<std::string_view> quotedPart(std::string_view text) {
    const std::size_t open = text.find('"');
    const std::size_t close = open == npos ? npos : text.find('"', open + 1);
    if (close == npos) return std::nullopt;
    return text.substr(open + 1, close - open - 1);
}

std::optional<std::string_view> namedFile(std::string_view text) {
    for (const TableLine& line : tableLines(text)) {
        if (const auto rest = line.after("File")) return quotedPart(*rest);
    }
    return std::nullopt;
}

std::string_view declaredCharset(std::string_view text) {
    for (const TableLine& line : tableLines(text)) {
        if (const auto charset = line.after("!charset")) return *charset;
    }
    return {};
}

std::string fileNameIn(std::string_view charset, std::string_view fileName) {
    return platform::exactlyFromUtf8(fileName, platform::codePageNamed(charset)).value_or(std::string(fileName));
}

std::string metadataBlock(const std::vector<MetadataEntry>& entries) {
    std::string block = std::string(beginMetadata).append(tableLineEnd);
    for (const MetadataEntry& entry : entries) block += entryLine(entry);
    return block.append(tableLineEnd).append(endMetadata).append(tableLineEnd);
}

std::string readTableText(const std::string& path) {
    platform::settleFiles(path);
    return withFileStatus([&] { return platform::readWholeFile(path); });
}

void writeTableText(const std::string& path, std::string_view text) {
    withFileStatus([&] { platform::writeWholeFile(path, text); });
}

void editTableText(const std::string& path, const std::function<std::string(const std::string& text)>& edit) {
    withFileStatus([&] {
        // While this file is in the making nobody else can begin one.
        platform::NewFile table = platform::patiently([&] { return platform::NewFile(path); });
        table.write(edit(readTableText(path)));
        table.commit();
    });
}

std::vector<std::string_view> metadataLines(std::string_view text) {
    const std::vector<TableLine> lines = tableLines(text);
    const auto begin = findLine(lines.begin(), lines.end(), beginMetadata);
    std::vector<std::string_view> contents;
    if (begin == lines.end()) return contents;
    const auto end = findLine(begin, lines.end(), endMetadata);
    for (auto line = begin + 1; line != end; ++line) contents.push_back(line->content);
    return contents;
}

std::optional<MetadataEntry> parseMetadataLine(std::string_view line) {
    line = platform::trimmed(line);
    const std::size_t keyEnd = line.starts_with('"') ? closingQuote(line, 0) : npos;
    if (keyEnd == npos) return std::nullopt;
    std::string_view value = platform::trimmed(line.substr(keyEnd + 1));
    if (!value.starts_with('=')) return std::nullopt;
    value = platform::trimmed(value.substr(1));
    // Up to the last quote of the line: older tables hold values whose quotes were not doubled.
    if (value.size() < 2 || !value.starts_with('"') || !value.ends_with('"')) return std::nullopt;
    return MetadataEntry{undoubled(line.substr(1, keyEnd - 1)), undoubled(value.substr(1, value.size() - 2))};
}

std::optional<std::string> withMetadataEntry(std::string_view text, const MetadataEntry& entry) {
    const std::vector<TableLine> lines = tableLines(text);
    const auto end = findLine(lines.begin(), lines.end(), endMetadata);
    if (end == lines.end()) return std::nullopt;
    return spliced(text, end->begin, end->begin, entryLine(entry));
}

std::string withMetadata(std::string_view text, const std::vector<MetadataEntry>& entries) {
    const std::vector<TableLine> lines = tableLines(text);
    const auto begin = findLine(lines.begin(), lines.end(), beginMetadata);
    const auto end = findLine(begin, lines.end(), endMetadata);
    return spliced(text, begin == lines.end() ? endOfLines(lines) : begin->begin,
                   end == lines.end() ? endOfLines(lines) : end->end, metadataBlock(entries));
}

std::string withTransparency(std::string_view text, std::optional<std::int32_t> colour) {
    const std::vector<TableLine> lines = tableLines(text);
    std::string result;
    std::size_t copiedTo = 0;
    for (const TableLine& line : lines) {
        const auto beginsWith = [&line](std::string_view start) {
            return platform::startsWithNoCase(line.content, start);
        };
        if (colour && (beginsWith("ReadO") || beginsWith("begin"))) break;
        if (!beginsWith("RasterStyle 4 1") && !beginsWith("RasterStyle 7")) {
            result += text.substr(line.begin, line.end - line.begin);
        }
        copiedTo = line.end;
    }
    if (colour) {
        const std::string styles = platform::formatted("Rasterstyle 4 1\r\nRasterstyle 7 %d\r\n", *colour);
        result = spliced(result, result.size(), result.size(), styles);
    }
    return result.append(text.substr(copiedTo));
}

std::optional<std::string> withFileName(std::string_view text, std::string_view fileName) {
    const auto name = namedFile(text);
    if (!name) return std::nullopt;
    return std::string(text).replace(name->data() - text.data(), name->size(),
                                     fileNameIn(declaredCharset(text), fileName));
}

}  // namespace gridfile
