// Databases beside which a journal lies: of a program that died, or put there by a stranger.
#include <signal.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/bytes.h"
#include "tables/records/databases/access_engine.h"
#include "tables/tests/foreign_fixture.h"

namespace tabrix {
namespace {

using testing::ElementsAre;

int deletionsLeft = 0;

/// Its name makes it run first, while the process is small and cheap to fork.
class HotJournalDeathTest : public ForeignFixture {
protected:
    /// Another program runs the statements and dies when it is about to delete a file for the nth time.
    static void dieWhile(const std::string& path, const std::string& sql, int deletions = 1) {
        const pid_t program = fork();
        if (program == 0) {
            deletionsLeft = deletions;
            static sqlite3_vfs files = *sqlite3_vfs_find(nullptr);
            static const auto deleteFile = files.xDelete;
            files.xDelete = [](sqlite3_vfs* base, const char* file, int sync) {
                return --deletionsLeft == 0 ? raise(SIGKILL) : deleteFile(base, file, sync);
            };
            sqlite3_vfs_register(&files, 1);
            sqlite3* database = nullptr;
            sqlite3_open(path.c_str(), &database);
            sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr);
            _exit(0);
        }
        int status = 0;
        waitpid(program, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "the program came to its end";
    }

    static void run(const std::string& path, const char* sql) {
        sqlite3* database = nullptr;
        EXPECT_EQ(sqlite3_open(path.c_str(), &database), SQLITE_OK);
        EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    }

    std::string makeDatabase(const std::string& name) const {
        const std::string path = folder.path(name);
        platform::makeFolders(platform::folderOf(path));
        run(path, "CREATE TABLE Wells (id INTEGER PRIMARY KEY, depth INT); INSERT INTO Wells VALUES (1, 10)");
        return path;
    }

    Lines wellsIn(const std::string& name) const {
        return rowsOf(registered(name, R"("ACCESS" Table "Wells")", name + ".tab"));
    }
};

TEST_F(HotJournalDeathTest, OfAProgramThatDiedIsPlayedBack) {
    const std::string path = makeDatabase("a.mdb");
    dieWhile(path, "UPDATE Wells SET depth = 20");
    EXPECT_THAT(openAccessEngine(path)->tableNames(), ElementsAre("Wells"));
    EXPECT_THAT(folder.names(), ElementsAre("a.mdb"));
    EXPECT_THAT(wellsIn("a.mdb"), ElementsAre("1|10"));
}

TEST_F(HotJournalDeathTest, OfSeveralDatabasesLeavesAllOldOrAllNew) {
    // The change counts from the moment at which the journal goes that the databases share.
    for (const auto& [deletions, depth] : {std::pair{1, "1|10"}, {2, "1|20"}}) {
        const std::string first = makeDatabase("a.mdb");
        const std::string second = makeDatabase("other/b.mdb");
        dieWhile(first,
                 "ATTACH '" + second +
                     "' AS second; BEGIN; UPDATE main.Wells SET depth = 20; "
                     "UPDATE second.Wells SET depth = 20; COMMIT",
                 deletions);
        EXPECT_THAT(wellsIn("other/b.mdb"), ElementsAre(depth));
        EXPECT_THAT(wellsIn("a.mdb"), ElementsAre(depth));
        for (const std::string& name : folder.names()) {
            EXPECT_EQ(name.find("-mj"), name.npos) << name;
            platform::removeFile(folder.path(name));
        }
        platform::removeFile(second);
    }
}

TEST_F(HotJournalDeathTest, DeletesNoFileOfTheUsers) {
    const std::string path = makeDatabase("a.mdb");
    const std::string other = makeDatabase("other/b.mdb");
    dieWhile(other, "UPDATE Wells SET depth = 20");
    for (const std::string& victim :
         {folder.write("home/thesis.txt", "mine"), folder.write("a.csv", "mine"), other, other + "-journal"}) {
        dieWhile(path, "UPDATE Wells SET depth = 20");
        // What SQLite puts behind a journal that belongs to a change of several databases.
        const auto bigEndian = [](std::uint32_t n) {
            std::string bytes;
            for (const int shift : {24, 16, 8, 0}) bytes += static_cast<char>(n >> shift);
            return bytes;
        };
        std::uint32_t sum = 0;
        for (const char c : victim) sum += static_cast<std::uint32_t>(static_cast<signed char>(c));
        folder.write("a.mdb-journal", folder.read("a.mdb-journal") + bigEndian(0x40000000 / 4096 + 1) + victim +
                                          bigEndian(victim.size()) + bigEndian(sum) +
                                          "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7");
        const std::string before = platform::readWholeFile(victim);
        EXPECT_THAT(openAccessEngine(path)->tableNames(), ElementsAre("Wells"));
        ASSERT_TRUE(platform::fileExists(victim)) << victim;
        EXPECT_EQ(platform::readWholeFile(victim), before);
        EXPECT_THAT(wellsIn("a.mdb"), ElementsAre("1|10"));
    }
    EXPECT_THAT(wellsIn("other/b.mdb"), ElementsAre("1|10"));
}

}  // namespace
}  // namespace tabrix
