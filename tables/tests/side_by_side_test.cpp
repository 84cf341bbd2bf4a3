// Two programs that read and write one table at the same time.
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>

#include "tables/records/databases/sqlite_database.h"
#include "tables/tests/foreign_fixture.h"

namespace tabrix {
namespace {

/// Its name makes it run first, while the process is small and cheap to fork.
class SideBySideDeathTest : public ForeignFixture, public testing::WithParamInterface<TableDataType> {
protected:
    /// A table with the indexed column Name and the column Value, and one row.
    void create() const {
        // A text file with titles but no rows gives columns of one letter, too narrow for names
        // such as "first", so the definition is edited before the table is used.
        if (GetParam() == TableDataType::Ascii) {
            tableOfBytes("Name,Value\r\n", R"("ASCII" Delimiter "," Titles)").close();
            replaceIn("t.TAB", "Name Char (1)", "Name Char (10)");
            replaceIn("t.TAB", "Value Char (1)", "Value Float");
        } else if (GetParam() == TableDataType::Access) {
            SqliteDatabase(folder.path("data"), true)
                .run("CREATE TABLE T (id INTEGER PRIMARY KEY, Name VARCHAR(10), Value DOUBLE)");
            registered("data", R"("ACCESS" Table "T")").close();
        } else {
            Table::create(path, {.fields = nameAndValue(), .kind = static_cast<int>(GetParam())}).close();
        }
        // The index is made while the table is still empty, so every key in it comes from an
        // insert. The row "first" takes number 1, which is why the tests below count from row 2 or
        // add 1.
        Table table = Table::open(path, updateMode);
        checkResult(TbxlCreateFieldIndex(table.handle(), table.findField("Name")));
        insert(table, "first", 0);
        table.close();
    }

    static int insert(Table& table, const std::string& name, int value) {
        // The database table has an id ahead of the two fields, so a row needs three values. Each
        // row passes the same 0, which a primary key could not hold twice.
        if (GetParam() == TableDataType::Access) return table.insertRow({0, name, value});
        return table.insertRow({name, value});
    }

    /// Waits while the other program has the table.
    Table openPatiently(int mode) const {
        while (true) {
            try {
                return Table::open(path, mode);
            } catch (const TableError& failure) {
                // Only this error means that the other program has the table. Anything else is a
                // real failure and ends the wait.
                if (failure.id() != error::fileReadOnly) throw;
                usleep(100);
            }
        }
    }

    static std::vector<int> rowsNamed(const Table& table, const std::string& name) {
        return rowsWithKey(table.handle(), table.findField("Name"), name);
    }

    void addRows(const std::string& program) const {
        for (int number = 1; number <= rounds; ++number) {
            const std::string name = program + std::to_string(number);
            // The table is opened and closed anew in each round, so the two programs take turns
            // between single rows instead of one after the other.
            Table table = openPatiently(updateMode);
            const int row = insert(table, name, number);
            // The key must lead to exactly the row number that the insert returned, even though
            // the other program adds keys to the same index.
            require(rowsNamed(table, name) == std::vector{row}, error::indexDamaged, name);
            table.close();

            // By now the other program may have added rows of its own. The number must still lead
            // to this row.
            Table reread = openPatiently(readMode);
            require(reread.fetch(row) && reread.text(reread.findField("Name")) == name, error::rowUnreadable, name);
        }
    }

