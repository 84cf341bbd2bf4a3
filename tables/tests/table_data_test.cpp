/*
 * Checks the files that hold the rows of tables: their exact bytes, the values that come back,
 * dBASE files from other programs, and what remains after damage or a full disk. The tests share
 * one open `data` and one list of fields. Values go into the fields before an insert or update,
 * and reading a row overwrites the same fields. Since rows may still wait in memory, tests call
 * reopen, which closes first, before they look at the finished bytes.
 */
#include "tables/records/table_data.h"

#include <cmath>
#include <random>

#include "platform/bytes.h"
#include "tables/records/column_coding.h"
#include "tables/records/native_data_file.h"
#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

using enum FieldType;
using Row = std::vector<std::string>;
using testing::ElementsAre;

const FieldList everyType{{"Name", Char, 6},   {"Price", Decimal, 7, 2}, {"Count", Integer}, {"Small", Smallint},
                          {"Day", Date},       {"Flag", Logical},        {"Real", Float},    {"Clock", Time},
                          {"Stamp", DateTime}, {"Large", LargeInt}};
// Dates are written as year, month and day, times as hours, minutes, seconds and three digits of
// milliseconds, and a DateTime as one after the other.
const Row fullRow{"ab", "-12.50", "12", "-2", "20090517", "T", "2.5", "093000000", "20240131000000001", "-3"};
const Row emptyRow{"", "0.00", "0", "0", "", "F", "0", "", "", "0"};

class Records : public DataFixture {
protected:
    std::string path() const { return folder.path("t.DAT"); }
    std::string content() const { return folder.read("t.DAT"); }
    // Bytes 8 and 9 of the file hold the length of the header, low byte first. The records start
    // right behind it.
    std::string recordBytes() const { return content().substr(platform::get16(&content()[8])); }

    void create(TableDataType type, const FieldList& wanted, const std::vector<Row>& rows = {}) {
        // Closing first lets a test create several files in turn with the same `data`. The access
        // begun below stays open, so rows can be added at once.
        CloseTableData(data);
        data.type = type;
        data.options = InitTypeOptions(type);
        fields = wanted;
        CreateTableData(data, path(), fields);
        BeginDataAccess(data, AccessMode::Update);
        for (const Row& row : rows) insert(row);
    }

    void reopen(AccessMode mode = AccessMode::Update) {
        CloseTableData(data);
        OpenTableData(data, path(), fields);
        BeginDataAccess(data, mode);
    }

    /// Closes the data and puts other bytes in its file.
    void replaceContent(const std::string& bytes) {
        // The close may still write to the file, so it has to come before the new bytes.
        CloseTableData(data);
        folder.write("t.DAT", bytes);
    }

    /// A dBASE file as another program would leave it.
    void writeForeignFile(const std::vector<NativeFieldDesc>& columns, const Row& records) {
        std::string bytes(32, '\0');
        // Every record starts with one byte that marks it as deleted or not, so the length starts
        // at 1.
        int recordLength = 1;
        for (const auto& [name, letter, length, decimals] : columns) {
            std::string descriptor = name + std::string(32 - name.size(), '\0');
            descriptor[11] = letter;
            descriptor[16] = static_cast<char>(length);
            descriptor[17] = static_cast<char>(decimals);
            bytes += descriptor;
            recordLength += length;
        }
        // The bytes behind the 0x0D belong to the header and are counted in its length. A reader
        // that took the records to start right after the mark would go wrong here.
        bytes += "\x0D and more";
        bytes[0] = '\x30';
        platform::put32(&bytes[4], records.size());
        platform::put16(&bytes[8], bytes.size());
        platform::put16(&bytes[10], recordLength);
        for (const std::string& record : records) bytes += record;
        replaceContent(bytes);
        // The type changes after the close above, which still needs the type of the old file.
        data.type = TableDataType::Dbf;
    }

    void insert(const Row& row) {
        setValues(fields, row);
        InsertDataRecord(data, fields);
    }

