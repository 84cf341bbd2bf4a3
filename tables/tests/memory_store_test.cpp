/*
 * Tests rows kept in memory, first through the store's own functions and then as the data of a
 * table without a file. The caller supplies the row numbers; the holder keeps the rows in order of
 * insertion and tracks the next number. The fixture's field list carries values in both
 * directions, so each read replaces what the last insert left there.
 */
#include "tables/records/memory_store.h"

#include "tables/geo/systems/units.h"
#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

using enum FieldType;
using testing::ElementsAre;
using testing::Field;

class MemoryRows : public DataFixture {
protected:
    MemoryRows() { CreateMemoryStore(holder, store, nullptr); }

    void insert(std::int32_t row, const std::string& name) {
        setValues(fields, {name, std::to_string(row)});
        InsertMemoryRow(*holder, row, fields);
    }

    std::string read(std::int32_t row) {
        if (!ReadMemoryRow(*holder, row, fields)) return "none";
        return fields[0].value.text + " " + ValueToText(fields[1].value);
    }

    std::unique_ptr<RowListHolder> holder;
    geo::ObjectStore store;
    FieldList fields{{"Name", Char, 8}, {"Count", Integer}};
};

TEST_F(MemoryRows, KeepTheirOrderAndTheCallersNumbers) {
    // The next number is one above the larger of the row and the previous next number: after 5 it
    // is 6, and row 2 still raises it to 7. After INT32_MAX it no longer fits 32 bits.
    const std::pair<std::int32_t, std::int64_t> rowsAndNext[] = {
        {5, 6}, {2, 7}, {9, 10}, {2, 11}, {INT32_MAX, 1LL << 31}};
    std::string name;
    for (const auto& [row, next] : rowsAndNext) {
        insert(row, name += "x");
        EXPECT_EQ(holder->nextRow, next);
    }
    const auto numbered = [](std::int32_t row) { return Field(&RowNode::row, row); };
    EXPECT_THAT(holder->nodes, ElementsAre(numbered(5), numbered(2), numbered(9), numbered(2), numbered(INT32_MAX)));
    // Two rows have the number 2, and the search finds the one inserted first.
    EXPECT_EQ(read(2), "xx 2");
    EXPECT_EQ(read(5), "x 5");
    EXPECT_EQ(read(3), "none");
}

TEST_F(MemoryRows, UpdatesConvertAndLoseNoValueWhenTheyFail) {
    insert(4, "old");
    // Fails for a row that does not exist and then for a list with fewer fields than the row.
    EXPECT_FALSE(UpdateMemoryRow(*holder, 3, fields));
    EXPECT_FALSE(UpdateMemoryRow(*holder, 4, {fields[0]}));

    FieldList offered = fields;
    // A field not marked as changed keeps its stored value, whatever is offered. The real 7 is
    // converted to the field's own type.
    offered[0].changed = false;
    offered[0].value = TableValue::ofText("new");
    offered[1].value = TableValue::ofReal(7);
    EXPECT_TRUE(UpdateMemoryRow(*holder, 4, offered));
    EXPECT_EQ(FindRowNode(*holder, 4)->values[1].kind, Integer);
    EXPECT_EQ(read(4), "old 7");

    offered[0].changed = true;
    offered[1].value = TableValue::ofReal(1e20);
    // 1e20 does not fit an Integer, so the update reports failure and the count stays 7. The name
    // is stored all the same: a failed update is not undone.
    EXPECT_FALSE(UpdateMemoryRow(*holder, 4, offered));
    EXPECT_EQ(read(4), "new 7");
}

TEST_F(MemoryRows, CreatingAgainClearsTheStoreAndKeepsTheRows) {
    geo::CoordSysContext metres;
    geo::CoordSysContext feet;
    geo::InitCoordSysProjection(metres, nonEarthProjection, geo::nonEarthParams(geo::unit::metre));
    geo::InitCoordSysProjection(feet, nonEarthProjection, geo::nonEarthParams(geo::unit::foot));
    geo::CreateObjectStore(store, folder.path("t.TAB"), metres);
    insert(5, "kept");

    CreateMemoryStore(holder, store, &feet);
    // The numbering starts over, although the rows stay and can be found by their old numbers.
    EXPECT_EQ(holder->nextRow, 0);
    EXPECT_EQ(read(5), "kept 5");
    EXPECT_EQ(geo::GetRecordKind(store), geo::StoreKind::None);
    EXPECT_TRUE(geo::AreCoordSysIdentical(geo::GetStoreCoordSys(store), feet));

    CreateMemoryStore(holder, store, nullptr);
    // Without a coordinate system to pass on, the store has none, and asking for it throws.
    EXPECT_THROW(geo::GetStoreCoordSys(store), TableError);
}

TEST_F(MemoryRows, ServeAsTheDataOfATableWithoutAFile) {
    TableData data;
    data.type = TableDataType::Memory;
    data.options = NativeOptions{CharsetId::CodePage437};
    CreateTableData(data, folder.path("t.DAT"), fields);
    BeginDataAccess(data, AccessMode::Update);
    for (const char* name : {"one", "two"}) {
        setValues(fields, {name, "1"});
        InsertDataRecord(data, fields);
    }
    setValues(fields, {"caf\xE9", "3"});
    UpdateDataRecord(data, fields, 1);

    ASSERT_EQ(ReadDataRecord(data, fields, 2), RowRead::Read);
    EXPECT_EQ(fields[0].value.text, "two");
    ASSERT_EQ(ReadDataRecord(data, fields, 1), RowRead::Read);
    EXPECT_EQ(fields[0].value.text, "caf\xE9");
    data.textsInOwnCharset = true;
    ASSERT_EQ(ReadDataRecord(data, fields, 1), RowRead::Read);
    // The same row is read with the flag set: the accented letter now stays in the table's code
    // page 437, as 82, instead of being converted to E9.
    EXPECT_EQ(fields[0].value.text, "caf\x82");
    EXPECT_EQ(ReadDataRecord(data, fields, 3), RowRead::Failed);

    CloseTableData(data);
    // The rows lived only in memory, so closing loses them, and the path given at creation never
    // became a file.
    OpenTableData(data, {}, fields);
    EXPECT_EQ(data.rowCount, 0);
    EXPECT_THAT(folder.names(), testing::IsEmpty());
}

}  // namespace
}  // namespace tabrix
