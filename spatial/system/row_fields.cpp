// Single fields of a row's text.
#include <cstring>
#include <vector>

#include "platform/numbers.h"
#include "spatial/operation.h"
#include "tables/Tabrix.h"

namespace spatial {
namespace {

constexpr int putValueDigits = 7;

/// An empty row has one field: that is how a single null number stands there.
std::vector<std::string_view> fieldsOf(std::string_view row) {
    std::vector<std::string_view> fields = tabrix::SplitRow(row);
    if (fields.empty()) fields.emplace_back();
    return fields;
}

std::string fieldText(const char* row, int field) {
    const std::vector<std::string_view> fields = fieldsOf(&given(row));
    require(field >= 1 && field <= std::ssize(fields), status::plainFieldMissing);
    return tabrix::unquoteField(fields[field - 1]);
}

void replaceField(char* row, int field, const std::string& column) {
    std::vector<std::string_view> fields = fieldsOf(&given(row));
    require(field >= 1 && field <= std::ssize(fields), status::plainFieldNotReplaced);
    fields[field - 1] = column;
    const std::string changed = tabrix::JoinRow(fields);
    require(changed.size() < tabrix::rowTextSize - 1, status::plainFieldNotReplaced);
    std::memcpy(row, changed.c_str(), changed.size() + 1);
}

}  // namespace

LuErrorCode luGetFieldFromKvAttrStr(const char* row, std::int32_t field, char* text) {
    return runOperation([&] {
        const std::string found = fieldText(row, field);
        std::memcpy(&given(text), found.c_str(), found.size() + 1);
    });
}

LuErrorCode luGetValueFromKvAttrStr(const char* row, std::int32_t field, double* value) {
    return runOperation([&] { given(value) = platform::leadingReal(fieldText(row, field)); });
}

LuErrorCode luPutdValueToKvAttrStr(char* row, std::int32_t field, double value) {
    return runOperation([&] { replaceField(row, field, platform::formatGeneral(value, putValueDigits)); });
}

LuErrorCode luPutStrValueToKvAttrStr(char* row, std::int32_t field, const char* text) {
    return runOperation([&] { replaceField(row, field, tabrix::QuoteField(textOf(text))); });
}

}  // namespace spatial