    Row read(std::int32_t row) {
        Row texts;
        // A deleted row and a number outside the table both give an empty list, which the tests
        // compare with Row{}.
        if (ReadDataRecord(data, fields, row) != RowRead::Read) return texts;
        for (const FieldRecord& field : fields) texts.push_back(ValueToDisplayText(field.value, field.decimals));
        return texts;
    }

    TableData data;
    FieldList fields;
};

TEST_F(Records, HeaderBytes) {
    create(TableDataType::Native, {{"A_very_long_name", Char, 10}, {"N", Decimal, 8, 2}});
    const DateParts today = GetTodayDate();
    const auto zeros = [](std::size_t n) { return std::string(n, '\0'); };
    // The header takes 32 bytes, 32 for each of two columns and the mark 0x0D, which makes 97. A
    // record takes 1 + 10 + 8 = 19. The long name is cut to ten letters, since the eleventh byte
    // stays zero.
    EXPECT_EQ(content(), bytesOf({3, today.year - 1900, today.month, today.day, 0, 0, 0, 0, 97, 0, 19, 0}) + zeros(20) +
                             "A_very_lon" + zeros(1) + "C" + zeros(4) + "\x0A" + zeros(15) +  //
                             "N" + zeros(10) + "N" + zeros(4) + "\x08\x02" + zeros(14) + "\x0D\x1A");
}

TEST_F(Records, NativeBytes) {
    create(TableDataType::Native, everyType, {fullRow});
    reopen();
    // Numbers are stored with the low byte first. The year 2009 is 0xD9, 7, and the time 09:30 is
    // 34,200,000 milliseconds, or 0xC0, 0xD9, 9, 2. The date and time share the layout of a date
    // followed by milliseconds.
    EXPECT_EQ(recordBytes(), " ab" + bytesOf({0, 0, 0, 0}) + " -12.50" +
                                 bytesOf({12, 0, 0, 0, 0xFE, 0xFF, 0xD9, 7, 5, 17, 1}) +
                                 bytesOf({0, 0, 0, 0, 0, 0, 4, 0x40, 0xC0, 0xD9, 9, 2}) +
                                 bytesOf({0xE8, 7, 1, 31, 1, 0, 0, 0, 0xFD}) + std::string(7, '\xFF') + "\x1A");
}

TEST_F(Records, DbfBytes) {
    create(TableDataType::Dbf, everyType, {fullRow, emptyRow});
    reopen();
    // Here all values are text. An empty date becomes eight zeros, while an empty time or DateTime
    // is left blank.
    EXPECT_EQ(
        recordBytes(),
        " ab     -12.50         12    -220090517T        2.50000000009300000020240131000000001                  -3"
        "          0.00          0     000000000F        0.000000000                                             0"
        "\x1A");
}

TEST_F(Records, EveryTypeComesBack) {
    const Row extremes{
        "\xE9\xE9 \"\tz", "9999.99",           "-2147483648",         "32767", "99991231", "T", "-123456.789",
        "235959999",      "00010101000000000", "-9223372036854775808"};
    for (const TableDataType type : {TableDataType::Native, TableDataType::Dbf}) {
        create(type, everyType, {fullRow, emptyRow, extremes});
        EXPECT_EQ(read(3), extremes);
        reopen(AccessMode::Read);
        // Rows 0 and 4 lie just outside the three rows and must read as none.
        EXPECT_THAT((std::vector{read(0), read(1), read(2), read(3), read(4)}),
                    ElementsAre(Row{}, fullRow, emptyRow, extremes, Row{}));
        EXPECT_EQ(errorOf([&] { insert(fullRow); }), 881);
    }
}

TEST_F(Records, DecimalsNeverLeaveTheirColumn) {
    // A value that is too wide gives up decimals first: 999.996 rounds to 1000.00, which needs
    // seven places, and becomes "1000.0". Then the zero before the point goes, as in "-.50". What
    // still does not fit becomes the largest number that does, so 999999.5 stays "999999" instead
    // of rounding up to seven digits. A value that rounds to zero loses its minus.
    const struct {
        std::size_t width;
        int decimals;
        double value;
        const char* text;
    } cases[] = {
        {6, 2, 1.005001, "  1.01"},  {6, 2, 999.996, "1000.0"},
        {6, 2, 12345.678, " 12346"}, {4, 2, -0.5, "-.50"},
        {6, 2, -12345, "-12345"},    {6, 2, -1e37, "-99999"},
        {6, 2, 999999.5, "999999"},  {6, 2, INFINITY, "999999"},
        {3, 0, NAN, "   "},          {1, 0, -7, "0"},
        {5, 2, -0.001, " 0.00"},     {19, 9, 5e9, "5000000000.00000000"},
    };
    for (const auto& [width, decimals, value, text] : cases)
        EXPECT_EQ(FormatFixedDecimal(width, decimals, value), text);
}

