// Writers that are killed or run out of disk.
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "harness/scratch_in_memory.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

/// Runs `work` in a process of its own and kills that a while after it has begun.
void killWhile(const std::function<void()>& work, int microseconds) {
    int begun[2];
    ASSERT_EQ(pipe(begun), 0);
    const pid_t child = fork();
    ASSERT_GE(child, 0);
    close(begun[1]);
    if (child == 0) _exit(errorOf(work) == 0 ? 0 : 1);
    char none = 0;
    ASSERT_EQ(read(begun[0], &none, 1), 0);
    close(begun[0]);
    usleep(microseconds);
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "the writer failed by itself";
}

/// Its name makes it run first, while the process is small and cheap to fork.
class MishapsDeathTest : harness::ScratchInMemory, public TableFixture, public testing::WithParamInterface<int> {
protected:
    ~MishapsDeathTest() override { munmap(closedRows, sizeof *closedRows); }

    static std::string keyOf(int row) { return "k" + std::to_string(row % 50); }

    void create() {
        const Table table = Table::create(path, {nameAndValue(), samples::coordSysOf(), GetParam()});
        checkResult(TbxlCreateFieldIndex(table.handle(), 1));
    }

    static void append(Table& table) {
        const int row = table.rowCount() + 1;
        const TbxlObject point = samples::pointAt(row, 0);
        table.insertRow({keyOf(row), row}, &point);
    }

    /// Every row is whole and has its object, and the index finds exactly the rows that have a key.
    static void expectSound(const std::string& tabPath, int leastRows) {
        Table::open(tabPath).close();
        Table table = Table::open(tabPath, updateMode);
        ASSERT_GE(table.rowCount(), leastRows);
        std::map<std::string, std::vector<int>> rowsByKey;
        for (int row = 1; row <= table.rowCount(); ++row) {
            ASSERT_TRUE(table.fetch(row));
            ASSERT_EQ(table.number(2), row);
            ASSERT_TRUE(row > leastRows || table.object().point.position.x == row) << "row " << row;
            rowsByKey[table.text(1)].push_back(row);
        }
        if (TbxlGetFieldIndexId(table.handle(), 1) == 0) return;
        for (const auto& [key, rows] : rowsByKey) ASSERT_EQ(rowsWithKey(table.handle(), 1, key), rows) << key;
    }

    const std::string path = folder.path("t.TAB");
    std::mt19937 random{5};
    /// Shared with the writer: the rows that a close has reported as written.
    int* closedRows =
        static_cast<int*>(mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

TEST_P(MishapsDeathTest, AKilledWriterLeavesATableWithAllRowsThatWereClosed) {
    create();
    const auto write = [&] {
        while (true) {
            Table table = Table::open(path, updateMode);
            for (int count = 0; count < 40; ++count) append(table);
            table.setValue(1 + static_cast<int>(random() % table.rowCount()), 1, "changed");
            checkResult(TbxlSetMetadataValue(table.handle(), "\\Rows", std::to_string(table.rowCount()).c_str()));
            checkResult(TbxlSaveMetadata(table.handle()));
            checkResult((random() % 2 ? TbxlCreateFieldIndex : TbxlDropFieldIndex)(table.handle(), 2));
            const int rows = table.rowCount();
            table.close();
            *closedRows = rows;
        }
    };
    // The writer's time follows its pace, so that on any machine it gets past a close in about every other round.
    int provenRows = 0;
    int mostMicroseconds = 3000;
    for (int round = 0; round < 100 || provenRows < 1000; ++round) {
        const int rowsBefore = *closedRows;
        ASSERT_NO_FATAL_FAILURE(killWhile(write, static_cast<int>(random() % mostMicroseconds)));
        ASSERT_NO_FATAL_FAILURE(expectSound(path, *closedRows)) << "round " << round;
        mostMicroseconds = 1 + (*closedRows > rowsBefore ? mostMicroseconds * 4 / 5 : mostMicroseconds * 5 / 4);
        // In a long table nearly every kill would hit the building of the index.
        if (*closedRows < 600) continue;
        provenRows += std::exchange(*closedRows, 0);
        create();
    }
}

TEST_P(MishapsDeathTest, AKilledCreateOrRenameLeavesNoDefinitionThatDoesNotOpen) {
    const auto shuffle = [&] {
        while (true) {
            Table table = Table::create(path, {nameAndValue(), samples::coordSysOf(), GetParam()});
            append(table);
            checkResult(TbxlRenameTable(table.handle(), "u.TAB"));
        }
    };
    for (int round = 0; round < 60; ++round) {
        ASSERT_NO_FATAL_FAILURE(killWhile(shuffle, static_cast<int>(random() % (3000 + 200 * round))));
        for (const char* name : {"t.TAB", "u.TAB"}) {
            if (!platform::fileExists(folder.path(name))) continue;
            ASSERT_NO_FATAL_FAILURE(expectSound(folder.path(name), 0)) << "round " << round;
        }
    }
}

TEST_P(MishapsDeathTest, AFullDiskLeavesEveryRowThatWasReportedWritten) {
    for (const std::uint64_t room : {700, 5'000, 70'000, 1'500'000}) {
        create();
        Table table = Table::open(path, updateMode);
        int written = 0;
        {
            const harness::FileSizeLimit fullDisk(room);
            while (errorOf([&] { append(table); }) == 0) ++written;
            errorOf([&] { table.close(); });
        }
        ASSERT_NO_FATAL_FAILURE(expectSound(path, written)) << room;
    }
}

TEST_P(MishapsDeathTest, ASaveThatStopsAnywhereLeavesTheOldDefinition) {
    create();
    const Table table = Table::open(path, updateMode);
    const auto before = contents();
    ASSERT_TRUE(TbxlSetMetadataValue(table.handle(), "\\Note", "new"));
    for (std::size_t room = 0; room <= before.at("t.TAB").size(); ++room) {
        const harness::FileSizeLimit fullDisk(room);
        ASSERT_EQ(errorOf(TbxlSaveMetadata(table.handle())), 754);
    }
    EXPECT_EQ(contents(), before);
}

INSTANTIATE_TEST_SUITE_P(Kinds, MishapsDeathTest, testing::Values(nativeKind, dbaseKind));

}  // namespace
}  // namespace tabrix
