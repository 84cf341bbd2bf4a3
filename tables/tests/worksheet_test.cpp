/*
 * Reads spreadsheet files as tables and checks the fields, rows and refusals that come out. The
 * sheets are either stored files, fetched with foreignFile, or are put together record by record
 * with the helpers of the sheets namespace. Most tests pass such bytes and a clause to
 * tableOfBytes and compare layoutOf and rowsOf with plain text, or take the error number from
 * refusalOf. One test goes through the handle calls instead, on a file registered without a
 * clause.
 */
#include "platform/text.h"
#include "tables/tests/foreign_fixture.h"
#include "tables/tests/sample_sheets.h"

namespace tabrix {
namespace {

using namespace sheets;
using testing::ElementsAre;
using Worksheets = ForeignFixture;

const std::string excel = R"("XLS")";
const std::string lotus = R"("WKS")";

// Starts with a space because it is appended to the type in excel or lotus, or to Titles.
std::string range(const std::string& text) {
    return " Range " + QuoteText(text);
}

std::string titled(const std::string& text) {
    return " Titles" + range(text);
}

// Titles come from the row above the range: A2:E4 gives three rows and takes the names from row 1.
// The range r2c1:R3C5 is A2:E3 in row and column numbers, and names are found in either case.
TEST_F(Worksheets, OfOtherWritersGiveTheirFieldsAndRows) {
    const std::string start = "Name Char (5), Depth Float, Yield Float, Drilled ";
    const auto wells = [](const Lines& days, const std::string& yes, const std::string& no) {
        return Lines{"Alder|120|1.5|" + days[0] + '|' + yes, "Birch|-3|52.1234567|" + days[1] + '|' + no,
                     "Cedar|70000|0|" + days[2] + '|' + yes};
    };
    // The same three days as serial numbers and as dates. Which of them a case expects depends on
    // whether the column is read as Date or stays a number. Serial 61 is 1 March 1900, since the
    // numbering counts a 29 February in that year.
    const Lines serials{"36526", "43890", "61"};
    const Lines dates{"20000101", "20200229", "19000301"};
    const std::string formulas = "Place Char (6), Level Float, Twice Float, Label Char (7), High Logical";
    const Lines results{"north|1.5|3|north!|T", "Zürich|-2.25|-4.5|Zürich!|F"};
    const Lines tail{"68|34", "69|34.5", "70|35"};
    const struct {
        std::string file, clause, layout;
        Lines rows;
    } cases[] = {
        {"biff2.xls", excel + titled("A2:E4"), start + "Integer, Active Logical", wells(serials, "T", "F")},
        {"biff8_labels.xls", excel + titled("A2:E4"), start + "Date, Active Logical", wells(dates, "T", "F")},
        {"wells.wk1", lotus + titled("A2:E4"), start + "Date, Active Char (5)", wells(dates, "TRUE", "FALSE")},
        {"wells.wk3", lotus + titled("A2..E4"), start + "Float, Active Char (5)", wells(serials, "TRUE", "FALSE")},
        {"wells.wk3", lotus + titled("B:A2..B:B3"), "Place Char (5), Level Float", {"north|1.5", "east|-2.25"}},
        {"biff8_strings.xls",
         excel + titled("A2:I4"),
         "Name Char (7), Depth Float, Yield Float, Drilled Date, Start Time, Seen DateTime, Zip Char (5), Active "
         "Logical, Mixed Char (10)",
         {"Alder|120|1.5|20000101|000200000|20010203040506000|02134|T|5",
          "Mühle €|-3|52.1234567|20200229|120000000|20090706000200000|12345|F|n/a",
          "Cedar|70000|0|19000301|235959000|19991231235959000|00007|T|"}},
        {"biff5_names.xls", excel + titled("A2:E3"), formulas, results},
        {"biff8_names.xls", excel + titled("r2c1:R3C5"), formulas, results},
        {"biff5_names.xls", excel + range("Tail"), "B Float, C Float", tail},
        {"biff8_names.xls", excel + range("tail"), "B Float, C Float", tail},
        {"biff5_names.xls", excel + titled("Series!B4:C5"), "N Float, Half Float", {"1|0.5", "2|1"}},
    };
    for (const auto& [file, clause, layout, rows] : cases) {
        Table table = tableOfBytes(foreignFile(file), clause);
        EXPECT_EQ(layoutOf(table), layout) << file;
        EXPECT_EQ(rowsOf(table), rows) << file;
    }
    // A sheet name alone takes the whole sheet from its first row and column. The numbers start
    // with 1 in B4, so 70, the last one in Tail, fits row 73, and the empty column A counts as a
    // field.
    const Table series = tableOfBytes(foreignFile("biff8_names.xls"), excel + range("Series"));
    EXPECT_EQ(std::pair(series.fieldCount(), series.rowCount()), std::pair(3, 73));
}

TEST_F(Worksheets, KeepTheDigitsOfNumbersAmongTexts) {
    // One text makes the whole column Char, so the numbers are written out with all their digits.
    // The width of 14 is that of -1234567890.25.
    const std::string cells = label(0, 0, "n/a") + number(1, 0, 151.2093456) + number(2, 0, -1234567890.25);
    Table table = tableOfBytes(biff(3, cells), excel);
    EXPECT_EQ(layoutOf(table), "A Char (14)");
    EXPECT_THAT(rowsOf(table), ElementsAre("n/a", "151.2093456", "-1234567890.25"));
}

TEST_F(Worksheets, JoinSharedStringsOverRecords) {
    // The forty texts of 150 characters need about 9000 bytes if é takes one byte and € two. That
    // is more than the 8224 bytes a BIFF8 record can hold, so the string table has to run on into
    // a further record.
    const Lines rows = rowsOf(tableOfBytes(foreignFile("biff8_strings.xls"), excel + range("Texts")));
    ASSERT_EQ(rows.size(), 40U);
    for (int n = 1; n <= 40; ++n) {
        std::string expected = platform::formatted("%d|%02d", n, n);
        for (int i = 0; i < 148; ++i) expected += n % 2 == 1 ? "é" : "€";
        EXPECT_EQ(rows[n - 1], expected);
    }
    // The second half is wide, and the runs of the first string are split too.
    const std::string table =
        record(0xFC, 2U, 2U, 3, Byte{8}, 1, "ab") + record(0x3C, Byte{1}, 0x20AC, 0) + record(0x3C, 0, 1, Byte{0}, "c");
    // The first string has three characters: "ab" in single bytes, then € behind the new width
    // flag of the next record. Its one run takes four bytes, two at the end of that record and two
    // at the start of the third, where no flag byte stands because no characters are continued.
    EXPECT_THAT(rowsOf(tableOfBytes(biff8(table, record(0xFD, 0, 0, 0, 0U) + record(0xFD, 0, 1, 0, 1U)), excel)),
                ElementsAre("ab€|c"));
}

// Without Titles the title row counts as data, which makes four rows and lets row 1 read as the
// field names. Renaming keeps the extension and the bytes, and the handle stays usable. Deleting
// empties the folder for the next pass.
TEST_F(Worksheets, AreRegisteredWholeAndNeverWritten) {
    const struct {
        std::string file;
        int type, version;
    } cases[] = {{"biff2.xls", 4, 300}, {"biff8_labels.xls", 4, 450}, {"wells.wk1", 2, 300}, {"wells.wk3", 2, 300}};
    for (const auto& [file, type, version] : cases) {
        const std::string path = folder.write(file, foreignFile(file));
        const TbxlHandle handle = TbxlRegisterTable(nullptr, path.c_str(), type);
        int found[3] = {};
        ASSERT_TRUE(TbxlGetTableType(handle, &found[0], &found[1]) && TbxlGetRowCount(handle, &found[2])) << file;
        EXPECT_THAT(found, ElementsAre(version, type, 4));
        EXPECT_EQ(errorOf(TbxlInsertRow(handle, "a", nullptr, found)), 881);
        EXPECT_EQ(errorOf(TbxlUpdateRow(handle, 1, "a", nullptr)), 881);
        EXPECT_EQ(readText(handle, 0), "error 1925");

        ASSERT_TRUE(TbxlRenameTable(handle, "moved"));
        EXPECT_EQ(readText(handle, 1), "\"Name\"\t\"Depth\"\t\"Yield\"\t\"Drilled\"\t\"Active\"");
        EXPECT_EQ(folder.read("moved" + platform::splitPath(file).extension), foreignFile(file));
        ASSERT_TRUE(TbxlDeleteTable(handle));
        EXPECT_THAT(folder.names(), testing::IsEmpty());
    }
}

// An error of 0 means that the clause is accepted. Column IP is number 9 * 26 + 16 = 250 and still
// fits, while IQ, the 251st, is refused. Record 0x2F marks an encrypted workbook.
TEST_F(Worksheets, RefuseWithTheirNumbers) {
    const std::string book = foreignFile("biff8_names.xls");
    std::string manyRuns;
    for (int row = 0; row < 128; ++row) manyRuns += record(19, 0, row, zeros(4 * 256));
    const struct {
        std::string bytes, clause;
        int error;
    } cases[] = {
        {foreignFile("container.xls"), excel, 521},
        {book, lotus, 522},
        {biff(4, record(0x86) + record(0x2F, 0, 0)), excel, 876},
        {wk3(0, 0, record(2, zeros(16))), lotus, 876},
        {biff8("", record(0x0200, 0U, 70000U, 0, 1, 0)), excel, 521},
        {biff8("", record(0xFD, 0, 0, 0, 5U)), excel, 521},
        {biff(3, ""), excel, 732},
        {book, excel + range("Series!B3"), 528},
        {book, excel + range("Other!A1:B2"), 528},
        {book, excel + range("A0:B2"), 528},
        {book, excel + range("A1:B99999999999"), 528},
        {book, excel + range("A1:IP1"), 0},
        {book, excel + range("A1:IQ1"), 529},
        {book, excel + range("C1:B2"), 732},
        {wk3(0, 0, ""), lotus + range("D:A1..D:C10"), 528},
        {wk3(0, 0, ""), lotus + range("A:A1..B:C10"), 584},
        {wk3(0, 0, manyRuns), lotus, 585},
        {wks(""), lotus + range("C1..B2"), 529},
        {wks(record(6, -1, 0, 0, 0)), lotus, 529},
    };
    for (const auto& [bytes, clause, error] : cases) EXPECT_EQ(refusalOf(bytes, clause), error) << clause;

    tableOfBytes(book, excel + range("A2:E3"));
    replaceIn("t.TAB", "A2:E3", "A2:D3");
    // With equal times neither file is newer than the other, so the refusal has to come from the
    // range, which now names four columns where the table was made with five.
    for (const char* file : {"data", "t.TAB"}) setModTime(folder.path(file), 1000);
    EXPECT_EQ(errorOf([&] { Table::open(folder.path("t.TAB")); }), 530);
}

// Each cell spells its row and column, so 21|22 is row 2, columns 1 and 2, and the expected rows
// show directly which area a name led to.
TEST_F(Worksheets, EvaluateTheFormulasOfNames) {
    const std::pair<std::string, Lines> usable[] = {{"Top", {"11|12|13", "21|22|23"}},
                                                    {"Both", {"13", "23"}},
                                                    {"Span", {"21|22", "31|32"}},
                                                    {"Joined", {"12|13", "22|23"}},
                                                    {"B2", {"22"}}};
    for (const auto& [text, rows] : usable)
        EXPECT_EQ(rowsOf(tableOfBytes(biff3WithNames(), excel + range(text))), rows);
    for (const char* text : {"Ping", "Two", "Short"})
        EXPECT_EQ(refusalOf(biff3WithNames(), excel + range(text)), 528) << text;
    EXPECT_EQ(refusalOf(biff3WithNames(), excel + range("Apart")), 732);
}

// Day 1 is 1 January 1900, or 2 January 1904 with date mode 1. A time just short of midnight
// rounds up into the next day, and a number too large for a date gives an empty value. Letters in
// brackets, in quotes or behind a backslash don't make a format a date. Five zeros turn whole
// numbers into padded text, but six zeros don't, and 999.5 stays as it is.
TEST_F(Worksheets, ReadNumbersByTheirFormats) {
    const struct {
        std::string format;
        double number;
        std::string text;
        int dateMode = 0;
    } cases[] = {
        {"d/m/yy", 1, "19000101"},
        {"YYYY", 59, "19000228"},
        {"d-mmm", 61, "19000301"},
        {"d-mmm", 1, "19040102", 1},
        {"d-mmm", 1e300, ""},
        {"d h:mm", 40000.99999999999, "20090707000000000"},
        {"mm:ss", 0.25 + 1.5 / 86400, "060001500"},
        {R"([Red]0" days"\h)", 40000, "40000"},
        {"00000", 9999, "09999"},
        {"00000", 999.5, "999.5"},
        {"000000", 12, "12"},
        {"0.00000", 8.1234567, "8.1234567"},
    };
    for (const int level : {3, 4}) {
        for (const auto& [pattern, value, text, dateMode] : cases) {
            // The last argument of number picks the format by its position, so General has to come
            // first for the pattern to be number 1.
            const std::string file = biff(level, record(0x22, dateMode) + format(level, 0, "General") +
                                                     format(level, 1, pattern) + number(0, 0, value, 1));
            EXPECT_THAT(rowsOf(tableOfBytes(file, excel)), ElementsAre(text)) << pattern;
        }
    }
}

// Most minutes are no exact binary fraction of a day, so a reader that cut instead of rounding
// would give some of them as 59.999 seconds of the minute before. The day 40000 is dropped because
// the format shows only a time.
TEST_F(Worksheets, GiveBackEveryMinuteOfADay) {
    std::string cells = format(4, 0, "h:mm");
    Lines expected;
    for (int minute = 0; minute < 1440; ++minute) {
        cells += number(minute, 0, 40000 + minute / 1440.0);
        expected.push_back(platform::formatted("%02d%02d00000", minute / 60, minute % 60));
    }
    EXPECT_EQ(rowsOf(tableOfBytes(biff(4, cells), excel)), expected);
}

TEST_F(Worksheets, MergeTheTypesOfAColumn) {
    const std::string file =
        biff(3, record(0x0F, 0) + record(0x42, 850) + format(3, 0, "0") + format(3, 1, "d") + format(3, 2, "h") +
                    number(0, 0, 12.5) + label(0, 1, "") + number(1, 0, 36526, 1) + number(1, 1, 36526, 1) +
                    number(1, 2, 1.23456e-5) + record(0x0205, 1, 3, 0, 1) + number(2, 0, 36526.5, 2) + number(2, 1, 2) +
                    label(2, 2, "\x81") + record(2, 2, 3, zeros(3), 5));
    // A date with a date and time gives DateTime. A date with a plain number gives Float, and the
    // date then becomes the number 20000101. Texts win over numbers, with 1.23456e-05 setting the
    // width of 11, and a column without cells is Char (1). Byte 0x81 is ü in code page 850, which
    // record 0x42 sets.
    Table table = tableOfBytes(file, excel + titled("A2:E3"));
    EXPECT_EQ(layoutOf(table), "_12_5 DateTime, C1 Float, C2 Char (11), C3 Char (11), C4 Char (1)");
    EXPECT_EQ(rowsOf(table)[0], "20000101000000000|20000101|1.23456e-05|T|");
    EXPECT_THAT(rowsOf(table)[1], testing::EndsWith("120000000|2|ü|5|"));
}

TEST_F(Worksheets, TellCellsFromTheRecordsAroundThem) {
    // The 0xFFFF at the end says that the formula result is no number. Here it is a text, which
    // follows in record 0x0207, and another record may stand between the two.
    const std::string textResult = bytes(0, 0, 0, 0xFFFF);
    // An embedded chart has its own start and end records. Its 99 in the sixth column must not
    // widen the table.
    const std::string chart = record(0x0809, 0x0600, 0x20, zeros(12)) + number(0, 5, 99) + record(0x0A);
    const std::string cells = record(6, 0, 0, 0, textResult, zeros(8)) + record(0x04BC, zeros(10)) +
                              record(0x0207, 1, Byte{1}, 0x20AC) +
                              record(0xBD, 0, 1, 0, std::uint32_t(-1234 * 4 + 3), 0, 0x3FF80000U, 2) +
                              record(6, 0, 3, 0, 2, 7, 0, 0xFFFF, zeros(8)) + chart;
    // In packed numbers bit 1 means an integer and bit 0 a division by 100, so -1234 * 4 + 3 is
    // -12.34, and 0x3FF80000 is the upper half of the double 1.5. The formula with an error result
    // gives an empty value, and the zeros behind the last record are ignored.
    EXPECT_THAT(rowsOf(tableOfBytes(biff8("", cells) + zeros(100), excel)), ElementsAre("€|-12.34|1.5|"));
}

TEST_F(Worksheets, OfLotusHaveTitleRowsNamesAndFormats) {
    Table early = tableOfBytes(wksWithEverything(), lotus + " Titles");
    EXPECT_EQ(layoutOf(early), "Day Date, _12_5 Decimal (10, 3), C Date, D Float, E Char (12), F Char (9)");
    EXPECT_THAT(rowsOf(early), ElementsAre("19000228|-7.000|19991231|0|sum|1", "19000301|2.125||0||x"));
    // The next call of tableOfBytes works with the same file names, so the table is closed first.
    early.close();
    EXPECT_THAT(rowsOf(tableOfBytes(wksWithEverything(), lotus + range("costs"))), ElementsAre("-7.000", "2.125"));

    Table late = tableOfBytes(wk3WithEverything(), lotus + range("Entire Worksheet B"));
    EXPECT_EQ(layoutOf(late), "A Date, B Date, C Decimal (10, 3), D Float, E Char (5)");
    EXPECT_THAT(rowsOf(late), ElementsAre("19000301|20000101|61.700|-3|Mühle", "19000228||-2.500|0|sum"));
    late.close();
    EXPECT_THAT(rowsOf(tableOfBytes(wk3WithEverything(), lotus + range("Days"))),
                ElementsAre("19000301|20000101", "19000228|"));
}

}  // namespace
}  // namespace tabrix