TEST_F(Records, TextsAreStoredInTheTablesSetAndCutBetweenCharacters) {
    create(TableDataType::Native, {{"Name", Char, 4}, {"N", Integer}});
    data.options = NativeOptions{CharsetId::WindowsJapanese};
    reopen();
    // The multiplication sign takes one byte here but two in the Japanese set. Two of them and the
    // "a" need five bytes, so the second is dropped whole instead of being cut in half.
    insert({"a\xD7\xD7", "1"});
    // From here the text is given in the set of the table and its bytes are stored as they are,
    // except that the blanks at the end are not kept.
    data.textsInOwnCharset = true;
    insert({"\x95\x5C  ", "2"});
    EXPECT_THAT(read(1), ElementsAre("a\x81\x7E", "1"));

    data.textsInOwnCharset = false;
    // The character does not exist in the set of the caller and is shown as "_".
    EXPECT_THAT(read(2), ElementsAre("_", "2"));
    // The field now holds that "_". Marked as unchanged, it is left out of the update, and the
    // original two bytes stay in the file.
    fields[0].changed = false;
    fields[1].value.integer = 3;
    UpdateDataRecord(data, fields, 2);
    reopen();
    // The first record takes 1 + 4 + 4 = 9 bytes and is skipped.
    EXPECT_EQ(recordBytes().substr(9), bytesOf({' ', 0x95, 0x5C, 0, 0, 3, 0, 0, 0, 0x1A}));
}

TEST_F(Records, DbfNamesArePlainAndDistinct) {
    // A name must start with a letter and have at most ten. The two long names are equal after the
    // cut, so the second gives up its last letter for a number.
    create(TableDataType::Dbf, {{"_st_name", Logical}, {"Population1990", Logical}, {"Population2000", Logical}});
    CloseTableData(data);
    DescribeTableData(data, path(), fields);
    EXPECT_THAT((Row{fields[0].name, fields[1].name, fields[2].name}),
                ElementsAre("Ast_name", "Population", "Populatio2"));
}

TEST_F(Records, MemoColumnsAndDeletedRowsOfForeignFiles) {
    // A star in the first byte marks a deleted row. The memo column lies between two ordinary
    // ones, so leaving it out of the fields must not shift the column behind it.
    writeForeignFile({{"POP_1990", 'F', 5, 1}, {"NOTE", 'M', 4}, {"OK", 'L', 1}}, {"   1.5memoy", "*  2.5memoT"});
    DescribeTableData(data, path(), fields);
    reopen();
    EXPECT_TRUE(DataHasMemoFields(data));
    EXPECT_EQ(fields[0].name, "Pop_1990");
    EXPECT_THAT(read(1), ElementsAre("1.5", "T"));
    EXPECT_EQ(ReadDataRecord(data, fields, 2), RowRead::Deleted);
    EXPECT_EQ(errorOf([&] { UpdateDataRecord(data, fields, 2); }), 881);
    insert({"7", "F"});
    UpdateDataRecord(data, fields, 1);
    reopen();
    // The update keeps the memo bytes of row 1, and the deleted row stays as it was. The new row
    // gets four zero bytes in a memo column of width 4, whereas a memo column of width 10 gets
    // blanks, as the second file below shows.
    EXPECT_EQ(recordBytes(), "   7.0memoF*  2.5memoT   7.0" + std::string(4, '\0') + "F\x1A");

    writeForeignFile({{"NOTE", 'M', 10}, {"OK", 'L', 1}}, {});
    DescribeTableData(data, path(), fields);
    reopen();
    insert({"T"});
    reopen();
    EXPECT_EQ(recordBytes(), std::string(11, ' ') + "T\x1A");
}

