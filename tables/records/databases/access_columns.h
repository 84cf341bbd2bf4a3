#pragma once

#include "tables/records/databases/access_engine.h"
#include "tables/text/charset.h"
#include "tables/values/field.h"

// Between the columns of an Access database and the fields of a table.

namespace tabrix {

/// The column that holds a new table's field, without its name; of the type Unsupported when none can.
AccessColumn columnForField(const FieldRecord& field);
/// The field that shows a supported column, without its name.
FieldRecord fieldForColumn(const AccessColumn& column);
/// Whether a definition's field may stand for that column.
bool fieldFitsColumn(const FieldRecord& field, const AccessColumn& column);

/// What the engine is to store for the field's value, whose text is in `charset`.
TableValue valueForColumn(const FieldRecord& field, const AccessColumn& column, CharsetId charset);
/// Gives the field a value that the engine has read; a null leaves it empty. False for a number that is too large for
/// it, and for a text in which no number stands.
bool takeColumnValue(FieldRecord& field, const TableValue& stored, CharsetId charset);

}  // namespace tabrix
