/*
 * Translates field types to and from their names in definitions. Reading and writing search the
 * same list, whose names come from the message table, so what one writes the other recognises.
 * Sizes that were read are brought into range before the field is handed back.
 */
#include "tables/definition/field_types.h"

#include <algorithm>
#include <tuple>

#include "platform/text.h"
#include "tables/errors/message_table.h"
#include "tables/syntax/clauses.h"
#include "tables/values/field_limits.h"

namespace tabrix {
namespace {

struct TypeName {
    FieldType type;
    int message;
};

// A type without an entry can be neither read nor written. The message numbers skip 6307, so they
// can't be computed from the position.
constexpr TypeName typeNames[] = {{FieldType::Char, 6301},     {FieldType::Decimal, 6302}, {FieldType::Integer, 6303},
                                  {FieldType::Smallint, 6304}, {FieldType::Date, 6305},    {FieldType::Logical, 6306},
                                  {FieldType::Float, 6308},    {FieldType::Memo, 6309},    {FieldType::Time, 6310},
                                  {FieldType::DateTime, 6311}, {FieldType::LargeInt, 6312}};

}  // namespace

std::optional<FieldType> fieldTypeNamed(std::string_view name) {
    for (const TypeName& each : typeNames) {
        if (platform::equalsNoCase(name, GetMessageText(each.message))) return each.type;
    }
    return std::nullopt;
}

std::optional<std::string> FieldTypeText(const FieldRecord& field) {
    const TypeName* found = std::ranges::find(typeNames, field.type, &TypeName::type);
    if (found == std::end(typeNames)) return std::nullopt;

    const char* name = GetMessageText(found->message);
    if (field.type == FieldType::Char) return platform::formatted("%s (%d)", name, field.width);
    if (field.type == FieldType::Decimal) return platform::formatted("%s (%d, %d)", name, field.width, field.decimals);
    return name;
}

void clampFieldSize(FieldRecord& field) {
    if (field.type == FieldType::Char) {
        field.width = std::clamp(field.width, 1, maxCharWidth);
        field.decimals = 0;
    } else if (field.type == FieldType::Decimal) {
        // The width comes first, as it limits the decimals: (8, 7) becomes (8, 6). For width 1 the
        // inner max keeps the upper bound at 0; at -1 it would lie below the lower one, which
        // `std::clamp` forbids.
        field.width = std::clamp(field.width, 1, maxDecimalWidth);
        field.decimals = std::clamp(field.decimals, 0, std::max(field.width - 2, 0));
    }
}

void ParseFieldType(Scanner& scanner, FieldRecord& field) {
    const auto type = scanner.TokenIs(TokenClass::Name) ? fieldTypeNamed(scanner.token().text) : std::nullopt;
    // `*type` is read below, so this call must not return.
    if (!type) scanner.ReportSyntaxError(TokenClass::Name);
    scanner.NextToken();
    field.type = *type;

    if (field.type == FieldType::Decimal) {
        std::tie(field.width, field.decimals) = ParseIntPair(scanner);
    } else if (field.type == FieldType::Char) {
        scanner.ExpectToken("(");
        field.width = ParseInteger(scanner);
        scanner.ExpectToken(")");
    }
    // A size out of range is adjusted, not refused: a Char width of 0 becomes 1.
    clampFieldSize(field);
}

}  // namespace tabrix