TEST_F(Records, TheNullFloatComesBackFromADbfAsNull) {
    create(TableDataType::Dbf, {{"Depth", Float}, {"Code", Decimal, 5, 0}});
    setValues(fields, {"0", "-9999"});
    // The null is put in directly, as setValues works from texts. The -9999 beside it is an
    // ordinary number and must come back as one.
    fields[0].value = TableValue::ofReal(numericNull);
    InsertDataRecord(data, fields);
    reopen();
    ASSERT_EQ(ReadDataRecord(data, fields, 1), RowRead::Read);
    EXPECT_EQ(fields[0].value.real, numericNull);
    EXPECT_EQ(fields[1].value.real, -9999);
}

TEST_F(Records, DbfColumnsMustGoWithTheirFields) {
    // An accepted field takes the width of its column, so a Char field of 254 becomes 255. The
    // exception is the Decimal field of a shape file, which keeps its 13 although the column has
    // 10.
    const struct {
        NativeFieldDesc column;
        FieldRecord field;
        bool shapeFile;
        int width;  // 0 when refused
    } cases[] = {
        {{"A", 'C', 255}, {"A", Char, 254}, false, 255},
        {{"A", 'C', 10}, {"A", Char, 9}, false, 0},
        {{"A", 'C', 10}, {"A", Time}, false, 0},
        {{"A", 'C', 10}, {"A", Integer}, false, 10},
        {{"A", 'N', 24, 15}, {"A", Decimal, 20, 15}, false, 24},
        {{"A", 'N', 10, 2}, {"A", Decimal, 10, 3}, false, 0},
        {{"A", 'N', 10, 2}, {"A", Decimal, 13, 2}, true, 13},
        {{"A", 'N', 19, 2}, {"A", Float}, true, 19},
        {{"A", 'N', 19, 2}, {"A", Float}, false, 0},
        {{"A", 'N', 10}, {"A", Integer}, false, 0},
        {{"A", 'D', 8}, {"A", Char, 8}, false, 0},
    };
    for (const auto& [column, field, shapeFile, width] : cases) {
        writeForeignFile({column}, {});
        data.options = DbfOptions{.shapeFile = shapeFile};
        // The field is set before the file is opened, because opening compares the two and
        // corrects the width.
        fields = {field};
        EXPECT_EQ(errorOf([&] { reopen(); }), width == 0 ? 386 : 0) << column.type << column.length;
        EXPECT_EQ(width == 0 ? 0 : fields[0].width, width);
    }
    writeForeignFile({{"A", 'G', 8}}, {});
    EXPECT_EQ(errorOf([&] { DescribeTableData(data, path(), fields); }), 721);
}

TEST_F(Records, ValuesInCharacterColumnsStayInsideThem) {
    // Behind the mark come " 12", " 90503007" and " 1.25". The time has a blank in place of its
    // leading zero and is still read as 09:05:03.007.
    writeForeignFile({{"A", 'C', 3}, {"B", 'C', 9}, {"C", 'C', 5}}, {"  12 90503007 1.25"});
    fields = {{"A", Integer}, {"B", Time}, {"C", Float}};
    reopen();
    EXPECT_THAT(read(1), ElementsAre("12", "090503007", "1.25"));
    // A number that does not fit is refused, not cut, as "123" would be a different value. The
    // next insert becomes row 2, so the refused one left nothing behind.
    EXPECT_EQ(errorOf([&] { insert({"1234", "", "0"}); }), 881);
    insert({"123", "", "2.125"});
    EXPECT_THAT(read(2), ElementsAre("123", "", "2.125"));
}

