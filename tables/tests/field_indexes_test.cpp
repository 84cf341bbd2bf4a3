/*
 * Checks index searches against a plain scan of the rows, on a table `t.DAT` with its index file
 * `t.IND`. The fixture creates and opens both, changes rows through `FieldIndexes` and closes them
 * again; many tests then alter the bytes of a closed file and reopen it for reading or updating.
 * `data`, `fields` and `indexes` are shared by all helpers, and a field's `link` tells whether it
 * has an index. Opening can clear links, so tests that reopen a damaged file first restore
 * `fields` from a copy.
 */
#include "tables/records/field_indexes.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <map>
#include <random>

#include "platform/file.h"
#include "platform/path.h"
#include "tables/errors/cleanup.h"
#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

using enum FieldType;
using Rows = std::vector<std::int32_t>;
using Opened = FieldIndexes::Opened;
using testing::ElementsAre;

class Indexes : public DataFixture {
protected:
    // Leaves the table open for updates, with an index on each field that admits equal keys.
    void create(const FieldList& wanted, TableDataType type = TableDataType::Native) {
        data.type = type;
        data.options = InitTypeOptions(type);
        fields = wanted;
        CreateTableData(data, folder.path("t.DAT"), fields);
        CloseTableData(data);
        open();
        for (std::size_t field = 0; field < fields.size(); ++field) indexes->CreateFieldIndex(field);
    }

    /// A closed table of a text and a number, both indexed.
    void createFilled(int rows) {
        create({{"Name", Char, 40}, {"N", Integer}});
        for (int row = 0; row < rows; ++row) insert(randomRow());
        close();
    }

    // Data access begins before the indexes open. `emplace` replaces the object of an earlier
    // opening, so nothing of its state carries over. The path given is that of `t.TAB`, though the
    // index lies in `t.IND`.
    Opened open(AccessMode mode = AccessMode::Update) {
        OpenTableData(data, folder.path("t.DAT"), fields);
        BeginDataAccess(data, mode);
        return indexes.emplace(folder.path("t.TAB"), data, fields).open(mode);
    }

    void close() {
        takeAll([&] { indexes->close(); }, [&] { CloseTableData(data); });
    }

    // Only 300 texts and 40 numbers are possible, so a few hundred rows give many equal keys, and
    // all texts share their first 15 characters.
    std::vector<std::string> randomRow() {
        return {"the same start " + std::to_string(random() % 300), std::to_string(random() % 40)};
    }

    void insert(const std::vector<std::string>& texts) {
        setValues(fields, texts);
        indexes->insertRow();
    }

    void changeAtRandom() {
        setValues(fields, randomRow());
        // About a third of the marks are off, so updates with some or no changed fields occur too.
        for (FieldRecord& field : fields) field.changed = random() % 3 != 0;
        // An empty table has to append: the modulo below would divide by zero.
        const bool appends = data.rowCount == 0 || random() % 2 == 0;
        // Rows count from 1, hence the + 1.
        appends ? indexes->insertRow() : indexes->updateRow(static_cast<int>(random() % data.rowCount) + 1);
    }

    // `NextFieldKey` takes no key but continues the search begun on that field; row 0 ends it.
    // Rows must come in ascending order to equal those of `scan`.
    Rows find(std::size_t field, const std::string& text) {
        Rows rows;
        int row = indexes->FindFieldKey(field, valueOf(fields[field].type, text));
        for (; row != 0; row = indexes->NextFieldKey(field)) rows.push_back(row);
        return rows;
    }

    /// The same by a walk from the last entry of the key backwards.
    Rows findBackwards(std::size_t field, const std::string& text) {
        const TableValue value = valueOf(fields[field].type, text);
        Rows rows;
        KeyWalk walk;
        int row = indexes->moveWalk(field, walk, KeyCommand::FindLast, value);
        for (; row != 0; row = indexes->moveWalk(field, walk, KeyCommand::PreviousEqual, value)) {
            // Putting each row in front restores ascending order, so the result compares directly
            // with `find`.
            rows.insert(rows.begin(), row);
        }
        return rows;
    }

    // Groups by exact text, while the index treats "ete" and "ETE" as equal. It therefore suits
    // only tests whose equal keys are spelled alike. Each read overwrites the values in `fields`.
    std::map<std::string, Rows> scan(std::size_t field) {
        std::map<std::string, Rows> rows;
        for (int row = 1; row <= data.rowCount; ++row) {
            EXPECT_EQ(ReadDataRecord(data, fields, row), RowRead::Read);
            rows[ValueToText(fields[field].value)].push_back(row);
        }
        return rows;
    }

    // Needs an index on every field, since a search without one throws 873. Keys that no row has
    // are not tried.
    void expectSearchesMatchTheData() {
        for (std::size_t field = 0; field < fields.size(); ++field) {
            for (const auto& [text, rows] : scan(field)) ASSERT_EQ(find(field, text), rows) << text;
        }
    }

