#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "tables/syntax/scanner.h"
#include "tables/values/field.h"

/// The types of fields as definitions write them.
namespace tabrix LU_DOOR {

/// The most fields that a definition can have.
inline constexpr int maxDefinedFields = 255;

/// The type of that name, whatever its case.
std::optional<FieldType> fieldTypeNamed(std::string_view name);

/// A field's type as text: "Char (10)", "Decimal (8, 2)", "Float"; nothing for a type that no definition can hold.
std::optional<std::string> FieldTypeText(const FieldRecord& field);

/// Brings the width and decimals of a Char or Decimal field into what its type allows.
void clampFieldSize(FieldRecord& field);

/// Reads a type with its width and decimals into `field`.
void ParseFieldType(Scanner& scanner, FieldRecord& field);

}  // namespace tabrix