TEST_F(Records, ARefusedCreationLeavesTheOldFile) {
    // The cases are too many fields, a row that is too long (16 times 254 is 4064 bytes), no field
    // at all, a text that is too wide, and a memo field.
    const std::pair<FieldList, int> cases[] = {
        {FieldList(251, {"A", Logical}), 877},
        {FieldList(16, {"A", Char, 254}), 497},
        {{}, 497},
        {{{"A", Char, 255}}, 497},
        {{{"A", Memo}}, 497},
    };
    replaceContent("old");
    data.type = TableDataType::Native;
    for (auto [wanted, error] : cases) {
        EXPECT_EQ(errorOf([&] { requireCreatable(data.type, wanted); }), error);
        EXPECT_EQ(errorOf([&] { CreateTableData(data, path(), wanted); }), error);
    }
    // The wishes are checked before the file is touched, so the old content is still there.
    EXPECT_EQ(content(), "old");

    // The header alone needs 32 + 10 * 32 + 1 = 353 bytes. Its write fails, and the half-made file
    // must not stay behind.
    const harness::FileSizeLimit limit(40);
    fields = everyType;
    EXPECT_EQ(errorOf([&] { CreateTableData(data, folder.path("new.DAT"), fields); }), 497);
    EXPECT_THAT(folder.names(), ElementsAre("t.DAT"));
}

TEST_F(Records, AccessesNestAndTransientDataGoes) {
    create(TableDataType::Transient, everyType);
    // With the access begun by create there are 301, and the insert still works although the later
    // ones were for reading only. The 302 ends below are one too many, which must do no harm.
    for (int i = 0; i < 300; ++i) BeginDataAccess(data, AccessMode::Read);
    insert(fullRow);
    for (int i = 0; i < 302; ++i) EndDataAccess(data);
    // The last end writes the row count into the header while the file is still open.
    EXPECT_EQ(platform::get32(&content()[4]), 1U);
    CloseTableData(data);
    EXPECT_THAT(folder.names(), ElementsAre());
}

TEST_F(Records, AFileCutAnywhereInventsNoRow) {
    for (const TableDataType type : {TableDataType::Native, TableDataType::Dbf}) {
        create(type, everyType, {fullRow, fullRow, fullRow});
        CloseTableData(data);
        const std::string whole = content();
        const std::size_t headerLength = platform::get16(&whole[8]);
        for (std::size_t length = 0; length < whole.size(); ++length) {
            replaceContent(whole.substr(0, length));
            ASSERT_EQ(errorOf([&] { reopen(AccessMode::Read); }), length >= headerLength ? 0 : 386) << length;
            if (length < headerLength) continue;
            // Only whole records count, whatever the header says. For the native file the header
            // takes 353 bytes and a record 53, so a file cut to 458 bytes has 105 left and holds
            // one row.
            ASSERT_EQ(data.rowCount, (length - headerLength) / platform::get16(&whole[10]));
            for (int row = 1; row <= 3; ++row) EXPECT_EQ(read(row), row <= data.rowCount ? fullRow : Row{});
        }
    }
}

TEST_F(Records, DamagedFilesAreRefusedOrRead) {
    // The fixed seed makes a failure come back at the same byte.
    std::mt19937 random(1);
    for (const TableDataType type : {TableDataType::Native, TableDataType::Dbf}) {
        create(type, everyType, {fullRow, fullRow});
        CloseTableData(data);
        const std::string whole = content();
        for (std::size_t at = 0; at < whole.size(); ++at) {
            std::string damaged = whole;
            damaged[at] = static_cast<char>(random());
            replaceContent(damaged);
            // A file opened before may have changed the fields, so every attempt starts from the
            // same list.
            fields = everyType;
            const int error = errorOf([&] { reopen(AccessMode::Read); });
            ASSERT_TRUE(error == 0 || error == 386) << at;
            if (error != 0) continue;
            ASSERT_LE(data.rowCount, 2);
            for (int row = 1; row <= data.rowCount; ++row)
                EXPECT_NE(ReadDataRecord(data, fields, row), RowRead::Failed);
        }
    }
}