    static constexpr int rounds = 60;
    static constexpr int kills = 25;
    const std::string path = folder.path("t.TAB");
};

TEST_P(SideBySideDeathTest, TwoProgramsLoseNoRowKeyOrIndex) {
    create();
    std::vector<pid_t> programs;
    for (const char* program : {"a", "b"}) {
        programs.push_back(fork());
        // The parent goes on to start the next program. The child works and then leaves through
        // _exit, as otherwise it would return into the test runner and run the remaining tests a
        // second time.
        if (programs.back() != 0) continue;
        try {
            addRows(program);
            _exit(0);
        } catch (const std::exception& failure) {
            std::fprintf(stderr, "%s: %s\n", program, failure.what());
            _exit(1);
        }
    }
    for (const pid_t program : programs) {
        int status = 0;
        waitpid(program, &status, 0);
        EXPECT_EQ(status, 0);
    }

    Table table = Table::open(path);
    // Two programs with 60 rounds each and the first row make 121 rows.
    ASSERT_EQ(table.rowCount(), 1 + 2 * rounds);
    for (const std::string program : {"a", "b"}) {
        for (int number = 1; number <= rounds; ++number) {
            const std::vector<int> rows = rowsNamed(table, program + std::to_string(number));
            ASSERT_EQ(rows.size(), 1U) << program << number;
            ASSERT_TRUE(table.fetch(rows[0]));
            ASSERT_EQ(table.number(table.findField("Value")), number);
        }
    }
}

// A child adds rows without end and reports each number through a pipe once its table is closed.
// The parent kills it at some moment, then checks that rows 1, 2, 3 and so on are there without a
// gap, and lets the next child go on from there.
TEST_P(SideBySideDeathTest, AKilledProgramLeavesAllThatItHadSaved) {
    create();
    int saved = 0;
    for (int attempt = 1; attempt <= kills; ++attempt) {
        std::array<int, 2> ends{};
        ASSERT_EQ(pipe(ends.data()), 0);
        const pid_t program = fork();
        if (program == 0) {
            for (int number = saved + 1;; ++number) {
                Table table = Table::open(path, updateMode);
                insert(table, std::to_string(number), number);
                table.close();
                // The report follows the close, so a reported row must be on disk. A kill between
                // the two leaves a saved row that was not reported.
                if (write(ends[1], &number, sizeof number) < 0) _exit(1);
            }
        }
        // The delay varies so that the kills hit different moments of a save: attempt 1 waits 1137
        // microseconds, attempt 8 waits 1096 and attempt 23 waits 10151.
        usleep(137 * attempt + 1000 * (attempt % 8));
        kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
        // The parent has a copy of the writing end too. Until it is closed, the loop below would
        // wait for more numbers instead of seeing the end of the pipe.
        close(ends[1]);
        // Each read overwrites the last, so the highest number reported remains. If the child
        // reported none, the value of the round before stands.
        while (read(ends[0], &saved, sizeof saved) > 0) {
        }
        close(ends[0]);

        // Reading comes first and so meets the table as the kill left it. Opening for update must
        // then come up with a working index.
        for (const int mode : {readMode, updateMode}) {
            Table table = Table::open(path, mode);
            // A reader does without an index that is out of step.
            const bool isIndexed = table.fields()[table.findField("Name") - 1].indexed != 0;
            EXPECT_TRUE(isIndexed || mode == readMode);
            int found = 0;
            for (int row = 2; row <= table.rowCount(); ++row) {
                // A row that cannot be fetched is passed over without using up a number, so a gap
                // in the row numbers is allowed but a missing name is not.
                if (!table.fetch(row)) continue;
                const std::string name = std::to_string(++found);
                ASSERT_EQ(table.text(table.findField("Name")), name);
                ASSERT_EQ(table.number(table.findField("Value")), found);
                ASSERT_TRUE(!isIndexed || rowsNamed(table, name) == std::vector{row});
            }
            // The last row may have come too late to be reported.
            ASSERT_THAT(found, testing::AnyOf(saved, saved + 1));
            // The next child must start after the row found last, reported or not, or it would add
            // the same name twice.
            saved = found;
        }
    }
}

/// A text to which a program that knows nothing of tables adds lines, such as a logger.
class GrowingTextDeathTest : public ForeignFixture {
protected:
    /// The later rows fit neither the types nor the widths of the first.
    static std::string lineOf(int id) {
        // Even ids get a fraction, and the note grows by one letter with every hundred ids: 32001
        // gives "32001,32001," and 50 letters, 33999 ends with 69.
        return std::to_string(id) + ',' + std::to_string(id) + (id % 2 == 0 ? ".5," : ",") +
               std::string(id / 100 % 90, 'x') + '\n';
    }

    void write() const {
        const int log = open(folder.path("data").c_str(), O_WRONLY | O_APPEND);
        for (int id = firstId; id < endId; ++id) {
            // The whole line goes out in one appending write, so that readers do not meet it in
            // pieces that this program made.
            const std::string line = lineOf(id);
            if (::write(log, line.data(), line.size()) < 0) _exit(1);
            usleep(300);
        }
    }

    /// Whether all rows are as they were written, up to the last that was there before.
    void read() const {
        for (int rowCount = 0; rowCount < endId - firstId;) {
            // The lines are counted before the table is opened, less one for the titles. The
            // writer goes on meanwhile, so the table may show more rows than this but not fewer.
            const auto written = std::ranges::count(folder.read("data"), '\n') - 1;
            Table table = Table::open(folder.path("t.TAB"));
            rowCount = table.rowCount();
            require(rowCount >= written, error::rowUnreadable, "the last rows");
            for (int row = 1; row <= rowCount; ++row) {
                const int id = firstId + row - 1;
                require(table.fetch(row), error::rowUnreadable, std::to_string(row));
                const std::string text =
                    std::to_string(table.value(1).integer) + ',' + table.text(2) + ',' + table.text(3);
                require(text + '\n' == lineOf(id), error::rowUnreadable, text);
            }
        }
    }

    // The ids pass 32767, the largest 16-bit integer, on the way.
    static constexpr int firstId = 32'000;
    static constexpr int endId = 34'000;
};

TEST_F(GrowingTextDeathTest, IsReadByManyWhileItIsWritten) {
    tableOfBytes("id,value,note\n", R"("ASCII" Delimiter "," Titles)").close();
    std::vector<pid_t> programs;
    // Program 0 writes and the other twelve read.
    for (int program = 0; program <= 12; ++program) {
        programs.push_back(fork());
        if (programs.back() != 0) continue;
        try {
            program == 0 ? write() : read();
            _exit(0);
        } catch (const std::exception& failure) {
            std::fprintf(stderr, "%s\n", failure.what());
            _exit(1);
        }
    }
    for (const pid_t program : programs) {
        int status = 0;
        waitpid(program, &status, 0);
        EXPECT_EQ(status, 0);
    }
}

INSTANTIATE_TEST_SUITE_P(EveryKind, SideBySideDeathTest,
                         testing::Values(TableDataType::Native, TableDataType::Dbf, TableDataType::Ascii,
                                         TableDataType::Access));

}  // namespace
}  // namespace tabrix
