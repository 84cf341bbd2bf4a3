#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "platform/door.h"
#include "tables/records/table_data.h"

namespace tabrix LU_DOOR {

/// One kind of storage. A driver lives from the creation, opening or description of its `TableData` to the close, and
/// finds its file and options there. It sets `rowCount` when it opens; nesting of accesses, the range of row numbers,
/// `currentRow`, the growth of `rowCount` and the general messages are the business of table_data.h.
///
/// A new kind of storage is a subclass and one line in `MakeTableDriver`. What it can't do it leaves as it is here.
class TableDriver {
public:
    explicit TableDriver(TableData& data) : data_(data) {}
    TableDriver(const TableDriver&) = delete;
    TableDriver& operator=(const TableDriver&) = delete;
    virtual ~TableDriver() = default;

    /// Whether `create` would accept these fields. Touches no file.
    virtual bool canCreate(const FieldList&) const { return false; }
    /// Makes the storage without rows, or leaves nothing behind. `open` follows.
    virtual bool create(FieldList&) { return false; }
    virtual bool open(FieldList& fields) = 0;
    virtual bool describe(FieldList&) { return false; }
    /// Whether data that was just described would open with these fields.
    virtual bool takesFields(FieldList) { return true; }

    virtual bool begin(AccessMode) { return true; }
    virtual bool commit() { return true; }
    virtual bool end() { return true; }

    /// For storage that learns of its rows bit by bit: raises `rowCount` above `row` if there are that many.
    virtual bool countBeyond(std::int32_t) { return true; }
    virtual RowRead read(std::int32_t row, FieldList& fields) = 0;
    /// Reads the whole row aside and takes one value of it; a driver that can do it faster does.
    virtual RowRead readValue(std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value);
    /// Whether no number stands in the cell of a numeric field (from 0), which then reads as 0.
    virtual bool lacksNumber(std::int32_t /*row*/, const FieldList&, std::size_t /*field*/) { return false; }
    virtual bool insert(const FieldList&) { return false; }
    virtual bool update(std::int32_t, const FieldList&) { return false; }

    /// Runs updates that take effect all at once where the storage is shared with other programs.
    virtual void together(const std::function<void()>& changes) { changes(); }

    virtual bool hasMemoFields() const { return false; }

protected:
    TableData& data() const { return data_; }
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
