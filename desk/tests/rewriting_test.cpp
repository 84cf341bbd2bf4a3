// Alter, Commit and Pack write a table anew. Nothing that it holds may get lost on the way.
#include <filesystem>

#include "desk/tests/desk_fixture.h"
#include "platform/file.h"
#include "platform/path.h"
#include "tables/definition/definition.h"
#include "tables/foreign_files.h"
#include "tables/geo/objects.h"
#include "tables/records/native_data_file.h"

namespace desk {
namespace {

namespace made = tabrix::samples;
using made::rowTexts;
using tabrix::makeFieldInfo;
using tabrix::TbxlObject;
using tabrix::TbxlObjectType;
using testing::ElementsAre;
using testing::HasSubstr;

// Tests lay out files in the folder, send statements through run, or through host.tryRun where a
// refusal is expected, and read the result back from disk where the open table might still know
// what its files have lost.
class Rewriting : public EmptyDesk {
protected:
    // Two points whose only column, Value, holds 12.5 and 14. Row texts in the tests below count
    // on these numbers and on their order.
    std::string wells() { return made::writePointTable(folder.path("wells.tab"), {{0, 0, 12.5}, {10, 5, 14}}); }

    /// A dBASE file from elsewhere.
    std::string writeDbase(const std::string& name, const std::vector<tabrix::NativeFieldDesc>& columns,
                           const std::vector<std::string>& rows = {"7memo"}) {
        // Rows are given as the bare bytes of a record, without the deletion mark. A blank in
        // front marks the row as live, and the record is then padded or cut to the length in the
        // header: with one column N of width 1 that length is 2, so the default "7memo" is stored
        // as " 7".
        tabrix::FileId file = tabrix::RegisterFile(folder.path(name));
        tabrix::NativeDataFile::create(file, columns);
        const auto data = tabrix::NativeDataFile::open(file, tabrix::AccessMode::Update);
        for (const std::string& row : rows) {
            std::string record = ' ' + row;
            record.resize(data->recordLength(), ' ');
            data->append(record.data());
        }
        data->close();
        return file.path();
    }

    // Writes the definition by hand, so that it can disagree with the data file beside it. The
    // clauses stand before the fields, the ending behind them, and the one field is always N.
    std::string define(const std::string& clauses, const std::string& ending = "") {
        return folder.write("t.tab", "!table\n!version 300\n!charset WindowsLatin1\n\nDefinition Table\n" + clauses +
                                         "\n  Fields 1\n    N Decimal (1, 0) ;\n" + ending);
    }

    // Maps each name to its bytes, so comparing two of these maps finds a file that was added,
    // removed or altered.
    std::map<std::string, std::string> files() const {
        std::map<std::string, std::string> contents;
        for (const std::string& name : folder.names()) contents[name] = folder.read(name);
        return contents;
    }

