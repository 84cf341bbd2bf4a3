/*
 * Checks remote tables through the record calls, against a live SQLite file or PostgreSQL server.
 * A test makes its tables over the fixture's separate connection, describes and opens one as a
 * Remote, and compares what that reads or writes with what a query over the fixture's connection
 * sees. Refusals are compared by number, and some tests then look whether a refused write left
 * anything behind.
 */
#include "tables/definition/definition.h"
#include "tables/odbc/tests/test_servers.h"
#include "tables/records/linked_cache.h"

namespace tabrix {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// A remote table that is described and in an access.
struct Remote {
    // Describing comes first because it fills the fields that the later reads and writes use.
    Remote(const std::string& connectText, const std::string& table, const std::string& owner = {}) {
        data.type = TableDataType::Odbc;
        data.options = RemoteOptions{.connectText = connectText, .owner = owner, .table = table};
        DescribeTableData(data, {}, fields);
        BeginDataAccess(data, AccessMode::Update);
    }

    std::string row(int number) {
        const RowRead outcome = ReadDataRecord(data, fields, number);
        return outcome == RowRead::Read ? valuesText(fields) : outcome == RowRead::Deleted ? "deleted" : "none";
    }

    // Puts the texts into the same fields that row() reads into, so the last record read is
    // overwritten. Columns beyond the end of the texts count as unchanged, like "="; an empty text
    // counts as a change to an empty value.
    const FieldList& filled(const Lines& texts) {
        for (std::size_t i = 0; i < fields.size(); ++i) {
            fields[i].changed = i < texts.size() && texts[i] != "=";
            // An unchanged column is emptied too, so a write that sent it in spite of its mark
            // would show as a lost value.
            MakeValueFromText(fields[i].changed ? texts[i] : "", fields[i].type, 0, -1, fields[i].value);
        }
        return fields;
    }

    void insert(const Lines& texts) { InsertDataRecord(data, filled(texts)); }
    /// "=" leaves a column as it is.
    void update(int number, const Lines& texts) { UpdateDataRecord(data, filled(texts), number); }

