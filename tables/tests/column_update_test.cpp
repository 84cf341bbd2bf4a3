#include "tables/column_update.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <ctime>
#include <filesystem>

#include "platform/system.h"
#include "tables/records/databases/sqlite_database.h"
#include "tables/tests/foreign_fixture.h"
#include "tables/tests/sample_tables.h"

namespace tabrix {
namespace {

class ColumnUpdates : public ForeignFixture {
protected:
    std::vector<std::string> rows() const {
        std::vector<std::string> texts;
        Table table = Table::open(folder.path("t.TAB"));
        for (int row = 1; row <= table.rowCount(); ++row)
            texts.push_back(table.fetch(row) ? table.rowText() : "deleted");
        return texts;
    }

    ColumnUpdate update() const {
        return {folder.path("t.TAB"), [](const Table& table) { return std::vector{table.findField("Value")}; }};
    }
};

TEST_F(ColumnUpdates, TakeEffectTogetherAtTheirEnd) {
    for (const int kind : {nativeKind, dbaseKind}) {
        writeTable("t.TAB", kind);
        const std::vector<std::string> before = rows();
        {
            ColumnUpdate dropped = update();
            dropped.setValue(1, 7);
        }
        EXPECT_EQ(rows(), before);
        ColumnUpdate finished = update();
        for (const int row : {1, 3}) finished.setValue(row, 7);
        finished.finish();
        EXPECT_THAT(rows(), testing::ElementsAre("\"a\"\t7", "\"b\"\t2", "\"a\"\t7"));
    }
}

TEST_F(ColumnUpdates, TakeRowsInAnyOrder) {
    constexpr int count = 30'000;
    std::vector<samples::PointRow> points(count, {0, 0, -1});
    samples::writePointTable(folder.path("t.TAB"), points);
    std::vector<std::string> expected(count);
    ColumnUpdate changing = update();
    const auto change = [&](int row, int value) {
        changing.setValue(row, value);
        expected[row - 1] = std::to_string(value);
    };
    for (int row = 1; row <= count; ++row) change(row, row);
    std::mt19937 random;
    for (int i = 0; i < 3000; ++i) change(1 + static_cast<int>(random() % count), -i);
    changing.finish();
    EXPECT_EQ(rows(), expected);
}

/// The folder for temporary files is often small, or lies in memory.
TEST_F(ColumnUpdates, KeepTheirCopyBesideTheRowsThroughALinkToo) {
    const harness::ScratchFolder elsewhere;
    const std::string temporary = platform::tempFolder();
    setenv("TMPDIR", folder.path("missing").c_str(), 1);
    writeTable("t.TAB", dbaseKind);
    std::filesystem::rename(folder.path("t.DBF"), elsewhere.path("t.DBF"));
    std::filesystem::create_symlink(elsewhere.path("t.DBF"), folder.path("t.DBF"));
    std::filesystem::permissions(elsewhere.path("t.DBF"), std::filesystem::perms(0640));
    {
        ColumnUpdate changing = update();
        changing.setValue(1, 7);
        changing.finish();
    }
    setenv("TMPDIR", temporary.c_str(), 1);
    EXPECT_EQ(rows().front(), "\"a\"\t7");
    EXPECT_EQ(elsewhere.names(), std::vector<std::string>{"t.DBF"});
    EXPECT_EQ(std::filesystem::status(elsewhere.path("t.DBF")).permissions(), std::filesystem::perms(0640));
    EXPECT_TRUE(std::filesystem::is_symlink(folder.path("t.DBF")));
}

TEST_F(ColumnUpdates, LeaveNothingOnAFullDisk) {
    samples::writePointTable(folder.path("t.TAB"), std::vector<samples::PointRow>(3000, {0, 0, -1}));
    const std::vector<std::string> before = folder.names();
    const harness::FileSizeLimit fullDisk(4000);
    try {
        update();
        ADD_FAILURE();
    } catch (const TableError& failure) {
        ASSERT_TRUE(failure.cause());
        EXPECT_EQ(failure.cause()->failure, platform::FileFailure::DiskFull);
        EXPECT_THAT(failure.subject(), testing::Not(testing::HasSubstr("~MAP")));
    }
    EXPECT_EQ(folder.names(), before);
}

/// A spreadsheet takes no notice of our hold on a file.
TEST_F(ColumnUpdates, LeaveWhatAnotherProgramHasSavedMeanwhile) {
    writeTable("t.TAB", dbaseKind);
    ColumnUpdate late = update();
    late.setValue(1, 7);
    usleep(20'000);  // files that are written within one tick of the system's clock have the same time
    std::string theirs = folder.read("t.DBF");
    theirs.replace(theirs.find("1.5"), 3, "8.5");
    folder.write("t.DBF", theirs);
    EXPECT_EQ(errorOf([&] { late.finish(); }), error::changedMeanwhile);
    EXPECT_EQ(folder.read("t.DBF"), theirs);
    EXPECT_THAT(folder.names(), testing::ElementsAre("t.DBF", "t.ID", "t.MAP", "t.TAB"));
}

/// Many kernels tell a file's time only to the tick of their clock.
TEST_F(ColumnUpdates, KnowOfAChangeInTheTickInWhichTheTableWasMade) {
    writeTable("t.TAB", nativeKind);
    const auto writeInPlace = [rows = platform::resolvePath(folder.path("t.dat"))] {
        timespec tick{};
        clock_gettime(CLOCK_REALTIME_COARSE, &tick);
        const timespec times[] = {tick, tick};
        ASSERT_EQ(utimensat(AT_FDCWD, rows.c_str(), times, 0), 0);
    };
    for (int round = 0; round < 10; ++round) {
        writeInPlace();
        const TableState before = TableState::of(folder.path("t.TAB"));
        writeInPlace();
        EXPECT_FALSE(before.isCurrent());
    }
}

TEST_F(ColumnUpdates, GoIntoADatabaseBesideTheWorkOfOthers) {
    const std::string data = folder.path("data");
    SqliteDatabase database(data, true);
    database.run("CREATE TABLE T (id INTEGER PRIMARY KEY, Name VARCHAR(10), Value DOUBLE)");
    database.run("INSERT INTO T VALUES (1, 'a', 1.5), (2, 'b', 2), (3, 'c', 3)");
    registered("data", R"("ACCESS" Table "T")").close();
    checkResult(TbxlCreateFieldIndex(Table::open(folder.path("t.TAB"), updateMode).handle(), 3));

    ColumnUpdate late = update();
    for (const int row : {1, 2, 3}) late.setValue(row, 10 * row);
    database.run("UPDATE T SET Name = 'theirs' WHERE id = 1");
    database.run("DELETE FROM T WHERE id = 2");
    database.run("INSERT INTO T VALUES (4, 'd', 4)");
    late.finish();
    EXPECT_THAT(rows(), testing::ElementsAre("1\t\"theirs\"\t10", "deleted", "3\t\"c\"\t30", "4\t\"d\"\t4"));
    Table table = Table::open(folder.path("t.TAB"), updateMode);
    EXPECT_EQ(rowsWithKey(table.handle(), 3, "30"), std::vector{3});
    EXPECT_EQ(rowsWithKey(table.handle(), 3, "3"), std::vector<int>());
}

TEST_F(ColumnUpdates, RefuseANumberThatTheColumnWouldCut) {
    Table::create(folder.path("t.TAB"), {{makeFieldInfo("Value", FieldType::Smallint)}}).insertRow({5});
    ColumnUpdate cut = update();
    cut.setValue(1, 32767);
    try {
        cut.setValue(1, 99'010);
        ADD_FAILURE();
    } catch (const TableError& failure) {
        EXPECT_EQ(failure.id(), error::integerOutOfRange);
        EXPECT_EQ(failure.subject(), "Value, row 1: 99010");
    }
}

}  // namespace
}  // namespace tabrix