    // The path must be that of t.tab, because the statements address the table as t. Closing it at
    // the end lets the next call define another t.
    void expectReadOnly(const std::string& path) {
        open(path);
        // Taken after opening, so that only what the refused Alter does to the files can make a
        // difference.
        const auto before = files();
        EXPECT_EQ(eval("TableInfo(0,6)"), "T") << folder.read("t.tab");
        EXPECT_FALSE(host.tryRun("Alter Table t (Add Depth Float)"));
        EXPECT_TRUE(files() == before);
        run("Close Table t");
    }
};

TEST_F(Rewriting, KeepsValuesOfEveryType) {
    using enum FieldType;
    for (const int kind : {tabrix::nativeKind, tabrix::dbaseKind}) {
        // These values break easily. 9007199254740993 is 2^53 + 1, which a double would round to
        // 9007199254740992, and the decimal needs fifteen digits. The text begins with a blank and
        // holds a quote and a letter outside ASCII. The second row is left empty in all columns.
        const std::string path = made::writePlainTable(
            folder.path("kind" + std::to_string(kind) + ".tab"),
            {makeFieldInfo("A_rather_long_name", Char, 8), makeFieldInfo("D", Decimal, 18, 6),
             makeFieldInfo("I", Integer), makeFieldInfo("S", Smallint), makeFieldInfo("L", LargeInt),
             makeFieldInfo("F", Float), makeFieldInfo("B", Logical), makeFieldInfo("Day", Date),
             makeFieldInfo("Hour", Time), makeFieldInfo("Moment", DateTime)},
            {"\" \xE4\"\"b\"\t-123456789.000001\t-2147483647\t32767\t9007199254740993\t0.1\tT\t19991231\t235959999\t"
             "20240229010203004",
             ""},
            kind);
        // The measure is what the table reads as before the change, so each kind is compared with
        // itself. An empty Integer is shown as 0, hence the "\t0" for the new column.
        std::vector<std::string> expected = rowTexts(path);
        for (std::string& row : expected) row += "\t0";
        run("Alter Table " + open(path) + " (Add Depth Integer)");
        EXPECT_EQ(rowTexts(path), expected);
        // The name has 18 letters, while the header of a dBASE file has room for ten. For that
        // kind it can survive only through the definition.
        EXPECT_EQ(eval("ColumnInfo(0,Col1,1)"), "A_rather_long_name");
    }
}

TEST_F(Rewriting, KeepsObjectsOfEveryType) {
    const tabrix::TbxlRect box{500001.37, 5500002.11, 500030.9, 5500041.3};
    const Pen pen{3, 5, 0, 0x123456};
    const Brush brush{7, 0x654321, 0x111111, 0};
    // Records below point into these nodes and into the sections without owning them, so both must
    // live until the writer has taken the last record.
    const Path nodes{{box.xMin, box.yMin}, {box.xMax, box.yMin}, {box.xMax, box.yMax}};
    const tabrix::TbxlSection sections[] = {{3, nodes.data()}, {3, nodes.data()}};
    std::vector<TbxlObject> records;
    // The reference is good only until the next call, which may move the records to a larger
    // block. Each object is therefore filled in the statement that adds it.
    const auto add = [&](TbxlObjectType type) -> TbxlObject& {
        records.emplace_back().type = type;
        return records.back();
    };
    using enum TbxlObjectType;
    add(None);
    // This symbol and the next differ in their place and in the name of their font. Should the
    // rewriting mix up or merge the fonts, the comparison by row would show it.
    add(FontPoint).point = {nodes[0], {.font = {65, 255, 12, "Signs", 1, 33.3}}};
    add(FontPoint).point = {nodes[1], {.font = {65, 255, 12, "Others", 1, 33.3}}};
    add(BitmapPoint).point = {nodes[0], {.bitmap = {"pin.bmp", 255, 12, 1}}};
    add(Line).line = {nodes[2], nodes[0], pen};
    add(Arc).arc = {box, 300, 45.5, pen};
    add(Polyline).polyline = {3, tabrix::smoothPolylineFlag, pen, nodes.data()};
    add(MultiPolyline).multiPolyline = {2, 0, pen, {}, sections};
    add(Region).region = {1, pen, brush, {500029, 5500004}, sections};
    add(Text).text = {box, nodes[1], pen, 30, 0x25, {3, 1, 0, 1, "Serif", 255, 65280, 1}, "Z\xFCrich\nSee"};
    add(Ellipse).rectangle = {box, pen, brush};
    add(RoundedRectangle).roundedRectangle = {box, 3.3, 7.7, pen, brush};
    const tabrix::TbxlMultipointObject spots{Point, {.vector = {35, 255, 9}}, {}, 3, nodes.data()};
    add(Multipoint).multipoint = spots;
    add(Collection).collection = {spots, {2, 0, pen, {}, sections}, {1, pen, brush, {}, sections}};

    const std::string path = folder.path("all.tab");
    tabrix::RowWriter writer(path,
                             {{makeFieldInfo("N", FieldType::Integer)},
                              made::coordSysOf(R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)")});
    for (const TbxlObject& record : records) writer.add({1}, &record);
    writer.finish();

    const TableRef table = desk.session.tables.open(path);
    // A copy, because the table's own contents are those after the Alter once it has run. As both
    // sides have been read from a file, rounding by the first writing does not count as a loss.
    const ObjectSet before = *table->contents().objects;
    run("Alter Table all (Add Depth Float)");
    EXPECT_EQ(clauseOf(table->system()), clauseOf(before.system()));
    for (int row = 1; row <= std::ssize(records); ++row) {
        EXPECT_TRUE(table->contents().objects->object(row) == before.object(row)) << "row " << row;
    }
}

/// A tool adds a column and has an engine fill it. Should it be killed in between, no zeros pass for heights.
TEST_F(Rewriting, ANewColumnOfNumbersIsEmpty) {
    const std::string path = wells();
    run("Alter Table " + open(path) + " (Add Height Float)");
    // A second opening reads what is on disk. Asking for the number matters too: it gives nullopt
    // for an empty field, which a printed row cannot always tell from a real value.
    tabrix::Table table = tabrix::Table::open(path);
    for (int row = 1; row <= 2; ++row) {
        ASSERT_TRUE(table.fetch(row));
        EXPECT_EQ(table.number(table.fieldCount()), std::nullopt);
    }
}

/// A place without a height is no place at sea level.
TEST_F(Rewriting, ANewRowIsEmptyWhereItWasGivenNoNumber) {
    const std::string path = wells();
    open(path);
    // The point is the only thing given, so Value stays unset in row 3. The Set CoordSys before it
    // makes 5, 5 count in the system of the table.
    run("Set CoordSys Table wells Insert Into wells(obj) Values (CreatePoint(5, 5)) Commit Table wells");
    tabrix::Table table = tabrix::Table::open(path);
    ASSERT_TRUE(table.fetch(3));
    EXPECT_EQ(table.number(1), std::nullopt);
}

TEST_F(Rewriting, KeepsTheDescription) {
    const std::string path = wells();
    tabrix::TableDefinition definition = tabrix::ReadDefinition(path);
    definition.description = "Drilled in 1998";
    tabrix::WriteTableDefinition(definition, path);
    run("Alter Table " + open(path) + " (Add Depth Float)");
    EXPECT_EQ(tabrix::ReadDefinition(path).description, "Drilled in 1998");
}

TEST_F(Rewriting, KeepsWhatAToolHasWrittenSinceTheTableWasOpened) {
    const std::string path = wells();
    open(path);
    // The desk has the table open, without edits of its own, while this second handle changes row
    // 1. Were the Alter to write the rows as they were at opening, 12.5 would come back in place
    // of 99.
    tabrix::Table tool = tabrix::Table::open(path, tabrix::updateMode);
    tool.setValue(1, 1, 99);
    tool.close();
    run("Alter Table wells (Add Depth Integer)");
    EXPECT_THAT(rowTexts(path), ElementsAre("99\t0", "14\t0"));
}

TEST_F(Rewriting, KeepsWhatSomebodyHasWrittenIntoTheDefinitionSinceThen) {
    const std::string path = wells();
    open(path);
    tabrix::TableDefinition definition = tabrix::ReadDefinition(path);
    // Only the definition changes here, from Value to Zinc, and the data stay as they are. The
    // Alter has to start from the definition on disk, or the old name would return.
    definition.fields[0].name = "Zinc";
    tabrix::WriteTableDefinition(definition, path);
    run("Alter Table wells (Add Depth Integer)");
    EXPECT_EQ(eval("ColumnInfo(wells,Col1,1)"), "Zinc");
    EXPECT_THAT(rowTexts(path), ElementsAre("12.5\t0", "14\t0"));
}

TEST_F(Rewriting, PackingDropsDeletedRowsAndLeavesEachObjectWithItsRow) {
    const std::string path = wells();
    const std::string dataPath = platform::resolvePath(folder.path("wells.dat"));
    std::string data = platform::readWholeFile(dataPath);
    // One byte for the deletion mark and eight for the Float.
    constexpr std::size_t recordLength = 9;
    // Counts back from the end to the mark of the first row. With a header of H bytes, two rows
    // and the end mark, the size is H + 18 + 1; taking off 1 and 18 leaves H. The comparison
    // yields 0 where there is no end mark.
    data[data.size() - (data.back() == '\x1A') - 2 * recordLength] = tabrix::NativeDataFile::deletedMark;
    platform::writeWholeFile(dataPath, data);

    open(path);
    // The table is selected from, mapped and browsed while it is packed, so whatever refers to its
    // rows by number has to cope with row 2 becoming row 1.
    run("Select * From wells Map From wells Browse * From wells Pack Table wells Data Graphic");
    EXPECT_THAT(rowTexts(path), ElementsAre("14"));
    run("Set CoordSys Table wells Fetch Rec 1 From wells");
    // Three answers in one text: 1 row is left, 0 rows are selected, and 5 is the y of the point
    // at (10, 5). A 0 at the end would mean that the remaining row had got the object of the
    // deleted one.
    EXPECT_EQ(eval("TableInfo(wells,8) & SelectionInfo(3) & ObjectGeography(wells.obj,2)"), "105");
}

TEST_F(Rewriting, IsRefusedWhereItWouldLoseOrReplaceSomething) {
    const std::string charset = R"( Charset "WindowsLatin1")";
    // The definition lists N alone, while the file also has a memo column. Writing the table from
    // its definition would drop that column.
    writeDbase("t.dbf", {{"N", 'N', 1}, {"NOTE", 'M', 4}});
    expectReadOnly(define("Type DBF" + charset));

    // Here the data lie in a file with another base name than the table.
    writeDbase("survey.dbf", {{"N", 'N', 1}});
    expectReadOnly(define("File \"survey.dbf\" Type DBF" + charset));

    writeDbase("t.dbf", {{"N", 'N', 1}});
    expectReadOnly(define("Type SHAPEFILE" + charset));
    expectReadOnly(define("Type DBF" + charset, "ReadOnly\n"));

    // This also writes a t.tab of its own, which define then replaces. What stays is a native data
    // file under a definition of another type.
    made::writePlainTable(folder.path("t.tab"), {makeFieldInfo("N", FieldType::Decimal, 1)}, {"7"});
    expectReadOnly(define("Type LINKED" + charset));
    open(folder.path("t.tab"));
    EXPECT_EQ(eval("TableInfo(0,3)"), "5");
}

TEST_F(Rewriting, AColumnIsAddedOnlyUnderTheNameThatWasAskedFor) {
    run("Alter Table " + open(wells()) + " (Add Depth Float)");
    // Col1 and RowID already mean something in a statement, the third name holds a blank, and the
    // fourth has 37 letters. Taking any of them in a changed form would leave the caller with a
    // column it cannot find, so the message has to repeat the name as it was given.
    for (const std::string name : {"Col1", "RowID", R"("two words")", "a_name_that_is_longer_than_31_letters"}) {
        EXPECT_FALSE(host.tryRun("Alter Table wells (Add " + name + " Float)")) << name;
        EXPECT_THAT(host.lastErrorMessage(), HasSubstr(name));
    }
    // Value and Depth: none of the four refused names has left a column behind.
    EXPECT_EQ(eval("TableInfo(wells,4)"), "2");
}

TEST_F(Rewriting, ACopyMayHoldAColumnTwice) {
    open(wells());
    // The file is asked for as c.tmp, yet the table is found as c.tab. Both columns come from
    // col1, so the copy must not take the second for the first and leave it out.
    run("Select col1,col1 From wells Into luQuery NoSelect Commit Table luQuery As " + hostText(folder.path("c.tmp")));
    EXPECT_THAT(rowTexts(folder.path("c.tab")), ElementsAre("12.5\t12.5", "14\t14"));
}

TEST_F(Rewriting, KeepsIndexesMarksAndModeBits) {
    const std::string path = wells();
    tabrix::TableDefinition definition = tabrix::ReadDefinition(path);
    // The number and the true come out below as "Index 1 Unique".
    definition.fields[0].link = {{1, true}};
    definition.fields[0].readOnly = definition.fields[0].autokey = true;
    tabrix::WriteTableDefinition(definition, path);
    // Readable and writable for the owner only. A file that is made anew would get the default
    // mode, so the bits have to be carried over; the check at the end covers whatever files are
    // there by then, including ones the commit has added.
    const auto secret = std::filesystem::perms(0600);
    for (const std::string& name : folder.names()) std::filesystem::permissions(folder.path(name), secret);

    run("Insert Into " + open(path) + " Values (7) Commit Table wells");
    EXPECT_THAT(folder.read("wells.tab"), HasSubstr("Value Float Index 1 Unique Autokey"));
    // The full list also shows that no temporary file is left.
    EXPECT_THAT(folder.names(), ElementsAre("wells.DAT", "wells.ID", "wells.IND", "wells.MAP", "wells.tab"));
    for (const std::string& name : folder.names())
        EXPECT_EQ(std::filesystem::status(folder.path(name)).permissions(), secret) << name;
}

TEST_F(Rewriting, LeavesADbaseTableIndexedAndUpToDate) {
    const std::string path =
        made::writePlainTable(folder.path("t.tab"), {makeFieldInfo("N", FieldType::Integer)}, {"7"}, tabrix::dbaseKind);
    tabrix::TableDefinition definition = tabrix::ReadDefinition(path);
    definition.fields[0].link = {{1, false}};
    tabrix::WriteTableDefinition(definition, path);
    // Saving row 8 changes the data file. The index has to be there on a fresh opening, and
    // definition and data must then bear the same time of change.
    run("Insert Into " + open(path) + " Values (8) Commit Table t");
    EXPECT_TRUE(tabrix::Table::open(path).fields()[0].indexed);
    // Else each opening would look at all rows.
    EXPECT_EQ(platform::FileStamp::of(path).changed, platform::FileStamp::of(folder.path("t.DBF")).changed);
}

TEST_F(Rewriting, KeepsEveryDigit) {
    // The digits fill both columns exactly: 17 + 1 + 2 = 20 characters for A and 6 + 1 + 18 = 25
    // for B. With 19 and 24 significant digits they exceed what a double can hold, so they survive
    // only if the bytes of old rows are carried over and not printed again from numbers.
    const tabrix::NativeFieldDesc columns[] = {{"A", 'N', 20, 2}, {"B", 'N', 25, 18}};
    const std::string digits =
        "12345678901234567.89"
        "123456.789012345678901234";
    const std::string data = writeDbase("t.dbf", {std::begin(columns), std::end(columns)}, {digits});
    // Registering the bare data file puts the t.tab beside it that is opened next.
    ASSERT_TRUE(tabrix::TbxlCloseTable(tabrix::TbxlRegisterTable(nullptr, data.c_str(), 1)));
    run("Alter Table " + open(folder.path("t.tab")) +
        " (Add C Integer) Insert Into t Values (1.5, 2.5, 3) Commit Table t");
    EXPECT_THAT(folder.read("t.dbf"), HasSubstr(digits));
    // A new row is padded with zeros to the decimals of its column, two for A and eighteen for B.
    // The pattern therefore allows any number of them.
    EXPECT_THAT(rowTexts(folder.path("t.tab")).at(1), testing::MatchesRegex("1.50*\t2.50*\t3"));

    run("Alter Table t (Drop A)");
    // From position 20 on, the digits are those of B. With A gone, that column moves to the front
    // of the record and must still be intact.
    EXPECT_THAT(folder.read("t.dbf"), HasSubstr(digits.substr(20)));
    EXPECT_THAT(rowTexts(folder.path("t.tab")).at(1), testing::MatchesRegex("2.50*\t3"));
}

TEST_F(Rewriting, KeepsTheGapsAmongTheIntegersOfDbase) {
    const std::string path = made::writePlainTable(
        folder.path("t.tab"), {makeFieldInfo("A", FieldType::Integer), makeFieldInfo("B", FieldType::LargeInt)},
        {"1234\t5678", "0\t-9007199254740993"}, tabrix::dbaseKind);
    std::string data = folder.read("t.DBF");
    // Four digits give way to four blanks, so no record moves. A blank number is how dBASE leaves
    // a gap, as opposed to the 0 in the second row.
    for (const std::string digits : {"1234", "5678"}) data.replace(data.find(digits), digits.size(), "    ");
    folder.write("t.DBF", data);
    run("Alter Table " + open(path) + " (Add C Float) Insert Into t Values (-7, 8, 9) Commit Table t");

    tabrix::Table table = tabrix::Table::open(path);
    // Only number() tells the gap from a zero. In the row texts below both show as 0, whereas an
    // empty Float shows as the lowest double.
    EXPECT_TRUE(table.fetch(1) && !table.number(1) && !table.number(2));
    table.close();
    const std::string missing = "\t-1.7976931348623e+308";
    EXPECT_THAT(rowTexts(path), ElementsAre("0\t0" + missing, "0\t-9007199254740993" + missing, "-7\t8\t9"));
}

/// What other programs tell of a dBASE file's letters is often wrong, or missing.
TEST_F(Rewriting, KeepsTheLettersOfDbaseFiles) {
    // Column and text are the bytes in the file, typed is what the user enters in UTF-8, and
    // written is what must then stand in the file. "Höfe" becomes H\xF6fe beside Latin-1 text and
    // H\x94fe beside that of code page 850. The last two letters are spelt as \x66\x65 because f
    // and e are hex digits and would be read as part of the escape before them.
    const struct {
        std::string column, text, typed, written;
        // The language goes into the header, the page into t.cpg and the charset into t.tab; an
        // empty page or charset means that there is no such file. The bytes can overrule them: in
        // the sixth case t.cpg says UTF-8, but \xD6 followed by H is not valid there, so new text
        // is written in Latin-1.
        char language;
        std::string page, charset;
    } cases[] = {
        {"ΠΟΛΗ", "Αθήνα", "Πάτρα", "Πάτρα", 0x57, "UTF-8", ""},
        {"ΠΟΛΗ", "Αθήνα", "Πάτρα", "Πάτρα", 3, "", ""},
        {"ΠΟΛΗ", "Αθήνα", "Kreta", "Kreta", 0, "UTF-8", "WindowsLatin1"},  // as it was once described
        {"Höhe", "Mühle", "Höfe", "Höfe", 1, "", ""},
        {"H\xD6HE", "M\xFChle", "Höfe", "H\xF6\x66\x65", 3, "", ""},
        {"H\xD6HE", "M\xFChle", "Höfe", "H\xF6\x66\x65", 0, "UTF-8", ""},
        {"H\x99HE", "M\x81hle", "Höfe", "H\x94\x66\x65", 1, "", ""},
        {"H\x99HE", "M\x81hle", "Höfe", "H\x94\x66\x65", 3, "850", ""},
    };
    for (const auto& [column, text, typed, written, language, page, charset] : cases) {
        // A t.cpg or t.tab left by the case before would speak for the wrong letters.
        for (const std::string& name : folder.names()) platform::removeFile(folder.path(name));
        // Widths count bytes, not letters: "Αθήνα" takes 10 of its 12. The content must not be
        // longer than the width, as the difference is unsigned.
        const auto field = [](std::string content, std::size_t width) {
            return content.append(width - content.size(), ' ');
        };
        // The date and the number are blank and the logical is "?", which stands for unknown. 12 +
        // 8 + 1 + 7 makes the 28 bytes of a record behind its mark.
        const std::string record = field(text, 12) + field("", 8) + "?" + field("", 7);
        {
            tabrix::FileId file = tabrix::RegisterFile(folder.path("t.dbf"));
            tabrix::NativeDataFile::create(
                file, std::vector<tabrix::NativeFieldDesc>{
                          {column, 'C', 12}, {"SINCE", 'D', 8}, {"OPEN", 'L', 1}, {"Depth", 'N', 7, 2}});
            const auto data = tabrix::NativeDataFile::open(file, tabrix::AccessMode::Update);
            for (const std::string& row : {record, field("gone", 28)}) data->append((' ' + row).data());
            data->close();
        }
        std::string bytes = folder.read("t.dbf");
        bytes[29] = language;
        // The byte before the text is the mark of the second row. Once deleted, the row must not
        // come back, which is why the new one is found as row 2 below.
        bytes[bytes.find("gone") - 1] = tabrix::NativeDataFile::deletedMark;
        folder.write("t.dbf", bytes);
        if (!page.empty()) folder.write("t.cpg", page);
        if (!charset.empty())
            folder.write("t.tab", "!table\n!version 300\n!charset " + charset +
                                      "\n\nDefinition Table\nType DBF Charset \"" + charset +
                                      "\"\nFields 4\nA Char (12);\nB Date;\nC Logical;\nD Decimal (7, 2);\n");
        // Two rewritings in a row: the commit appends a record, then the Alter widens all records
        // by one column.
        run("Insert Into " + open(tabrix::defineForeignFile(folder.path("t.dbf")).tabPath) + " Values (\"" + typed +
            "\") Commit Table t Alter Table t (Add New Integer)");

        bytes = folder.read("t.dbf");
        EXPECT_EQ(bytes[29], language);
        // Descriptors begin at byte 32, each with its name in front. The zero behind it shows that
        // the name was neither lengthened nor put into another character set.
        EXPECT_EQ(bytes.substr(32, column.size() + 1), column + '\0');
        // The general part, a descriptor for each of the five columns, and the byte that closes
        // them: 193.
        constexpr std::size_t headerLength = 32 + 5 * 32 + 1;
        const std::string none = field("", 11);  // the new column
        // The old row keeps its blank date and its "?", while the new one gets 00000000 and F for
        // what was not given. Reading the old values and printing them again would have turned the
        // first into the second.
        EXPECT_EQ(bytes.substr(headerLength),
                  ' ' + record + none + ' ' + field(written, 12) + "00000000F" + field("", 7) + none + '\x1A')
            << column << page;
        EXPECT_EQ(desk.session.tables.byName("t")->column(1).text(2), typed);
        run("Close Table t");
    }
}

/// A text in an older set than the others takes more bytes in UTF-8, a number may be too large for its type, and a time
/// may be spelt in many ways.
TEST_F(Rewriting, LeavesBytesOfDbaseFilesThatItCouldNotWriteItself) {
    // By widths 7, 11 and 9, the first row is Mühle in UTF-8 with 12 and 08:30. The second has
    // stars for a number and a word for a time. The third has ü as a single byte, and 99999999999
    // goes far beyond a 32-bit Integer.
    const std::vector<std::string> rows = {"Mühle          1208:30", "Höfe  ***********noon",
                                           "M\xFChle A99999999999 83000000"};
    writeDbase("t.dbf", {{"TOWN", 'C', 7}, {"COUNT", 'N', 11}, {"OPENS", 'C', 9}}, rows);
    const std::string path = folder.write("t.tab",
                                          "!table\n!version 300\n!charset WindowsLatin1\n\nDefinition Table\n"
                                          "  Type DBF Charset \"WindowsLatin1\"\n  Fields 3\n"
                                          "    Town Char (7) ;\n    Count Integer ;\n    Opens Time ;\n");
    const std::string before = folder.read("t.dbf");
    run("Insert Into " + open(path) + " Values (\"new\", 5) Commit Table t");
    constexpr std::size_t headerLength = 4 * 32 + 1;
    // Leaves out the header, whose row count has to change, and the end mark, which moves behind
    // the new row.
    const std::size_t rowsLength = before.size() - headerLength - 1;
    // The 14 blanks are four that fill up Town and ten in front of the 5; the nine behind it are
    // the time that was not given.
    EXPECT_EQ(folder.read("t.dbf").substr(headerLength), before.substr(headerLength, rowsLength) + " new" +
                                                             std::string(14, ' ') + "5" + std::string(9, ' ') + "\x1A");
}

/// As they come about when other programs join files in UTF-8.
TEST_F(Rewriting, KeepsTextsThatBeginWithAByteOrderMark) {
    // The three dots hold the place of the mark's three bytes. Both texts are six bytes long, so
    // the exchange below leaves the record as long as it was.
    made::writePlainTable(folder.path("t.tab"), {makeFieldInfo("Town", FieldType::Char, 8)}, {"\"...Ulm\""});
    const std::string marked = "\xEF\xBB\xBFUlm";
    std::string rows = folder.read("t.DAT");
    folder.write("t.DAT", rows.replace(rows.find("...Ulm"), marked.size(), marked));
    run("Insert Into " + open(folder.path("t.tab")) + " Values (\"Bonn\") Commit Table t");
    EXPECT_THAT(folder.read("t.DAT"), HasSubstr(marked));
}

TEST_F(Rewriting, ShowsLettersThatTheTableLacksAndReadsNumbersBeforeThem) {
    const std::string path = made::writePlainTable(
        folder.path("t.tab"), {makeFieldInfo("Ohm", FieldType::Integer), makeFieldInfo("Label", FieldType::Char, 8)},
        {"7"});
    // The same text goes into both columns: the Integer keeps the number at its start, the Char
    // the whole. Nothing is committed, so the checks look at the row as it waits to be saved.
    run("Insert Into " + open(path) + " Values (\"12 Ω\", \"12 Ω\")");
    const TableRef table = desk.session.tables.byName("t");
    EXPECT_EQ(table->column(1).text(2), "12");
    EXPECT_EQ(table->column(2).text(2), "12 Ω");
}

TEST_F(Rewriting, IsRefusedWhenTheCharacterSetHasChangedUnderUnsavedEdits) {
    const std::string data = writeDbase("t.dbf", {{"TOWN", 'C', 12}}, {"Αθήνα"});
    open(tabrix::defineForeignFile(data).tabPath);
    run("Insert Into t Values (\"Πάτρα\")");
    tabrix::TableDefinition definition = tabrix::ReadDefinition(folder.path("t.TAB"));
    // The file holds Greek in UTF-8, and the new row was typed under that set. Saving it under
    // Latin-1 would need letters that this set lacks.
    definition.data.options = tabrix::DbfOptions{tabrix::CharsetId::WindowsLatin1};
    tabrix::WriteTableDefinition(definition, folder.path("t.TAB"));
    // Taken after the definition was changed, so the refused commit itself must leave the files
    // alone.
    const auto before = files();
    EXPECT_FALSE(host.tryRun("Commit Table t"));
    EXPECT_THAT(host.lastErrorMessage(), HasSubstr("has been changed"));
    EXPECT_EQ(files(), before);
}

/// Somebody has given a column another name; then its program drops it, and adds one of its own.
TEST_F(Rewriting, KeepsApartTheColumnsOfADbaseFileThatGoAndCome) {
    const std::string path =
        tabrix::defineForeignFile(writeDbase("t.dbf", {{"ID", 'N', 4}, {"DEPTH", 'N', 4}}, {"   1  12"})).tabPath;
    tabrix::TableDefinition definition = tabrix::ReadDefinition(path);
    definition.fields[1].name = "Tiefe";
    tabrix::WriteTableDefinition(definition, path);
    run("Insert Into " + open(path) + " Values (2, 14) Commit Table t");
    EXPECT_EQ(eval("ColumnInfo(t,Col2,1)"), "Tiefe");
    run("Close Table t");
    // HEIGHT takes the place of DEPTH with the same type and width, while the old t.tab is still
    // there. Only the name in the header tells that this is another column, which must not inherit
    // "Tiefe".
    writeDbase("t.dbf", {{"ID", 'N', 4}, {"HEIGHT", 'N', 4}}, {"   1 250"});
    open(path);
    EXPECT_EQ(eval("ColumnInfo(t,Col2,1)"), "Height");
}

TEST_F(Rewriting, ANewRowOfADbaseTableHasNoNumbersThatNobodyGave) {
    using enum FieldType;
    const std::string path = made::writePlainTable(
        folder.path("t.tab"),
        {makeFieldInfo("Name", Char, 5), makeFieldInfo("I", Integer), makeFieldInfo("S", Smallint),
         makeFieldInfo("L", LargeInt), makeFieldInfo("D", Decimal, 8, 2), makeFieldInfo("F", Float)},
        {"\"a\"\t1\t2\t3\t4\t5"}, tabrix::dbaseKind);
    // One row gives the name alone, the other a zero for each number. The file must keep the two
    // apart, as blanks and as digits.
    run("Insert Into " + open(path) + " Values (\"b\") Insert Into t Values (\"c\", 0, 0, 0, 0, 0) Commit Table t");
    tabrix::Table table = tabrix::Table::open(path);
    for (int field = 2; field <= 6; ++field) {
        ASSERT_TRUE(table.fetch(2));
        EXPECT_EQ(table.number(field), std::nullopt) << field;
        ASSERT_TRUE(table.fetch(3));
        EXPECT_EQ(table.number(field), 0) << field;
    }
}

/// Others work with the files behind the links.
TEST_F(Rewriting, LeavesLinksToSharedTables) {
    for (const int kind : {tabrix::nativeKind, tabrix::dbaseKind}) {
        const harness::ScratchFolder shared;
        const tabrix::TableLayout layout{{makeFieldInfo("Value", FieldType::Integer)}, made::coordSysOf(), kind};
        const tabrix::TbxlObject point = made::pointAt(1, 2);
        // The table is a temporary and is gone at the end of the statement, before the files are
        // listed and linked.
        tabrix::Table::create(shared.path("town.tab"), layout).insertRow({7}, &point);
        const std::vector<std::string> names = shared.names();
        for (const std::string& name : names) std::filesystem::create_symlink(shared.path(name), folder.path(name));
        run("Insert Into " + open(folder.path("town.tab")) + " Values (8) Commit Table town");
        run("Alter Table town (Add Depth Integer) Close Table town");
        // Read through the shared folder: had a link been replaced by a file of its own, the new
        // row and column would be missing there.
        EXPECT_THAT(rowTexts(shared.path("town.tab")), ElementsAre("7\t0", "8\t0"));
        EXPECT_EQ(shared.names(), names);
        for (const std::string& name : names) {
            EXPECT_TRUE(std::filesystem::is_symlink(folder.path(name))) << name;
            // The next kind links its own town.tab here, which fails while a file of that name
            // exists.
            platform::removeFile(folder.path(name));
        }
    }
}

TEST_F(Rewriting, LeavesALinkToADbaseFileBesideItsOwnTable) {
    const harness::ScratchFolder shared;
    const std::string path =
        made::writePlainTable(folder.path("t.tab"), {makeFieldInfo("N", FieldType::Integer)}, {"7"}, tabrix::dbaseKind);
    std::filesystem::copy(folder.path("t.DBF"), shared.path("t.DBF"));
    std::filesystem::remove(folder.path("t.DBF"));
    // Now t.tab is a file of this folder and only t.DBF leads elsewhere, so the two have to be
    // written in different folders.
    std::filesystem::create_symlink(shared.path("t.DBF"), folder.path("t.DBF"));
    run("Insert Into " + open(path) + " Values (8) Commit Table t");
    EXPECT_TRUE(std::filesystem::is_symlink(folder.path("t.DBF")));
    EXPECT_THAT(rowTexts(path), ElementsAre("7", "8"));
    EXPECT_THAT(shared.read("t.DBF"), HasSubstr(" 8"));
    // Nothing has been left beside the shared file, such as a new t.tab.
    EXPECT_THAT(shared.names(), ElementsAre("t.DBF"));
}

/// On such disks "town.DAT" means "town.dat", as a second name of one file does here.
TEST_F(Rewriting, TakesOneFileUnderTwoSpellingsForOne) {
    made::writePlainTable(folder.path("t.tab"), {makeFieldInfo("N", FieldType::Integer)}, {"7"}, tabrix::dbaseKind);
    std::filesystem::rename(folder.path("t.DBF"), folder.path("t.dbf"));
    platform::removeFile(folder.path("t.tab"));
    // Both spellings now lead to the same data. Taken for two files, they would leave it open
    // which one belongs to the table.
    std::filesystem::create_hard_link(folder.path("t.dbf"), folder.path("t.DBF"));
    open(tabrix::defineForeignFile(folder.path("t.dbf")).tabPath);
    EXPECT_EQ(eval("TableInfo(0,6)"), "F") << "it can be changed";
}

TEST_F(Rewriting, PutsNewRowsBehindThoseThatOthersHaveSaved) {
    const std::string path = wells();
    run("Insert Into " + open(path) + " Values (7) Select * From wells Where RowID = 3");
    // The others read and write the table without the desk, which still holds the unsaved row 7 as
    // row 3, the one selected. They add a column first, so their row has two values.
    LoadedTable theirs = readTable(path);
    theirs.contents.addColumn({"Depth"});
    theirs.contents.addRow({"99", "3"});
    rewriteTable(path, theirs.contents, theirs.state);
    run("Commit Table wells");
    const std::string missing = "\t-1.7976931348623e+308";
    // Theirs comes third and ours fourth. Depth is empty in the rows that were there before and in
    // ours, which was made when the column did not exist.
    EXPECT_THAT(rowTexts(path), ElementsAre("12.5" + missing, "14" + missing, "99\t3", "7" + missing));
    EXPECT_EQ(eval("SelectionInfo(3)"), "0") << "its row has another number now";
    EXPECT_EQ(eval("TableInfo(wells,9)"), "F");
}

TEST_F(Rewriting, IsRefusedWhenRowsMayHaveChangedUnderUnsavedEdits) {
    const std::string path = wells();
    // Unlike the test before, this one also edits an old row, and edits refer to rows by number.
    // Once others have written, that number may mean another row, so the commit cannot simply add
    // its rows at the end.
    run("Insert Into " + open(path) + " Values (7) Delete Object From wells Where RowID = 1");
    tabrix::Table::open(path, tabrix::updateMode).insertRow({99});
    EXPECT_FALSE(host.tryRun("Commit Table wells"));
    EXPECT_THAT(host.lastErrorMessage(), HasSubstr("has been changed"));
    EXPECT_THAT(rowTexts(path), ElementsAre("12.5", "14", "99"));
    // A copy under another name overwrites nobody, so it is allowed. It holds the rows as the desk
    // knows them, with 7 and without the 99.
    run("Commit Table wells As " + hostText(folder.path("mine.tab")));
    EXPECT_THAT(rowTexts(folder.path("mine.tab")), ElementsAre("12.5", "14", "7"));

    // New rows were made for columns that are no longer there.
    run("Close Table wells");
    run("Insert Into " + open(path) + " Values (8)");
    made::writePlainTable(path, {makeFieldInfo("Other", FieldType::Float)}, {"1"});
    EXPECT_FALSE(host.tryRun("Commit Table wells"));
    // Three rows from disk and the unsaved one: the refusal has not thrown it away.
    EXPECT_EQ(eval("TableInfo(wells,8)"), "4");
}

TEST_F(Rewriting, DroppingSparesAWriteProtectedPicture) {
    QImage picture(2, 2, QImage::Format_RGB32);
    picture.fill(Qt::red);
    ASSERT_TRUE(picture.save(toQt(folder.path("map.bmp"))));
    auto table = gridfile::RasterTable::forLattice("map.bmp", gridfile::Lattice::fromCorner(0, 0, 1, 2, 2));
    table.coordSys = made::planeClause;
    table.write(folder.path("plan.tab"));
    platform::setReadOnly(folder.path("map.bmp"), true);
    EXPECT_FALSE(host.tryRun("Drop Table " + open(folder.path("plan.tab"))));
    // The definition must still be there as well. Had it been removed before the picture was
    // tried, a picture without its table would be left.
    EXPECT_THAT(folder.names(), ElementsAre("map.bmp", "plan.tab"));
    platform::setReadOnly(folder.path("map.bmp"), false);
    run("Drop Table plan");
    EXPECT_THAT(folder.names(), ElementsAre());
}

TEST_F(Rewriting, ATableMayBeNamedCoordSys) {
    const std::string name = open(made::writePointTable(folder.path("CoordSys.tab"), {{0, 0, 1}}));
    // The word now stands for the table twice and for the clause once, and only its position tells
    // which is meant.
    run("Commit Table " + name + " As " + hostText(folder.path("copy.tab")) + " CoordSys Table " + name);
    EXPECT_EQ(eval("TableInfo(" + name + ",8)"), "1");
}

}  // namespace
}  // namespace desk