    TableData data;
    FieldList fields;
};

class RemoteTables : public OnBothServers {
protected:
    /// The rows 1 to 130 have the keys 2, 4, 6 ...; they are stored the other way round.
    void createWells() const {
        // The recursion counts i from 130 down to 1, so id 260 goes in first and id 2 last; i = 70
        // gives 140, w70 and 70.5.
        run({std::string("CREATE TABLE wells (id ") +
                 (isPostgres ? "serial PRIMARY KEY" : "INTEGER PRIMARY KEY AUTOINCREMENT") +
                 ", name varchar(8) UNIQUE, depth double precision)",
             "WITH RECURSIVE n (i) AS (SELECT 130 UNION ALL SELECT i - 1 FROM n WHERE i > 1) "
             "INSERT INTO wells SELECT 2 * i, 'w' || i, i + 0.5 FROM n"});
        // Ids given outright do not move a PostgreSQL sequence, so it is set to follow 260, as
        // AUTOINCREMENT does by itself.
        if (isPostgres) run({"ALTER SEQUENCE wells_id_seq RESTART 261"});
    }
};

TEST_P(RemoteTables, AreDescribedAndReadAheadInTheOrderOfTheirKeys) {
    createWells();
    Remote wells(connectText, "wells");
    EXPECT_EQ(layoutText(wells.fields), "id Integer ReadOnly, name Char (8), depth Float");
    EXPECT_EQ(wells.data.neededVersion, 500);
    // The count covers only the rows known so far: 50 at first, and 70 + 50 = 120 once row 70 has
    // been asked for.
    EXPECT_EQ(wells.data.rowCount, 50);
    EXPECT_EQ(wells.row(70), "140|w70|70.5");
    EXPECT_EQ(wells.data.rowCount, 120);

    // Id 4 is row 2, whose key is already known. The row keeps its number and reads as deleted, so
    // the rows behind it do not move.
    run({"DELETE FROM wells WHERE id = 4"});
    int rows = 0;
    // Reading a row can raise rowCount, so the loop runs past the 120 known at its start.
    while (rows < wells.data.rowCount) {
        const std::string n = std::to_string(++rows);
        EXPECT_EQ(wells.row(rows), rows == 2 ? "deleted" : std::to_string(2 * rows) + "|w" + n + '|' + n + ".5");
    }
    EXPECT_EQ(rows, 130);
    EXPECT_EQ(wells.row(131), "none");

    CloseTableData(wells.data);
    OpenTableData(wells.data, {}, wells.fields);
    CloseTableData(wells.data);
    wells.fields.pop_back();
    EXPECT_EQ(errorOf([&] { OpenTableData(wells.data, {}, wells.fields); }), 386);
}

TEST_P(RemoteTables, AreWrittenSoThatOthersSeeIt) {
    createWells();
    Remote wells(connectText, "wells");
    // Row 3 has id 6. The byte FC is ü in the Windows character set, and the quote, bracket and
    // semicolon would break a statement that had the value pasted into it.
    wells.update(3, {"=", "M\xFChle');", "="});
    // The id column is read-only, so the 7 is not used and the server numbers the row 261; the
    // query below finds no id 7.
    wells.insert({"7", "new", "-0.25"});
    EXPECT_EQ(std::pair(wells.data.rowCount, wells.data.currentRow), std::pair(131, 131));
    EXPECT_EQ(wells.row(131), "261|new|-0.25");
    EXPECT_THAT(query("SELECT * FROM wells WHERE id IN (6, 7, 261) ORDER BY id"),
                ElementsAre("6|Mühle');|3.5", "261|new|-0.25"));
}

TEST_P(RemoteTables, StayAsTheyAreWhenAWriteIsRefused) {
    createWells();
    Remote wells(connectText, "wells");
    // Reading the last row brings in all 130 keys before id 4 goes, so row 2 still stands for the
    // deleted record.
    EXPECT_EQ(wells.row(130), "260|w130|130.5");
    run({"DELETE FROM wells WHERE id = 4"});
    const Lines before = query("SELECT * FROM wells ORDER BY id");
    // 0 inserts a name that is taken, 1 changes a name to one that is taken, and 2 writes to the
    // deleted row.
    for (const int row : {0, 1, 2}) {
        const auto write = [&] {
            row == 0 ? wells.insert({"", "w9", "1"}) : wells.update(row, {"=", row == 1 ? "w9" : "gone", "1"});
        };
        EXPECT_EQ(errorOf(write), 881);
    }
    EXPECT_EQ(wells.data.rowCount, 130);
    EXPECT_EQ(query("SELECT * FROM wells ORDER BY id"), before);
    // On PostgreSQL a failed statement blocks its transaction until a rollback, so this insert
    // shows that the refusals left the connection usable. The query asks for ids above 260, not
    // for 261, because a refused insert can use up a number of the sequence.
    wells.insert({"", "next", "1"});
    EXPECT_THAT(query("SELECT name FROM wells WHERE id > 260"), ElementsAre("next"));
}

TEST_P(RemoteTables, TakeNoRecordOfAnotherProgramForTheirOwn) {
    createWells();
    // Another program adds a record at the same moment as we do.
    if (isPostgres) {
        // The trigger turns one insert into two new rows. Its own row has another name, so it does
        // not set off a third.
        run(
            {"CREATE FUNCTION theirs() RETURNS trigger LANGUAGE plpgsql AS 'BEGIN IF NEW.name = ''ours'' THEN "
             "INSERT INTO wells (name) VALUES (''theirs''); END IF; RETURN NULL; END'",
             "CREATE TRIGGER at_once AFTER INSERT ON wells FOR EACH ROW EXECUTE FUNCTION theirs()"});
    } else {
        run(
            {"CREATE TRIGGER at_once AFTER INSERT ON wells WHEN NEW.name = 'ours' BEGIN "
             "INSERT INTO wells (name) VALUES ('theirs'); END"});
    }
    Remote wells(connectText, "wells");
    EXPECT_EQ(errorOf([&] { wells.insert({"", "ours", "1"}); }), 881);
    EXPECT_THAT(query("SELECT name FROM wells WHERE id > 260"), testing::IsEmpty());
    wells.insert({"", "alone", "1"});
    // Only the name is compared, since the refused insert may have used up ids.
    EXPECT_THAT(wells.row(131), HasSubstr("alone"));
}

TEST_P(RemoteTables, FollowAKeyThatChangesWhateverTheirNames) {
    run({R"(CREATE TABLE "a ""b'; --" ("the ""key" varchar(5) PRIMARY KEY, n smallint))",
         R"(INSERT INTO "a ""b'; --" VALUES ('Ключ', 2), ('b', 1))"});
    Remote table(connectText, "a \"b'; --");
    // Row 2 has the Cyrillic key, which reads as four underscores, yet the update must still find
    // the record by its real key.
    table.update(2, {"=", "5"});
    // The key of row 1 changes from b to z, and the row keeps its number and is found by the new
    // key. The inserted a becomes row 3 although it sorts first.
    table.update(1, {"z", "="});
    table.insert({"a", "9"});
    EXPECT_THAT((Lines{table.row(1), table.row(2), table.row(3)}), ElementsAre("z|1", "____|5", "a|9"));
    EXPECT_EQ(errorOf([&] { Remote(connectText, "missing"); }), 958);
    EXPECT_EQ(errorOf([&] { Remote(connectText, ""); }), 1579);
}

TEST_P(RemoteTables, WithoutAKeyOfOneColumnAreOnlyRead) {
    createWells();
    run({"CREATE TABLE pairs (a integer, b integer, PRIMARY KEY (a, b))",
         "INSERT INTO pairs SELECT 1, id FROM wells ORDER BY id"});
    Remote pairs(connectText, "pairs");
    // Two columns make up the key, so both are read-only and the insert below is refused.
    EXPECT_EQ(layoutText(pairs.fields), "a Integer ReadOnly, b Integer ReadOnly");
    EXPECT_THAT((Lines{pairs.row(60), pairs.row(1), pairs.row(130), pairs.row(131), pairs.row(2)}),
                ElementsAre("1|120", "1|2", "1|260", "none", "1|4"));
    EXPECT_EQ(errorOf([&] { pairs.insert({"2", "2"}); }), 881);
}

TEST_P(RemoteTables, RefuseKeysThatADoubleCannotTellApart) {
    // 9007199254740991 is 2^53 - 1, which a double still holds exactly. 9007199254740993 is 2^53 +
    // 1 and would round to 9007199254740992, so the table is refused as soon as that key is there.
    run({"CREATE TABLE big (id bigint PRIMARY KEY)", "INSERT INTO big VALUES (9007199254740991)"});
    EXPECT_EQ(Remote(connectText, "big").row(1), "9.007199254740991e+15");
    run({"INSERT INTO big VALUES (9007199254740993)"});
    EXPECT_EQ(errorOf([&] { Remote(connectText, "big"); }), 958);
}

TEST_P(RemoteTables, PassNewRowsOnToTheirCache) {
    run({"CREATE TABLE few (id integer PRIMARY KEY, name varchar(8))"});
    Remote few(connectText, "few");
    few.data.link = std::make_unique<LinkedCache>();
    few.data.link->extent = {0, 0, 1, 1};
    few.data.link->data.type = TableDataType::Memory;
    CreateTableData(few.data.link->data, {}, few.fields);
    few.insert({"1", "a"});
    EXPECT_EQ(errorOf([&] { few.insert({"1", "twice"}); }), 881);
    EXPECT_EQ(few.data.link->data.rowCount, 1);
    // With the server's table empty, the row can only come from the cache.
    run({"DELETE FROM few"});
    EXPECT_EQ(few.row(1), "1|a");
}

TEST_P(RemoteTables, GetADefinitionWithoutPasswordThatDoesNotOpen) {
    run({"CREATE TABLE loose (n integer)"});
    // The second password has blanks around its name and a semicolon inside braces; cutting at
    // that semicolon would leave ter} behind, which the last pattern looks for.
    const Remote loose(connectText + ";PWD=otter; Password = {ot;ter}", "loose");
    TableDefinition definition;
    definition.data = {TableDataType::Odbc, loose.data.options};
    definition.fields = loose.fields;
    WriteTableDefinition(definition, folder.path("t.TAB"));

    const std::string text = folder.read("t.TAB");
    EXPECT_THAT(text,
                HasSubstr(withCrLf("Definition Table\n  Type ODBC\nbegin_metadata\n\"\\IsReadOnly\" = \"FALSE\"\n")));
    EXPECT_THAT(text, HasSubstr(R"("\Remote\ConnectText" = )" + QuoteText(connectText)));
    EXPECT_THAT(text, HasSubstr(R"("\Remote\NoKey" = "TRUE")"));
    EXPECT_THAT(text, testing::Not(testing::ContainsRegex("otter|ter\\}")));
    const LibraryUse library;
    EXPECT_EQ(errorOf(TbxlOpenTable(folder.path("t.TAB").c_str(), readMode)), 610);
    EXPECT_EQ(errorOf(TbxlRegisterTable(nullptr, folder.write("data", "").c_str(), 10)), 644);
}

INSTANTIATE_TEST_SUITE_P(, RemoteTables, testing::Values(Server::Sqlite, Server::Postgres),
                         testing::PrintToStringParamName());

TEST_F(OnPostgres, EveryTypeComesBackFromTheTableOfAnotherOwner) {
    run({"CREATE SCHEMA field",
         "CREATE TABLE field.kinds (id bigint PRIMARY KEY, cost numeric(8, 2), real8 float8, ok boolean, day date, at "
         "time, "
         "seen timestamp, raw bytea, note text)",
         "INSERT INTO field.kinds (id) VALUES (1)"});
    Remote kinds(connectText, "kinds", "field");
    // A bigint becomes Float because 5000000000 is too large for 32 bits, and numeric(8, 2) gets
    // two more places, enough for a sign and a point. Text and bytes without a limit get 254
    // characters.
    EXPECT_EQ(layoutText(kinds.fields),
              "id Float, cost Decimal (10, 2), real8 Float, ok Logical, day Date, at Time, seen DateTime, raw Char "
              "(254), note Char (254)");
    EXPECT_EQ(kinds.data.neededVersion, 900);
    kinds.insert({"5000000000", "-12.34", "0.30000000000000004", "T", "18991229", "235959123", "20200229040506789",
                  "00FF7f", "\x80"});
    EXPECT_EQ(kinds.row(2), "5000000000|-12.34|0.30000000000000004|T|18991229|235959123|20200229040506789|00FF7F|€");
    EXPECT_EQ(kinds.row(1), "1|0.00|0|F|||||");
    // Empty texts are stored as NULL, which makes this the second record with five of them; the
    // first was given nothing but its id.
    kinds.update(2, {"=", "=", "=", "=", "", "", "", "", ""});
    EXPECT_THAT(query("SELECT count(*) FROM field.kinds WHERE num_nulls(day, at, seen, raw, note) = 5"),
                ElementsAre("2"));
    EXPECT_EQ(errorOf([&] { kinds.update(2, {"=", "=", "=", "=", "=", "=", "=", "no bytes"}); }), 881);
}

TEST_F(OnPostgres, AWrongPasswordIsRefused) {
    // Roles belong to the whole server and outlive the schemas that SetUp drops, so one left from
    // an earlier run must go first.
    run({"CREATE TABLE t (n integer)", "DROP ROLE IF EXISTS guarded",
         "CREATE ROLE guarded SUPERUSER LOGIN PASSWORD 'otter'"});
    const std::string guarded = postgresConnectText("guarded");
    const auto enter = [&](const std::string& password) { Remote(guarded + ";PWD=" + password, "t"); };
    EXPECT_EQ(errorOf([&] { enter("beaver"); }), 958);
    EXPECT_THAT(refusalOf([&] { enter("beaver"); }),
                testing::AllOf(HasSubstr("password"), testing::Not(HasSubstr("beaver"))));
    enter("otter");
}

TEST_F(OnPostgres, ALostConnectionFailsAndIsNotSharedAgain) {
    run({"CREATE TABLE t (n integer PRIMARY KEY)", "INSERT INTO t VALUES (1), (2)"});
    Remote table(connectText, "t");
    EXPECT_EQ(table.row(1), "1");
    // Ends the user's client connections except the one that runs this, and waits up to 60 seconds
    // for each to go.
    run(
        {"SELECT pg_terminate_backend(pid, 60000) FROM pg_stat_activity WHERE usename = 'tester' AND backend_type = "
         "'client backend' AND pid <> pg_backend_pid()"});
    EXPECT_EQ(errorOf([&] { table.row(2); }), 958);
    EXPECT_EQ(errorOf([&] { table.insert({"3"}); }), 881);
    // The same connect text gets a new connection, not the broken one.
    EXPECT_EQ(Remote(connectText, "t").row(2), "2");

    // The drivers end while the table is still open, and its next read must fail by number.
    EndRemoteDrivers();
    EXPECT_EQ(errorOf([&] { table.row(1); }), 961);
}

}  // namespace
}  // namespace tabrix
