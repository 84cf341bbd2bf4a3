#pragma once

#include <optional>
#include <string>

#include "platform/door.h"
#include "tables/records/databases/remote/server_entries.h"
#include "tables/text/charset.h"
#include "tables/values/field.h"

// Between the columns of a server and the fields of a table.

namespace tabrix LU_DOOR {

/// A column of a statement's result, as the driver describes it.
struct ServerColumn {
    std::string alias;  ///< What the statement calls it.
    std::string name;   ///< What its table calls it.
    ServerType type = ServerType::Unsupported;
    int width = 0;
    int precision = 0;
    int scale = 0;
};

/// The field that shows a supported column, without its name. Bytes show as hexadecimal text.
FieldRecord fieldForServerColumn(const ServerColumn& column);

/// A value as the server holds it, with a text of its own. Nothing of it is lost, so it can serve as a key.
struct ServerValue {
    ServerType type = ServerType::Unsupported;
    bool isNull = true;
    double number = 0;
    DateTimeParts moment{};
    std::string bytes{};  ///< A text in UTF-8, or bytes.

    static ServerValue fetchedInto(const RemoteColumnBinding& binding);
    /// What a column of that type is to hold for a field's value, whose text is in `charset`. An empty text, date or
    /// time is a null. None for a text that is no hexadecimal bytes.
    static std::optional<ServerValue> of(const TableValue& value, ServerType type, CharsetId charset);

    /// The value as a statement's parameter, which points into this object.
    RemoteColumnBinding asParameter() const;
    /// The value in the kind of `fieldForServerColumn`, or Decimal for a long one; a null is that kind's empty value.
    TableValue asTableValue(CharsetId charset) const;
    /// Stores the value in a field, converted and cut to its width. Fails when it doesn't fit.
    void storeIn(FieldRecord& field, CharsetId charset) const;

    bool operator==(const ServerValue&) const = default;
};

}  // namespace tabrix
