/*
 * Turns the text of a .TAB file into a `TableDefinition`. The lines with "!" come first, because
 * the version and character set found there decide how the rest is read: by the legacy reader or
 * by the statement interpreter. One request carries the definition and the optional view collector
 * through these steps. What the file turned out to define is checked at the end.
 */
#include <algorithm>
#include <limits>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/definition/legacy_definition.h"
#include "tables/definition/statements.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/statement_source.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

using platform::startsWithNoCase;

// "!version 300" gives "300"; a line without a blank gives an empty text, since the start is held
// at the line's end.
std::string_view argumentOf(std::string_view line) {
    return TrimBlanks(line.substr(std::min(line.find(' '), line.size())));
}

// A negative number becomes 0. One beyond the range of int becomes the largest int instead of
// wrapping, so the test against `newestVersion` still catches it.
int versionIn(std::string_view line) {
    const std::int64_t number = platform::leadingInteger(argumentOf(line));
    return static_cast<int>(std::clamp<std::int64_t>(number, 0, std::numeric_limits<int>::max()));
}

/// Takes the lines that begin with "!" off `text`.
void ReadTabHeader(std::string_view& text, const std::string& tabPath, TableDefinition& definition) {
    const std::string_view first = takeLine(text);
    const std::string_view second = takeLine(text);
    require(startsWithNoCase(first, "!Table") && startsWithNoCase(second, "!Version"), error::badHeader, tabPath);

    const int version = versionIn(second);
    std::optional<int> readEntire;
    std::optional<int> edit;
    // These lines may come in any order. Unknown ones are skipped, and of repeated ones the last
    // counts.
    while (text.starts_with('!')) {
        const std::string_view line = takeLine(text);
        if (startsWithNoCase(line, "!readentire_version")) readEntire = versionIn(line);
        if (startsWithNoCase(line, "!edit_version")) edit = versionIn(line);
        const bool namesCharset = startsWithNoCase(line, "!Charset ") && !argumentOf(line).empty();
        if (namesCharset) definition.charset = requireCharset(argumentOf(line));
    }
    // With version 450 and a readentire version of 300 alone, the edit version is 300 too. The
    // writer leaves out lines by the same rule, so both must change together.
    definition.versions = {version, readEntire.value_or(version), edit.value_or(readEntire.value_or(version))};
    // The tree takes its character set on construction, so it is made anew once the header has
    // been read.
    definition.metadata = MetadataTree(definition.charset);

    if (version > newestVersion) throw TableError(error::newerVersion, tabPath, FormatVersionText(version));
}

void readContents(std::string_view text, const std::string& tabPath, TableDefinitionRequest& request) {
    const TableDefinition& definition = request.definition;
    // A low version isn't enough for the legacy reader: a body that begins with "open" goes to the
    // interpreter whatever its version.
    if (definition.versions.version < statementVersion && !startsWithNoCase(TrimLeadingBlanks(text), "open"))
        return ReadLegacyDefinition(text, request);
    Scanner scanner(text, tabPath, definition.charset);
    InterpretStatements(scanner, &request);
}

}  // namespace

TableDefinition ReadDefinition(const std::string& tabPath, ViewCollector* view) {
    const std::string contents = readStatementFile(tabPath);
    std::string_view text = contents;
    TableDefinitionRequest request;
    request.view = view;
    TableDefinition& definition = request.definition;
    try {
        ReadTabHeader(text, tabPath, definition);
        readContents(text, tabPath, request);
    } catch (const TableError& failure) {
        // What is wrong in a file says little without the file.
        if (failure.subject().size() > 1 && failure.subject().starts_with('/')) throw;
        // The error keeps its id, but the file becomes its subject and the former subject moves
        // behind it.
        throw TableError(failure.id(), tabPath, failure.subject());
    }
    // Gets the whole contents, as `text` has lost its header by now.
    definition.fileLayout = readFileLayout(contents);

    if (view) {
        // A plain table is told apart first, so that it gets an error of its own.
        require(request.kind != StatementKind::Table, error::plainTable, tabPath);
        require(request.kind == StatementKind::View, error::notATable, tabPath);
    } else {
        require(!definition.fields.empty(), error::noFields, tabPath);
    }
    // `definition` is a reference into `request`, so without the move it would be copied.
    return std::move(definition);
}

}  // namespace tabrix