    // The fixed seed makes a failing sequence of changes repeatable.
    std::mt19937 random{4};
    TableData data;
    FieldList fields;
    std::optional<FieldIndexes> indexes;
};

TEST_F(Indexes, SearchesMatchTheDataAfterRandomChanges) {
    createFilled(500);
    for (int round = 0; round < 4; ++round) {
        ASSERT_EQ(open(), Opened::AsDefined);
        for (int step = 0; step < 3000; ++step) changeAtRandom();
        expectSearchesMatchTheData();
        insert(randomRow());
        close();

        // A reader has to find the same rows from the file alone and leave its bytes as they were.
        const std::string written = folder.read("t.IND");
        open(AccessMode::Read);
        expectSearchesMatchTheData();
        close();
        EXPECT_EQ(folder.read("t.IND"), written);
    }
}

// The long texts differ only in character 141, so a key cut short would mix them up. Case, accents
// and trailing spaces do not count: rows 1 and 5 are equal, as are 2 and 4. A mere beginning
// matches nothing.
TEST_F(Indexes, TextsAreFoundByTheirWholeSortedForm) {
    create({{"Name", Char, 200}});
    const std::string start(140, 'x');
    for (const std::string& text :
         {start + "a", std::string("\xC9t\xE9"), start + "b", std::string("ete  "), start + "A"}) {
        insert({text});
    }
    EXPECT_EQ(find(0, start + "a"), (Rows{1, 5}));
    EXPECT_EQ(find(0, "ETE "), (Rows{2, 4}));
    EXPECT_EQ(find(0, start), Rows{});
    EXPECT_EQ(findBackwards(0, start + "a"), (Rows{1, 5}));
    EXPECT_EQ(findBackwards(0, start), Rows{});
}

// Keys follow the stored value, not the one handed in: three characters keep "abc" of "abcdef", so
// the longer text finds nothing.
TEST_F(Indexes, KeysAreThoseOfWhatWasStored) {
    create({{"Name", Char, 3}, {"Price", Decimal, 4, 1}, {"Real", Float}}, TableDataType::Dbf);
    insert({"abcdef", "1e9", "0.1234567891234"});
    EXPECT_EQ(find(0, "abcdef"), Rows{});
    EXPECT_EQ(find(0, "abc"), Rows{1});
    EXPECT_EQ(find(1, "9999.04"), Rows{1});
    EXPECT_EQ(find(2, "0.123456789"), Rows{1});
}

TEST_F(Indexes, AUniqueIndexHoldsTheFirstOfEqualRows) {
    create({{"N", Integer}});
    // The field already has the index that `create` made, so a second one is refused.
    EXPECT_EQ(errorOf([&] { indexes->CreateFieldIndex(0, true); }), 390);
    indexes->DropFieldIndex(0);
    indexes->CreateFieldIndex(0, true);
    for (int i = 0; i < 3; ++i) {
        insert({"7"});
        insert({"7"});
        EXPECT_EQ(find(0, "7"), Rows{1});
    }
    indexes->DropFieldIndex(0);
    // Six equal rows are stored by now, so a unique index cannot be built. The failed attempt
    // leaves neither an index to search nor a `t.IND`.
    EXPECT_EQ(errorOf([&] { indexes->CreateFieldIndex(0, true); }), 389);
    EXPECT_EQ(errorOf([&] { find(0, "7"); }), 873);
    EXPECT_THAT(folder.names(), ElementsAre("t.DAT"));
}

TEST_F(Indexes, AFileHoldsTwentyNineAndReusesTheirNumbers) {
    create(FieldList(29, {"N", Logical}));
    indexes->DropFieldIndex(4);
    indexes->CreateFieldIndex(4);
    close();
    // Field 4 got number 5 at first, and gets it again once it is free.
    EXPECT_EQ(fields[4].link->number, 5);

    fields.push_back({"Last", Logical});
    CreateTableData(data, folder.path("t.DAT"), fields);
    CloseTableData(data);
    open();
    EXPECT_EQ(errorOf([&] { indexes->CreateFieldIndex(29); }), 387);
}

