#include "tables/definition/file_layout.h"

#include <algorithm>

#include "tables/definition/field_types.h"
#include "tables/text/text_routines.h"

namespace tabrix {
namespace {

constexpr std::string_view columnMark = "' Column of the file: ";
constexpr std::string_view rangeMark = "' Range of the file: ";
constexpr std::string_view chosenFileMark = "' The file has a name of its own";

/// The rests of all lines that begin with the mark.
std::vector<std::string_view> linesMarked(std::string_view text, std::string_view mark) {
    std::vector<std::string_view> lines;
    for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark, at)) {
        const bool beginsLine = at > 0 && (text[at - 1] == '\n' || text[at - 1] == '\r');
        at += mark.size();
        if (beginsLine) lines.push_back(TrimBlanks(text.substr(at, text.find_first_of("\r\n", at) - at)));
    }
    return lines;
}

}  // namespace

FileColumn columnOf(const FieldRecord& field) {
    return {field.name, FieldTypeText(field).value_or("")};
}

std::vector<FileColumn> columnsOf(const FieldList& fields) {
    std::vector<FileColumn> columns;
    for (const FieldRecord& field : fields) columns.push_back(columnOf(field));
    return columns;
}

FileLayout readFileLayout(std::string_view definition) {
    FileLayout layout;
    for (const std::string_view line : linesMarked(definition, columnMark)) {
        const std::size_t nameEnd = std::min(line.find(' '), line.size());
        layout.columns.push_back({std::string(line.substr(0, nameEnd)), std::string(TrimBlanks(line.substr(nameEnd)))});
    }
    if (std::ssize(layout.columns) > maxDefinedFields) return {};
    for (const std::string_view line : linesMarked(definition, rangeMark)) layout.wholeRange = line;
    layout.hasChosenFile = !linesMarked(definition, chosenFileMark).empty();
    const auto hasMark = [&](std::string_view mark) { return !linesMarked(definition, mark).empty(); };
    layout.reading = std::ranges::find_if_not(readingMarks, hasMark) - readingMarks.begin();
    return layout;
}

std::string fileLayoutText(const FileLayout& layout) {
    std::string text;
    for (const auto& [name, type] : layout.columns) {
        text.append(columnMark).append(name).append(type.empty() ? "" : " ").append(type) += '\n';
    }
    if (!layout.wholeRange.empty()) text.append(rangeMark).append(layout.wholeRange) += '\n';
    if (layout.hasChosenFile) text.append(chosenFileMark) += '\n';
    for (std::size_t step = 0; step < layout.reading; ++step) text.append(readingMarks[step]) += '\n';
    return text;
}

}  // namespace tabrix
