#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

#include "tables/values/table_value.h"

namespace tabrix LU_DOOR {

/// A value on its way into a field: a number, a text or a value read from a table. It is converted to the field's
/// type as the text of a row would be, but numbers keep all their digits. A cell owns nothing; use it within the call.
class Cell {
public:
    using Content = std::variant<std::monostate, double, std::int64_t, std::string_view, const TableValue*>;

    /// The empty value of the field's type.
    Cell() = default;
    Cell(double number) : content_(number) {}
    Cell(std::integral auto number) : content_(static_cast<std::int64_t>(number)) {}
    /// The text itself, not quoted.
    Cell(std::string_view text) : content_(text) {}
    Cell(const char* text) : content_(std::string_view(text)) {}
    Cell(const std::string& text) : content_(std::string_view(text)) {}
    Cell(const TableValue& value) : content_(&value) {}

    const Content& content() const { return content_; }

private:
    Content content_;
};

}  // namespace tabrix
