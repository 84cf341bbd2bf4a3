#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "platform/door.h"
#include "tables/records/table_data.h"
#include "tables/table_error.h"

namespace tabrix LU_DOOR {

/// One kind of storage. A driver lives from the creation, opening or description of its `TableData` to the close, and
/// finds its file and options there. It sets `rowCount` when it opens; nesting of accesses, the range of row numbers,
/// `currentRow` and the growth of `rowCount` are the business of table_data.h. Failures throw `TableError`.
///
/// A new kind of storage is a subclass and one line in `MakeTableDriver`. What it can't do it leaves as it is here.
class TableDriver {
public:
    explicit TableDriver(TableData& data) : data_(data) {}
    TableDriver(const TableDriver&) = delete;
    TableDriver& operator=(const TableDriver&) = delete;
    virtual ~TableDriver() = default;

    /// Refuses fields that `create` wouldn't accept. Touches no file.
    virtual void requireCreatable(const FieldList&) const { refuse(error::dataNotCreated); }
    /// Makes the storage without rows, or leaves nothing behind. `open` follows.
    virtual void create(FieldList&) { refuse(error::dataNotCreated); }
    virtual void open(FieldList& fields) = 0;
    virtual void describe(FieldList&) { refuse(error::dataAccessFailed); }
    /// Whether data that was just described would open with these fields.
    virtual bool takesFields(FieldList) { return true; }

    virtual void begin(AccessMode) {}
    virtual void commit() {}
    /// Ends the access even when it fails.
    virtual void end() {}

    /// For storage that learns of its rows bit by bit: raises `rowCount` above `row` if there are that many.
    virtual void countBeyond(std::int32_t) {}
    /// `Failed` only for a row that isn't there.
    virtual RowRead read(std::int32_t row, FieldList& fields) = 0;
    /// Reads the whole row aside and takes one value of it; a driver that can do it faster does.
    virtual RowRead readValue(std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value);
    /// Whether no number stands in the cell of a numeric field (from 0), which then reads as 0.
    virtual bool lacksNumber(std::int32_t /*row*/, const FieldList&, std::size_t /*field*/) { return false; }
    virtual void insert(const FieldList&) { refuse(error::rowNotWritten); }
    virtual void update(std::int32_t, const FieldList&) { refuse(error::rowNotWritten); }

    /// Runs updates that take effect all at once where the storage is shared with other programs.
    virtual void together(const std::function<void()>& changes) { changes(); }

    virtual bool hasMemoFields() const { return false; }

protected:
    TableData& data() const { return data_; }
    /// Throws the general failure, for want of a more precise one.
    [[noreturn]] void refuse(int errorId) const { data_.file.refuse(errorId); }
    /// The set in which the fields' values hold their texts.
    CharsetId valueCharset() const { return data_.textsInOwnCharset ? DataCharset(data_.options) : CurrentCharset(); }

private:
    TableData& data_;
};

/// The driver for `data.type`; null for a type that has none.
std::unique_ptr<TableDriver> MakeTableDriver(TableData& data);

// The drivers of the rooms sheets/ and databases/, which know this room while it doesn't know them.
std::unique_ptr<TableDriver> MakeDelimitedDriver(TableData& data);
std::unique_ptr<TableDriver> MakeWorksheetDriver(TableData& data);
std::unique_ptr<TableDriver> MakeAccessDriver(TableData& data);
std::unique_ptr<TableDriver> MakeRemoteDriver(TableData& data);

}  // namespace tabrix
