#include "tables/definition/legacy_definition.h"

#include <algorithm>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/definition/field_types.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/identifiers.h"
#include "tables/syntax/statement_source.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

using platform::equalsNoCase;

/// Definitions of that age come from DOS unless they say otherwise.
constexpr CharsetId legacyCharset = CharsetId::CodePage437;

/// The words of a line, one after the other; empty behind the last.
class Words {
public:
    explicit Words(std::string_view line) : rest_(line) {}

    std::string next() { return UnquoteText(take(separators)); }
    /// Only a blank ends this word, and it keeps its quotes.
    std::string_view nextVerbatim() { return take(" "); }
    int nextNumber() { return static_cast<int>(std::clamp<std::int64_t>(platform::leadingInteger(next()), 0, 9999)); }

    bool accept(std::string_view word) {
        Words ahead = *this;
        if (!equalsNoCase(ahead.next(), word)) return false;
        *this = ahead;
        return true;
    }

private:
    static constexpr std::string_view separators = " \t(),'";

    std::string_view take(std::string_view ends) {
        rest_.remove_prefix(std::min(rest_.find_first_not_of(ends), rest_.size()));
        const std::size_t closingQuote = rest_.starts_with('"') ? rest_.find('"', 1) : 0;
        const std::string_view word = rest_.substr(0, rest_.find_first_of(ends, closingQuote));
        rest_.remove_prefix(word.size());
        return word;
    }

    std::string_view rest_;
};

void readCharset(Words& words, CharsetId& charset) {
    if (words.accept("Charset")) charset = requireCharset(words.next());
}

std::optional<char> delimiterOf(std::string_view word) {
    if (const std::optional<std::int64_t> code = platform::parseInteger(word)) return static_cast<char>(*code);
    if (word.size() == 3 && word.front() == word.back()) return word[1];
    return word.size() == 1 ? std::optional(word.front()) : std::nullopt;
}

void readDelimited(Words& words, DelimitedOptions& options) {
    const std::optional<char> delimiter = words.accept("Delimiter") ? delimiterOf(words.nextVerbatim()) : std::nullopt;
    if (!delimiter) return;
    options.delimiter = *delimiter;
    options.titles = words.accept("Titles");
    readCharset(words, options.charset);
}

void readType(Words words, TypeClause& data) {
    const std::string name = words.next();
    if (equalsNoCase(name, "ASCII")) {
        data.type = TableDataType::Ascii;
        readDelimited(words, data.options.emplace<DelimitedOptions>(DelimitedOptions{legacyCharset}));
    } else if (equalsNoCase(name, "DBF")) {
        data.type = TableDataType::Dbf;
        readCharset(words, data.options.emplace<DbfOptions>(DbfOptions{legacyCharset}).charset);
    } else if (equalsNoCase(name, "WKS") || equalsNoCase(name, "XLS")) {
        data.type = equalsNoCase(name, "WKS") ? TableDataType::Wks : TableDataType::Xls;
        data.options = WorksheetOptions{words.accept("Range") ? words.next() : ""};
    }
}

/// Reads a type with its numbers; false for a type that such definitions don't have.
bool readFieldType(Words& words, FieldRecord& field) {
    field.type = fieldTypeNamed(words.next()).value_or(FieldType::Empty);
    switch (field.type) {
        case FieldType::Char: field.width = words.nextNumber(); break;
        case FieldType::Decimal:
            field.width = words.nextNumber();
            field.decimals = words.nextNumber();
            break;
        case FieldType::Float:
            field.width = 8;
            field.decimals = 5;
            break;
        case FieldType::Integer: field.width = 4; break;
        case FieldType::Smallint: field.width = 2; break;
        case FieldType::Memo: field.width = 13; break;
        case FieldType::Logical:
        case FieldType::Date: break;
        default: return false;
    }
    clampFieldSize(field);
    return true;
}

void readFields(int count, std::string_view& text, TableDefinition& definition) {
    definition.fields.clear();
    std::vector<std::string> names;
    for (int number = 0; number < count; ++number) {
        const std::string_view line = TrimBlanks(takeLine(text));
        Words words(line);
        FieldRecord field{.name = MakeUniqueColumnName(words.next(), names, definition.charset)};
        require(number < maxDefinedFields && readFieldType(words, field), error::syntax, line);
        if (words.accept("Index")) field.link = FieldIndexLink{words.nextNumber(), words.accept("UNIQUE")};
        definition.fields.push_back(std::move(field));
    }
}

}  // namespace

void ReadLegacyDefinition(std::string_view text, TableDefinitionRequest& request) {
    TableDefinition& definition = request.definition;
    request.kind = StatementKind::Table;
    while (!text.empty()) {
        const std::string_view line = TrimBlanks(takeLine(text));
        const std::string_view word = line.substr(0, line.find_first_of(": "));
        const std::string_view value = TrimBlanks(line.substr(std::min(word.size() + 1, line.size())));

        if (equalsNoCase(word, "DESCRIPTION")) {
            definition.description = UnquoteText(value);
        } else if (equalsNoCase(word, "FILE")) {
            definition.dataFile = UnquoteText(value);
        } else if (equalsNoCase(word, "FORMAT") || equalsNoCase(word, "TYPE")) {
            readType(Words(value), definition.data);
        } else if (equalsNoCase(word, "FIELDS")) {
            readFields(Words(value).nextNumber(), text, definition);
        } else if (equalsNoCase(word, "READONLY")) {
            definition.readOnly = true;
        } else if (equalsNoCase(word, "begin_metadata")) {
            try {
                return takeMetadata(text, definition);
            } catch (const TableError&) {
                return;  // A block that is cut off is as good as none.
            }
        }
    }
}

}  // namespace tabrix
