#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/values/table_value.h"

namespace tabrix LU_DOOR {

/// Which tree of the table's index file belongs to a field: the Index clause of its definition.
struct FieldIndexLink {
    int number = 0;  ///< From 1.
    bool unique = false;

    bool operator==(const FieldIndexLink&) const = default;
};

/// One column of a table, and its value in the row being read or written.
struct FieldRecord {
    std::string name{};
    FieldType type = FieldType::Empty;
    int width = 0;
    int decimals = 0;
    bool readOnly = false;
    bool autokey = false;
    /// Whether an update writes this field; the others keep their bytes and their keys.
    bool changed = true;
    /// The value, which has the field's type from the moment the table's data is created or opened.
    TableValue value{};
    std::optional<FieldIndexLink> link{};
};

using FieldList = std::vector<FieldRecord>;

}  // namespace tabrix