TEST_F(Records, UntilTheCloseTheFileCountsTheRowsItHad) {
    create(TableDataType::Native, everyType, {fullRow, fullRow});
    CloseTableData(data);
    // Ten bytes less cut into the second row, so one whole row is left while the header still
    // counts two.
    replaceContent(content().substr(0, content().size() - 10));
    reopen();
    // These are far more than half a million bytes, meant to reach the file in part before any
    // close.
    for (int i = 0; i < 10000; ++i) insert(emptyRow);

    // The argument is read before replaceContent closes the data. The file therefore ends up as it
    // was in the middle of the work, as if the program had been killed.
    replaceContent(content());
    reopen();
    EXPECT_EQ(data.rowCount, 1);
    insert(emptyRow);
    reopen();
    // The new row follows the one that counted, so two records and the end mark make up the rest
    // of the file. Nothing of the 10000 rows may remain behind them.
    EXPECT_EQ(recordBytes().size(), 2U * platform::get16(&content()[10]) + 1);
}

TEST_F(Records, AFullDiskRefusesRowsButLosesNone) {
    for (const std::uint64_t room : {100, 5000, 400'000}) {
        create(TableDataType::Native, {{"N", Integer}, {"Pad", Char, 100}});
        const harness::FileSizeLimit limit(room);
        int accepted = 0;
        const auto fill = [&] {
            // The count goes up after an insert that worked, so it is the number of accepted rows
            // when the error ends the loop.
            for (; true; ++accepted) insert({std::to_string(accepted + 1), ""});
        };
        EXPECT_EQ(errorOf(fill), 881);
        // The header takes 97 bytes and the end mark 1, a record 1 + 4 + 100 = 105. A limit of 100
        // leaves room for no row, 5000 for 46 and 400,000 for 3808. The end mark is counted from
        // the start, so the close still fits.
        EXPECT_EQ(accepted, (room - 98) / 105);
        reopen();
        ASSERT_EQ(data.rowCount, accepted);
        for (int row = 1; row <= accepted; ++row) ASSERT_THAT(read(row), ElementsAre(std::to_string(row), ""));
    }
}

TEST_F(Records, AFailedWriteIsTriedAgainOrReported) {
    create(TableDataType::Native, everyType, {fullRow, fullRow});
    {
        // The header is longer than 100 bytes, so no record can be written. The rows must stay in
        // memory until the limit is gone.
        const harness::FileSizeLimit limit(100);
        EXPECT_EQ(errorOf([&] { CommitDataRecords(data); }), 881);
    }
    insert(emptyRow);
    reopen();
    insert(emptyRow);
    {
        const harness::FileSizeLimit limit(100);
        // The fields still hold the empty row, but the failed update must leave row 1 as it was.
        EXPECT_EQ(errorOf([&] { UpdateDataRecord(data, fields, 1); }), 881);
        // The fourth row was accepted and is now lost, so the close has to report it.
        EXPECT_EQ(errorOf([&] { CloseTableData(data); }), 881);
    }
    reopen();
    EXPECT_THAT((std::vector{read(1), read(2), read(3), read(4)}), ElementsAre(fullRow, fullRow, emptyRow, Row{}));
}

TEST_F(Records, ReadsAndWritesInAnyOrderMatchAList) {
    create(TableDataType::Native, {{"N", Integer}, {"Pad", Char, 250}});
    std::mt19937 random(2);
    std::vector<std::string> expected;
    int row = 0;
    for (int step = 0; step < 40000; ++step) {
        const std::string number = std::to_string(step);
        if (expected.empty() || random() % 8 == 0) {
            insert({number, ""});
            expected.push_back(number);
        }
        // Mostly this moves on by one row and from the last back to the first: with ten rows, 7
        // leads to 8 and 10 to 1. About once in 500 steps it jumps anywhere.
        row = static_cast<int>((random() % 500 == 0 ? random() : row) % expected.size()) + 1;
        ASSERT_EQ(read(row).at(0), expected[row - 1]);
        if (random() % 8 == 0) {
            // The changed row is one to five places ahead, so the reader soon comes across it and
            // would notice stale bytes.
            const auto changed = static_cast<int>((row + random() % 5) % expected.size()) + 1;
            setValues(fields, {number, ""});
            UpdateDataRecord(data, fields, changed);
            expected[changed - 1] = number;
        }
        // This happens at steps 0, 15000 and 30000, so rows are also compared after a trip through
        // the file.
        if (step % 15000 == 0) reopen();
    }
}

}  // namespace
}  // namespace tabrix