TEST_F(Indexes, AnUnusableFileIsLeftOutOrBuiltAnew) {
    createFilled(200);
    // Taken before one more row is inserted, so this file no longer fits the data.
    const std::string stale = folder.read("t.IND");
    open();
    insert(randomRow());
    close();
    const std::string current = folder.read("t.IND");
    const FieldList defined = fields;

    // The stale file, an empty one, two cut short, the second in the middle of a 512-byte page,
    // and one with two bytes replaced.
    for (const std::string& bytes : {stale, std::string(), current.substr(0, 1024), current.substr(0, 2000),
                                     std::string(current).replace(14, 2, "\xB5\xA3")}) {
        folder.write("t.IND", bytes);
        EXPECT_EQ(open(AccessMode::Read), Opened::AsDefined);
        // A reader does without the indexes and leaves the file alone; only the writer below
        // builds it anew.
        EXPECT_FALSE(fields[0].link || fields[1].link);
        close();
        EXPECT_EQ(folder.read("t.IND"), bytes);

        // The reader cleared the links; without them the writer would not know which indexes to
        // build.
        fields = defined;
        EXPECT_EQ(open(), Opened::AsDefined);
        expectSearchesMatchTheData();
        close();
    }

    // Two fields cannot share one index, so the opening reports changed links.
    fields[1].link = fields[0].link;
    EXPECT_EQ(open(), Opened::LinksChanged);
    expectSearchesMatchTheData();
    close();

    platform::setReadOnly(folder.path("t.IND"), true);
    EXPECT_EQ(open(), Opened::LinksChanged);
    EXPECT_THAT(folder.names(), ElementsAre("t.DAT"));
}

TEST_F(Indexes, AnOldEntryBehindALeafsCountCostsAReaderNoIndex) {
    create({{"N", Integer}});
    insert({"10"});
    insert({"20"});
    insert({"30"});
    close();
    // The first entry once more behind the last, with a larger key, as a writer that moved it would leave it.
    std::string bytes = folder.read("t.IND");
    // The last page holds 12 bytes and then entries of 8, each starting with a four-byte key whose
    // low byte comes last.
    const std::size_t entries = bytes.size() - 512 + 12;
    ASSERT_EQ(bytes[entries + 3], 10);
    // Slot 3 lies just past the three counted entries. It gets a copy of the first with key 40,
    // which no search may return.
    bytes.replace(entries + 3 * 8, 8, bytes.substr(entries, 8))[entries + 3 * 8 + 3] = 40;
    folder.write("t.IND", bytes);

    open(AccessMode::Read);
    expectSearchesMatchTheData();
    EXPECT_EQ(find(0, "40"), Rows{});
    close();
    EXPECT_EQ(folder.read("t.IND"), bytes);
}

TEST_F(Indexes, ARowChangedBehindTheIndexIsFoundOut) {
    create({{"N", Integer}});
    insert({"1"});
    insert({"1"});
    insert({"1"});
    setValues(fields, {"2"});
    // Only the indexes close here, so the update of row 2 reaches the data while `t.IND` keeps its
    // old key 1.
    indexes->close();
    UpdateDataRecord(data, fields, 2);
    close();

    const std::string stale = folder.read("t.IND");

    for (const AccessMode mode : {AccessMode::Read, AccessMode::Update}) {
        for (const bool backwards : {false, true}) {
            folder.write("t.IND", stale);
            open(mode);
            // The old key is searched first because its entries include the outdated one for row
            // 2, which must be noticed and left out in either direction.
            EXPECT_EQ(backwards ? findBackwards(0, "1") : find(0, "1"), (Rows{1, 3}));
            EXPECT_EQ(find(0, "2"), Rows{2});
            close();
            // An updating search corrects the file; a reader gets the right rows without writing.
            EXPECT_EQ(folder.read("t.IND") == stale, mode == AccessMode::Read);
        }
    }
}

TEST_F(Indexes, AReaderOfAnotherCharacterSetFindsEveryText) {
    create({{"Name", Char, 10}});
    insert({"\xE9t\xE9"});
    insert({"zoo"});
    close();
    // The keys in the file were made before this switch, and a reader may not rewrite them.
    SetCurrentCharset(CharsetId::WindowsLatin2);
    open(AccessMode::Read);
    EXPECT_EQ(find(0, "\xE9t\xE9"), Rows{1});
    EXPECT_EQ(find(0, "ete"), Rows{});
}

TEST_F(Indexes, ManyKeysAreMergedIntoFullPages) {
    createFilled(2000);
    open();
    for (int row = 0; row < 2000; ++row) insert(randomRow());
    close();
    const std::size_t merged = folder.read("t.IND").size();
    open(AccessMode::Read);
    expectSearchesMatchTheData();
    close();
    // Without the file the next opening builds the index from all 4000 rows. Equal sizes show that
    // merging 2000 new keys into 2000 old ones wastes no pages.
    platform::removeFile(folder.path("t.IND"));

    open();
    close();
    EXPECT_EQ(folder.read("t.IND").size(), merged);
}

