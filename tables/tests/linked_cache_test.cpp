/*
 * Tests a table whose first rows are also held by a linked cache: which of the two answers a read,
 * how updates reach both, and what happens when the cache fails or is closed. Table and cache
 * start with different texts for the same row, so the text that comes back names its source. The
 * list of fields is shared by filling, reading and updating, and each of them overwrites its
 * values.
 */
#include "tables/records/linked_cache.h"

#include "platform/file.h"
#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

/// A table of three rows with a cache of the first two, whose texts tell who answered.
class LinkedTable : public DataFixture {
protected:
    // Closes the previous table first, so a test can link again in a loop. The table gets its rows
    // before the link exists, which keeps them out of the cache.
    void link(TableDataType tableType, TableDataType cacheType) {
        CloseTableData(table);
        fill(table, tableType, "table.DAT", {"table 1", "table 2", "table 3"});
        table.link = std::make_unique<LinkedCache>();
        // The last number is the last cached row counted from 0: 1 covers rows 1 and 2, and 0
        // would cover row 1 alone.
        table.link->extent = {0, 0, 0, 1};
        fill(table.link->data, cacheType, "cache.DAT", {"cache 1", "cache 2"});
    }

    // Reads the row both as a single value and as a whole record and expects the same source for
    // both. The current row has to move even when the cache answers.
    std::string read(std::int32_t row) {
        const DataAccess access(table, AccessMode::Read);
        TableValue single;
        EXPECT_EQ(ReadDataValue(table, fields, row, 0, single), RowRead::Read);
        EXPECT_EQ(ReadDataRecord(table, fields, row), RowRead::Read);
        EXPECT_EQ(table.currentRow, row);
        EXPECT_EQ(single.text, fields[0].value.text);
        return single.text;
    }

    void update(std::int32_t row, const std::string& text) {
        DataAccess access(table, AccessMode::Update);
        setValues(fields, {text});
        UpdateDataRecord(table, fields, row);
        access.end();
    }

    TableData table;
    FieldList fields{{"Name", FieldType::Char, 8}};

private:
    void fill(TableData& data, TableDataType type, std::string_view name, const std::vector<std::string>& rows) {
        data.type = type;
        CreateTableData(data, folder.path(name), fields);
        const DataAccess access(data, AccessMode::Update);
        for (const std::string& row : rows) {
            setValues(fields, {row});
            InsertDataRecord(data, fields);
        }
    }
};

TEST_F(LinkedTable, CacheAnswersWhatItHoldsWhileItIsOn) {
    for (const TableDataType cacheType : {TableDataType::Native, TableDataType::Memory}) {
        link(TableDataType::Native, cacheType);
        EXPECT_TRUE(ReadLinkedRecord(table, 1, fields));
        // The read opened the cache by itself and has to close it again.
        EXPECT_EQ(table.link->data.accessCount, 0);
        EXPECT_EQ(read(2), "cache 2");
        EXPECT_EQ(read(3), "table 3");

        table.link->switchedOff = true;
        EXPECT_EQ(read(2), "table 2");
        table.link->switchedOff = false;
        table.link->extent = {0, 0, 0, 0};
        EXPECT_EQ(read(2), "table 2");
        table.link.reset();
        EXPECT_FALSE(ReadLinkedRecord(table, 1, fields));
    }
}

TEST_F(LinkedTable, UpdatesReachBoth) {
    for (const TableDataType cacheType : {TableDataType::Native, TableDataType::Memory}) {
        link(TableDataType::Native, cacheType);
        update(2, "new 2");
        update(3, "new 3");
        // Row 1 still comes from the cache, which proves that the updates did not switch it off.
        EXPECT_EQ(read(1), "cache 1");
        EXPECT_EQ(read(2), "new 2");
        table.link->switchedOff = true;
        EXPECT_EQ(read(2), "new 2");
        EXPECT_EQ(read(3), "new 3");
    }
}

TEST_F(LinkedTable, CacheThatMissesAnUpdateFallsSilent) {
    link(TableDataType::Memory, TableDataType::Native);
    {
        // The table lives in memory and takes the update, while the cache cannot write its file.
        // It would still hold "cache 2", so it must not answer any more. The limit ends with the
        // block, before the read.
        const harness::FileSizeLimit fullDisk(1);
        update(2, "new 2");
    }
    EXPECT_EQ(read(2), "new 2");
}

TEST_F(LinkedTable, LostCacheFileFailsTheAccessAndLeavesNothingOpen) {
    link(TableDataType::Native, TableDataType::Native);
    platform::removeFile(folder.path("cache.DAT"));
    EXPECT_FALSE(ReadLinkedRecord(table, 1, fields));

    EXPECT_EQ(errorOf([&] { BeginDataAccess(table, AccessMode::Read); }), 370);
    EXPECT_EQ(table.accessCount, 0);
    EXPECT_FALSE(table.file.isOpen());
}

TEST_F(LinkedTable, CloseLetsGoOfTheCache) {
    link(TableDataType::Native, TableDataType::Native);
    BeginDataAccess(table, AccessMode::Read);
    BeginDataAccess(table, AccessMode::Read);
    // The cache is opened once, however many accesses to the table are nested.
    EXPECT_EQ(table.link->data.accessCount, 1);
    CloseTableData(table);
    EXPECT_FALSE(IsFileRegistered(folder.path("cache.DAT")));
}

}  // namespace
}  // namespace tabrix
