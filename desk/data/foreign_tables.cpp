#include "desk/data/foreign_tables.h"

#include <algorithm>
#include <optional>

#include "desk/data/host_error.h"
#include "desk/data/table_failures.h"
#include "desk/data/text_layout.h"
#include "platform/file.h"
#include "platform/file_set.h"
#include "platform/file_stamp.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/Tabrix.h"
#include "tables/definition/statements.h"
#include "tables/errors/error_list.h"
#include "tables/records/databases/access_engine.h"
#include "tables/records/sheets/sheet_table.h"

namespace desk {
namespace {

using tabrix::QuoteText;
using tabrix::TableDataType;

struct Ending {
    const char* extension;
    TableDataType type;
    std::string_view kind;  ///< Those of one kind stand together.
};

constexpr Ending endings[] = {
    {".csv", TableDataType::Ascii, "Delimited text"},     {".txt", TableDataType::Ascii, "Delimited text"},
    {".dbf", TableDataType::Dbf, "dBASE files"},          {".xls", TableDataType::Xls, "Early worksheets"},
    {".wks", TableDataType::Wks, "Early worksheets"},     {".wk1", TableDataType::Wks, "Early worksheets"},
    {".wk3", TableDataType::Wks, "Early worksheets"},     {".mdb", TableDataType::Access, "Access databases"},
    {".accdb", TableDataType::Access, "Access databases"}};

TableDataType typeOfFile(const std::string& path) {
    const auto* found =
        std::ranges::find_if(endings, [&](const Ending& each) { return platform::hasExtension(path, each.extension); });
    return found == std::end(endings) ? TableDataType::None : found->type;
}

std::string textClause(const std::string& path, std::string* notice) {
    const TextLayout layout = guessTextLayout(path);
    if (notice && layout.letters.missing > 0) {
        *notice = inQuotes(platform::fileNameOf(path)) +
                  " has letters that no character set of tables holds together. Some of them read as \"_\".";
    }
    return platform::formatted("\"ASCII\" Delimiter %d%s Charset ", layout.delimiter,
                               layout.hasTitles ? " Titles" : "") +
           QuoteText(tabrix::GetCharsetName(layout.letters.charset));
}

std::string worksheetClause(const std::string& path, TableDataType type) {
    const tabrix::WorksheetOptions options =
        tabrix::SheetTable(type, platform::readWholeFile(path), path, "").guessOptions();
    const std::string name = QuoteText(type == TableDataType::Xls ? "XLS" : "WKS");
    return options.titles ? name + " Titles Range " + QuoteText(options.range) : name;
}

/// A name with letters that the current set lacks stays in UTF-8, under which the library finds it too.
std::string storedName(const std::string& databaseTable) {
    return tabrix::Utf8ToCharsetText(databaseTable, tabrix::CurrentCharset()).value_or(databaseTable);
}

std::string typeClause(const std::string& path, const std::string& databaseTable, std::string* notice) {
    switch (const TableDataType type = typeOfFile(path)) {
        case TableDataType::Ascii: return textClause(path, notice);
        case TableDataType::Dbf: return QuoteText("DBF");
        case TableDataType::Access: return QuoteText("ACCESS") + " Table " + QuoteText(storedName(databaseTable));
        default: return worksheetClause(path, type);
    }
}

bool namesFile(const std::string& tabPath, const std::string& path, const std::string& databaseTable) {
    try {
        const tabrix::TableDefinition definition = tabrix::ReadDefinition(tabPath);
        const auto* database = std::get_if<tabrix::AccessOptions>(&definition.data.options);
        return platform::isSameFile(tabrix::dataPathOf(definition, tabPath), path) &&
               (!database || tabrix::EqualTextNoCase(database->tableName, storedName(databaseTable)));
    } catch (const tabrix::TableError&) {
        tabrix::ClearErrors();  // a raster, a view or something damaged
        return false;
    }
}

void registerTable(const std::string& path, const std::string& databaseTable, const std::string& tabPath,
                   std::string* notice) {
    const std::string statement = "Register Table " + QuoteText(path) + " Type " +
                                  typeClause(path, databaseTable, notice) + " Into " + QuoteText(tabPath);
    tabrix::ClearErrors();
    tabrix::checkResult(tabrix::RunStatementText(statement));
}

/// Has the definition of a text name another character set, and keeps all else that it says.
void changeCharset(tabrix::TableDefinition definition, tabrix::CharsetId charset, const std::string& tabPath) {
    const auto convert = [&](std::string& name) { tabrix::ConvertStringInPlace(name, definition.charset, charset); };
    convert(definition.description);
    for (tabrix::FieldRecord& field : definition.fields) convert(field.name);
    for (tabrix::FileColumn& column : definition.fileLayout.columns) convert(column.name);
    std::get<tabrix::DelimitedOptions>(definition.data.options).charset = definition.charset = charset;
    tabrix::WriteTableDefinition(definition, tabPath);
}

/// Whether a text has lost its titles, so that its first row would be taken for them, or has got some. Titles that were
/// numbers from the start, such as years, have become names like "_2001".
bool hasOtherTitles(const tabrix::TableDefinition& definition, const std::string& path) {
    const auto& text = std::get<tabrix::DelimitedOptions>(definition.data.options);
    const std::vector<tabrix::FileColumn>& columns = definition.fileLayout.columns;
    const auto isWord = [](const tabrix::FileColumn& column) { return !column.name.starts_with('_'); };
    const auto isText = [](const tabrix::FileColumn& column) { return column.type.starts_with("Char"); };
    const std::optional<bool> hasTitles = columns.empty() ? std::nullopt : beginsWithTitles(path, text.delimiter);
    return text.titles ? hasTitles == false && std::ranges::any_of(columns, isWord)
                       : hasTitles == true && std::ranges::none_of(columns, isText);
}

/// Lets the definition follow a text that was written anew with another delimiter, with or without titles, or with
/// letters that its character set lacks.
void followText(const std::string& tabPath, const std::string& path, std::string* notice) {
    try {
        const tabrix::TableDefinition definition = tabrix::ReadDefinition(tabPath);
        const auto* text = std::get_if<tabrix::DelimitedOptions>(&definition.data.options);
        if (!text || platform::isReadOnly(tabPath)) return;
        if (isOutdated(text->delimiter, path) || hasOtherTitles(definition, path))
            return registerTable(path, {}, tabPath, notice);
        const tabrix::CharsetId charset = charsetFor(path, text->charset).charset;
        if (charset != text->charset && definition.metadata.empty()) changeCharset(definition, charset, tabPath);
    } catch (const tabrix::TableError&) {
        tabrix::ClearErrors();  // in a folder that can't be written it stays as it is
    }
}

}  // namespace

std::vector<FileKind> foreignFileKinds() {
    std::vector<FileKind> kinds;
    for (const Ending& each : endings) {
        if (kinds.empty() || kinds.back().name != each.kind) kinds.push_back({std::string(each.kind), {}});
        kinds.back().extensions.emplace_back(each.extension);
    }
    return kinds;
}

bool isForeignTableFile(const std::string& path) {
    return typeOfFile(path) != TableDataType::None;
}

bool isDatabaseFile(const std::string& path) {
    return typeOfFile(path) == TableDataType::Access;
}

std::vector<std::string> tablesInDatabase(const std::string& path) {
    std::vector<std::string> names = tabrix::openAccessEngine(path)->tableNames();
    if (names.empty()) throw refusal(path, "opened", "It has no tables.");
    std::ranges::sort(names, {}, [](const std::string& name) { return platform::lowerAscii(name); });
    return names;
}

std::optional<std::string> findDefinition(const std::string& path, const std::string& databaseTable) {
    const tabrix::LibraryUse library;
    std::vector<std::string> candidates = platform::findFiles(platform::folderOf(path) + "*.tab");
    std::ranges::stable_partition(candidates, [stem = platform::splitPath(path).stem](const std::string& tabPath) {
        return platform::splitPath(tabPath).stem == stem;
    });
    const auto found = std::ranges::find_if(
        candidates, [&](const std::string& tabPath) { return namesFile(tabPath, path, databaseTable); });
    return found == candidates.end() ? std::nullopt : std::optional(*found);
}

std::string definitionOfForeignTable(const std::string& path, const std::string& databaseTable, std::string* notice) {
    const tabrix::LibraryUse library;
    if (const std::optional<std::string> found = findDefinition(path, databaseTable)) {
        followText(*found, path, notice);
        return *found;
    }
    const std::string tabPath = freeTablePathBeside(path, databaseTable);
    registerTable(path, databaseTable, tabPath, notice);
    return platform::resolvePath(tabPath);
}

std::uint64_t bytesReadToOpen(const std::string& path, bool hasDefinition) {
    constexpr int readings = 2;            // the lines are counted first
    constexpr int readingsForLetters = 1;  // which may have changed
    constexpr int readingsToDescribe = 2;
    const auto sizeOf = [](const std::string& file) { return platform::FileStamp::of(file).size; };
    if (typeOfFile(path) == TableDataType::Ascii)
        return (readings + readingsForLetters + (hasDefinition ? 0 : readingsToDescribe)) * sizeOf(path);
    if (!platform::hasExtension(path, ".tab")) return 0;
    try {
        const tabrix::TableDefinition definition = tabrix::ReadDefinition(path);
        if (definition.data.type != TableDataType::Ascii) return 0;
        return readings * sizeOf(tabrix::dataPathOf(definition, path));
    } catch (const tabrix::TableError&) {
        tabrix::ClearErrors();
        return 0;
    }
}

std::string freeTablePathBeside(const std::string& path, const std::string& part) {
    const auto isFree = [](const std::string& stem) {
        platform::settleFiles(stem + ".tab");
        constexpr const char* extensions[] = {".tab", ".dat", ".map", ".id", ".ind", ".aid", ".grd", ".grc"};
        return std::ranges::none_of(
            extensions, [&](const char* each) { return platform::fileExists(platform::resolvePath(stem + each)); });
    };
    const platform::PathParts parts = platform::splitPath(path);
    // The table library drops blanks around a name, and would come to that of another table.
    std::string stem = parts.folder + std::string(tabrix::TrimBlanks(parts.stem));
    if (!part.empty() && !platform::equalsNoCase(part, parts.stem)) {
        stem += '_';
        for (const char c : part) stem += std::isalnum(static_cast<unsigned char>(c)) != 0 || (c & 0x80) != 0 ? c : '_';
    }
    if (isFree(stem)) return stem + ".tab";

    stem += '_' + platform::lowerAscii(parts.extension.substr(1));
    std::string numbered = stem;
    for (int number = 2; !isFree(numbered); ++number) numbered = stem + '_' + std::to_string(number);
    return numbered + ".tab";
}

}  // namespace desk
