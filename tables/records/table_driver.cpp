#include "tables/records/table_driver.h"

#include "tables/records/memory_driver.h"
#include "tables/records/record_driver.h"

namespace tabrix {
namespace {

/// For tables without a data part, whose rows are only counted.
class CountingDriver : public TableDriver {
public:
    using TableDriver::TableDriver;

    bool canCreate(const FieldList&) const override { return true; }
    bool create(FieldList&) override { return true; }
    bool open(FieldList&) override { return true; }
    RowRead read(std::int32_t, FieldList&) override { return RowRead::Failed; }
    bool insert(const FieldList&) override { return true; }
    bool update(std::int32_t, const FieldList&) override { return true; }
};

}  // namespace

RowRead TableDriver::readValue(std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value) {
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
        default: return nullptr;
    }
}

}  // namespace tabrix
