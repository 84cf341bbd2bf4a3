#include <algorithm>
#include <limits>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/definition/legacy_definition.h"
#include "tables/definition/statements.h"
#include "tables/errors/error_list.h"
#include "tables/syntax/statement_source.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

using platform::startsWithNoCase;

std::string_view argumentOf(std::string_view line) {
    return TrimBlanks(line.substr(std::min(line.find(' '), line.size())));
}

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
    while (text.starts_with('!')) {
        const std::string_view line = takeLine(text);
        if (startsWithNoCase(line, "!readentire_version")) readEntire = versionIn(line);
        if (startsWithNoCase(line, "!edit_version")) edit = versionIn(line);
        if (startsWithNoCase(line, "!Charset ") && !argumentOf(line).empty()) {
            const std::optional<CharsetId> charset = FindCharsetByName(argumentOf(line));
            if (!charset) PushError(error::unknownCharset, argumentOf(line));
            require(charset.has_value(), error::notATable, tabPath);
            definition.charset = *charset;
        }
    }
    definition.versions = {version, readEntire.value_or(version), edit.value_or(readEntire.value_or(version))};
    definition.metadata = MetadataTree(definition.charset);

    if (version > newestVersion) {
        PushError(error::newerVersion, tabPath, FormatVersionText(version));
        throw TableError(error::newerVersion, tabPath);
    }
}

}  // namespace

TableDefinition ReadDefinition(const std::string& tabPath, ViewCollector* view) {
    const std::optional<std::string> contents = readStatementFile(tabPath);
    require(contents.has_value(), error::fileNotOpened, tabPath);

    std::string_view text = *contents;
    TableDefinitionRequest request;
    request.view = view;
    TableDefinition& definition = request.definition;
    ReadTabHeader(text, tabPath, definition);

    bool read = false;
    if (definition.versions.version < statementVersion && !startsWithNoCase(TrimLeadingBlanks(text), "open")) {
        read = ReadLegacyDefinition(text, request);
    } else {
        Scanner scanner(text, tabPath, definition.charset);
        read = InterpretStatements(scanner, &request);
    }
    require(read, error::notATable, tabPath);
    definition.fileLayout = readFileLayout(*contents);

    if (view) {
        require(request.kind != StatementKind::Table, error::plainTable, tabPath);
        require(request.kind == StatementKind::View, error::notATable, tabPath);
    } else {
        require(!definition.fields.empty(), error::noFields, tabPath);
    }
    return std::move(definition);
}

}  // namespace tabrix
