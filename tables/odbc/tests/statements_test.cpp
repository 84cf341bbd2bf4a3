/*
 * Checks what remote tables are built on: tidying connect texts, loading drivers, sharing
 * connections, running statements and fetching their rows. The tests mainly use functions that
 * report a refusal by number. One test calls the driver's table of entries directly, where a
 * failure shows in the value returned and its number is left in the connection.
 */
#include "platform/module.h"
#include "platform/system.h"
#include "tables/odbc/tests/test_servers.h"
#include "tables/records/databases/remote/connect_text.h"

namespace tabrix {
namespace {

using testing::Contains;
using testing::ElementsAre;
using Statements = OnBothServers;

TEST(ConnectText, LosesItsPasswordsAndBlanks) {
    // Besides passwords, SCROLL, DLG and empty entries are dropped, and a bare Z gains its equals
    // sign. A semicolon inside quotes or braces does not end a value, and a doubled closing mark
    // stands for itself. A quote counts only at the start of a value, as O'Neill shows, and one
    // that is never closed must not hide the password behind it.
    const std::pair<std::string, std::string> cases[] = {
        {"DSN=a;PWD=x;SCROLL=NO", "DSN=a"},
        {" \tDSN = a b ;;upwd=x;Dlg=1;password=x;", "DSN=a b"},
        {"PWD='x;''y';A=\"b;c\";D=`;`", "A=\"b;c\";D=`;`"},
        {"DRIVER={a;b};PWD={x}};y};Z", "DRIVER={a;b};Z="},
        {"UID=O'Neill;PWD=x';Q=a=b", "UID=O'Neill;Q=a=b"},
        {"UID=\"open;PWD=x", "UID=\"open"},
    };
    for (const auto& [given, normalised] : cases) EXPECT_EQ(normalisedConnectText(given), normalised);
}

TEST(DriverLibraries, MustBeThereAndComplete) {
    EXPECT_FALSE(LoadServerDriver("luSrvNone.so", "None"));
    const std::string incomplete = platform::programFolder() + "modules/incomplete_driver.so";
    EXPECT_EQ(errorOf([&] { LoadServerDriver(incomplete, "Incomplete"); }), 1561);
    // The failed load leaves no usable driver under this name.
    EXPECT_EQ(errorOf([] { ConnectRemote("Incomplete", "DSN=a"); }), 1560);
    EndRemoteDrivers();
}

TEST_P(Statements, ShareAConnectionAndReuseTheirNumbers) {
    RemoteConnection* first = ConnectRemote("", connectText + ";PWD=a");
    // Password, blanks and DLG do not count when connect texts are compared, and the three driver
    // names lead to the same driver. Passing true asks for a new connection.
    EXPECT_EQ(ConnectRemote("odbc", ' ' + connectText + "; DLG=0;"), first);
    EXPECT_EQ(ConnectRemote("Default", connectText), first);
    EXPECT_NE(ConnectRemote("", connectText, true), first);

    RemoteStatement* one = ExecuteRemoteStatement(first, "CREATE TABLE t (n integer)");
    // Numbers run across connections: the first statement holds 1, so this one gets 2, and it may
    // be fetched only through its own connection.
    RemoteStatement* two = ExecuteRemoteStatement(other, "UPDATE t SET n = 1");
    EXPECT_EQ(two->number, 2);
    EXPECT_FALSE(FetchRemoteRows(first, one));
    EXPECT_EQ(errorOf([&] { GetRemoteColumnValue(first, one, nullptr, 1); }), 959);
    EXPECT_EQ(errorOf([&] { FetchRemoteRows(first, two); }), 962);
    // This frees number 1. The statement that fails next must not keep it, or the last one would
    // not get it again.
    ReleaseRemoteStatement(first, one);
    EXPECT_THAT(refusalOf([&] { ExecuteRemoteStatement(first, "no statement"); }), testing::HasSubstr("syntax"));
    EXPECT_EQ(ExecuteRemoteStatement(first, "SELECT n FROM t")->number, 1);
}

TEST_P(Statements, FetchInAllDirections) {
    run({"CREATE TABLE t (n integer)", "INSERT INTO t VALUES (10), (20), (30), (40)"});
    const OwnedStatement statement = executeOwned(other, "SELECT n FROM t ORDER BY n");
    // A positive number such as 2 or 5 asks for that row of the result. An expected 0 means that
    // there is no such row and the value stays as it was made; fetching goes on normally after
    // that.
    const std::pair<int, int> steps[] = {{FetchNext, 10}, {FetchLast, 40}, {FetchPrevious, 30}, {2, 20},
                                         {FetchNext, 30}, {5, 0},          {FetchFirst, 10},    {FetchPrevious, 0}};
    for (const auto& [direction, expected] : steps) {
        TableValue value;
        if (FetchRemoteRows(other, statement.get(), direction)) GetRemoteColumnValue(other, statement.get(), &value, 1);
        EXPECT_EQ(value.integer, expected) << direction;
    }
}

TEST_P(Statements, FillACacheTable) {
    // These 600 digits are 300 bytes, and the field ends at 254 characters, so the rest is cut
    // off.
    const std::string longBytes(600, 'A');
    run({std::string("CREATE TABLE t (name varchar(300), n smallint, day date, raw ") +
             (isPostgres ? "bytea)" : "blob)"),
         "INSERT INTO t VALUES ('say \"€\"  ', -3, '2020-02-29', " + std::string(isPostgres ? "'\\x" : "x'") +
             longBytes + "'), (NULL, NULL, NULL, NULL)"});
    for (const std::string& path : {folder.path("cache.dat"), std::string()}) {
        const OwnedStatement statement = executeOwned(other, R"(SELECT name, n AS "1 n", day AS name, raw FROM t)");
        statement->cache = std::make_unique<CacheTable>();
        CacheTable& cache = *statement->cache;
        cache.path = path;
        // With a cache set, one fetch moves the rows into it and gives false, since none are left
        // for the caller.
        EXPECT_FALSE(FetchRemoteRows(other, statement.get()));
        // Column names are made usable as field names: the blank becomes an underscore, a leading
        // digit gets one in front, and the second name is numbered.
        EXPECT_EQ(layoutText(cache.fields), "name Char (254), _1_n Smallint, name_2 Date, raw Char (254)");
        const DataAccess access(cache.data, AccessMode::Read);
        Lines rows;
        while (ReadDataRecord(cache.data, cache.fields, static_cast<int>(rows.size()) + 1) == RowRead::Read)
            rows.push_back(valuesText(cache.fields));
        EXPECT_THAT(rows, ElementsAre("say \"€\"|-3|20200229|" + longBytes.substr(0, 254), "|0||"));
    }
}

/// The entries that remote tables have no use for.
TEST_P(Statements, LeaveTheOtherEntriesToAnyCaller) {
    // In catalogue searches an underscore can match any character. If it were not escaped, the
    // columns of t_1 would include z from tx1.
    run({"CREATE TABLE t_1 (n integer, name varchar(5))", "CREATE TABLE tx1 (z integer)",
         "INSERT INTO t_1 VALUES (7, 'abc')"});
    const ServerEntries& driver = *other->entries;
    const auto namesFrom = [](auto entry, auto... arguments) {
        Lines names;
        EXPECT_TRUE(entry(arguments..., receiverFor(names)));
        return names;
    };
    EXPECT_THAT(namesFrom(driver.SrvIterateTables, other, ""), testing::UnorderedElementsAre("t_1", "tx1"));
    EXPECT_THAT(namesFrom(driver.SrvIterateColumns, other, "", "t_1"), ElementsAre("n", "name"));
    EXPECT_EQ(std::ranges::count(namesFrom(driver.SrvIterateOwners, other), "public"), isPostgres ? 1 : 0);
    EXPECT_EQ(std::ranges::count(namesFrom(driver.SrvIterateQualifiers, other), "postgres"), isPostgres ? 1 : 0);
    ServerDriver own;
    ASSERT_TRUE(driver.SrvInit(&own));
    EXPECT_THAT(namesFrom(driver.SrvSources, &own), Contains("Wells"));
    EXPECT_TRUE(driver.SrvUnloadDriver(&own));

    constexpr int autocommit = 102;
    std::uint32_t value = 1;
    EXPECT_TRUE(driver.SrvSetConnectOption(other, autocommit, 0) &&
                driver.SrvGetConnectOption(other, autocommit, &value));
    EXPECT_EQ(value, 0U);
    // With autocommit off the deletion is only pending, so the rollback brings back the row that
    // is fetched below.
    run({"DELETE FROM t_1"});
    EXPECT_TRUE(driver.SrvRollback(other));

    ServerStatement statement;
    ASSERT_TRUE(driver.SrvExecute(other, &statement, "SELECT n, name FROM t_1"));
    // There is room for two characters and the closing zero, so abc arrives as ab and is marked as
    // cut.
    char text[3];
    RemoteColumnBinding bindings[] = {{ServerType::Integer}, {}};
    RemoteColumnBinding name{.type = ServerType::Char, .buffer = text, .bufferSize = sizeof text};
    EXPECT_TRUE(driver.SrvFetch(other, &statement, bindings, FetchNext) &&
                driver.SrvColumnValue(other, &statement, 2, &name));
    EXPECT_EQ(std::tuple(bindings[0].number, std::string(text), name.length),
              std::tuple(7, "ab", RemoteColumnBinding::cut));
    EXPECT_EQ(driver.SrvColumnWidth(other, &statement, 9), -1);
    EXPECT_EQ(other->error.code, 958);
    EXPECT_EQ(driver.SrvDBError(other, nullptr), 0);
    EXPECT_TRUE(driver.SrvClose(other, &statement, true));
}

INSTANTIATE_TEST_SUITE_P(, Statements, testing::Values(Server::Sqlite, Server::Postgres),
                         testing::PrintToStringParamName());

TEST_F(OnPostgres, WorkThatIsStoppedSaysSo) {
    // The statement cancels itself, which interrupts the sleep, and gets a number of its own
    // instead of the usual 958.
    const char* stopped = "SELECT pg_cancel_backend(pg_backend_pid()), pg_sleep(600)";
    EXPECT_EQ(errorOf([&] { ExecuteRemoteStatement(other, stopped); }), 1255);
}

}  // namespace
}  // namespace tabrix
