/*
 * Supplies the parts of storage drivers that don't depend on a file format. `MakeTableDriver`
 * turns the type of a `TableData` into the driver that serves it, and `readValue` gives drivers a
 * general way to one value by way of their own `read`.
 */
#include "tables/records/table_driver.h"

#include "tables/records/memory_driver.h"
#include "tables/records/record_driver.h"

namespace tabrix {
namespace {

/// For tables without a data part, whose rows are only counted.
class CountingDriver : public TableDriver {
public:
    using TableDriver::TableDriver;

    // Overrides the refusal of the base class, so that any fields will do.
    void requireCreatable(const FieldList&) const override {}
    void create(FieldList&) override {}
    void open(FieldList&) override {}
    RowRead read(std::int32_t, FieldList&) override { return RowRead::Failed; }
    void insert(const FieldList&) override {}
    void update(std::int32_t, const FieldList&) override {}
};

}  // namespace

RowRead TableDriver::readValue(std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value) {
    // `read` writes into the fields it is given, so a copy takes the row and the caller's values
    // stay as they are.
    FieldList aside = fields;
    const RowRead outcome = read(row, aside);
    if (outcome != RowRead::Read) return outcome;
    value = std::move(aside.at(field).value);
    ConvertStringInPlace(value.text, valueCharset(), CurrentCharset());
    return outcome;
}

std::unique_ptr<TableDriver> MakeTableDriver(TableData& data) {
    switch (data.type) {
        case TableDataType::None: return std::make_unique<CountingDriver>(data);
        case TableDataType::Dbf: return MakeDbfDriver(data);
        case TableDataType::Native:
        case TableDataType::Transient: return MakeNativeDriver(data);
        case TableDataType::Memory: return MakeMemoryDriver(data);
        case TableDataType::Ascii:
        case TableDataType::Csv: return MakeDelimitedDriver(data);
        case TableDataType::Wks:
        case TableDataType::Xls: return MakeWorksheetDriver(data);
        case TableDataType::Access: return MakeAccessDriver(data);
        case TableDataType::Odbc: return MakeRemoteDriver(data);
        // `Bil` and `Query` end here, so a caller has to expect null.
        default: return nullptr;
    }
}

}  // namespace tabrix