TEST_F(Indexes, NoFlippedBitHidesARow) {
    // Three levels. No two rows of one key have numbers that differ in a single bit.
    create({{"Name", Char, 120}});
    // Rows 1, 6 and 11 share the key "20"; 1 and 6 differ in three bits, so one flip cannot turn
    // one into the other.
    for (int row = 1; row <= 14; ++row) insert({std::to_string(row % 5 * 20)});
    const auto expected = scan(0);
    close();
    const std::string sound = folder.read("t.IND");
    const FieldList defined = fields;

    for (std::size_t at = 0; at < sound.size(); ++at) {
        // Of the zeros that fill the keys a few stand for all.
        const std::size_t inEntry = (at % 512 + 112) % 124;
        // Hits the first 64 bytes of the file and, in later pages, the 12 leading bytes and bytes
        // 0 to 2 and 119 to 123 of each entry.
        if (at >= 512 ? at % 512 >= 12 && inEntry > 2 && inEntry < 119 : at >= 64) continue;
        for (const int bit : {0, 1, 2, 3, 4, 7}) {
            std::string damaged = sound;
            damaged[at] = static_cast<char>(damaged[at] ^ 1 << bit);
            folder.write("t.IND", damaged);
            fields = defined;
            open(AccessMode::Read);
            for (const auto& [text, rows] : expected) {
                // Giving up the whole index is allowed, but one still linked has to return exactly
                // the expected rows.
                if (!fields[0].link) continue;
                ASSERT_EQ(bit % 2 == 0 ? find(0, text) : findBackwards(0, text), rows) << at << ", bit " << bit;
            }
            close();
        }
    }
}

TEST_F(Indexes, DamageNeverGivesAWrongRow) {
    createFilled(300);
    const std::string sound = folder.read("t.IND");
    const std::string rows = folder.read("t.DAT");
    const FieldList defined = fields;
    for (int trial = 0; trial < 400; ++trial) {
        // Half of the hits fall on counts and links.
        std::string damaged = sound;
        for (int hit = 0; hit < 4; ++hit) {
            // Picks a page, then an offset in it: hits 0 and 2 stay within its first 60 bytes,
            // hits 1 and 3 fall anywhere.
            damaged[random() % (sound.size() / 512) * 512 + random() % (hit % 2 == 0 ? 60 : 512)] ^= 1 << random() % 8;
        }
        folder.write("t.IND", damaged);
        // Every eighth trial changes rows, so the data is restored as well.
        folder.write("t.DAT", rows);
        fields = defined;
        const bool changes = trial % 8 == 0;
        open(changes ? AccessMode::Update : AccessMode::Read);
        for (int step = 0; changes && step < 300; ++step) changeAtRandom();
        for (std::size_t field = 0; field < fields.size(); ++field) {
            if (!fields[field].link) continue;
            for (const auto& [text, expected] : scan(field)) {
                // With several bits damaged, rows may be missing, but a row that is returned must
                // have the key.
                for (const int row : find(field, text)) ASSERT_THAT(expected, testing::Contains(row));
            }
        }
        close();
    }
}

TEST_F(Indexes, AFullDiskCostsTheIndexAndNoRow) {
    create({{"N", Logical}});
    {
        // The limit ends with this block, so the opening after it can write the index again.
        const harness::FileSizeLimit limit(3000);
        for (int row = 0; row < 1000; ++row) insert({row % 3 == 0 ? "T" : "F"});
        EXPECT_EQ(errorOf([&] { close(); }), 881);
    }
    open();
    EXPECT_EQ(data.rowCount, 1000);
    expectSearchesMatchTheData();
}

TEST_F(Indexes, AWriterKilledAtAnyMomentLeavesATableThatIsRight) {
    createFilled(100);
    for (int trial = 0; trial < 40; ++trial) {
        int reports[2];
        ASSERT_EQ(pipe(reports), 0);
        const pid_t writer = fork();
        // Only the child enters this loop, and it leaves only by `_exit` or by being killed.
        // `_exit` skips destructors, so the child does not clean up what the parent still uses.
        while (writer == 0) {
            const auto change = [&] {
                open();
                for (int step = 0; step < 200; ++step) changeAtRandom();
                close();
            };
            // The count is sent only after a complete round, when the table is closed.
            if (errorOf(change) != 0 || write(reports[1], &data.rowCount, sizeof data.rowCount) < 0) _exit(1);
        }
        ::close(reports[1]);
        usleep(random() % 5000);
        kill(writer, SIGKILL);
        int status = 0;
        waitpid(writer, &status, 0);
        // Shows that the child was killed and did not stop on an error of its own.
        ASSERT_TRUE(WIFSIGNALED(status));
        std::int32_t reported = 0;
        // Keeps the last count sent. The read ends once both writing ends are closed, the parent's
        // above and the child's by its death.
        while (read(reports[0], &reported, sizeof reported) > 0) {
        }
        ::close(reports[0]);

        ASSERT_EQ(open(), Opened::AsDefined);
        // Reported rows must have survived; the interrupted round may have added more.
        EXPECT_GE(data.rowCount, reported);
        expectSearchesMatchTheData();
        close();
    }
}

}  // namespace
}  // namespace tabrix
