#include "tables/definition/definition.h"

#include "harness/scratch_in_memory.h"
#include "tables/definition/statements.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using testing::HasSubstr;

const std::string header = "!table\n!version 300\n!charset WindowsLatin1\n";
const std::string start = header + "\nDefinition Table\n";
const std::string nativeLine = "  Type NATIVE Charset \"WindowsLatin1\"\n";
const std::string oneField = "  Fields 1\n    a Integer ;\n";
const std::string emptyBlock = "begin_metadata\nend_metadata\n";

const std::string everyClause = R"(!table
!version 900
!charset WindowsLatin1
!readentire_version 920
!edit_version 950

Definition Table
  Description "The ""best"" wells"
  File "data\wells.dat"
  Type LINKED Charset "CodePage850"
  Fields 10
    Mod Char (254) Index 1 Unique ;
    Include Decimal (20, 18) Index 2 ReadOnly ;
    Define Integer Autokey ;
    Type Smallint ;
    Date Date ;
    Not Logical ;
    cost$ Float ;
    begin_metadata Time ;
    Fields DateTime ;
    Big LargeInt ;
begin_metadata
"\IsReadOnly" = "FALSE"
end_metadata
)";

class Definitions : harness::ScratchInMemory, public TableFixture {
protected:
    TableDefinition read(const std::string& text) { return ReadDefinition(folder.write("t.TAB", text)); }

    std::string rewritten(const std::string& text) { return definitionText(read(text)); }

    int openError(const std::string& text) { return errorOf(TbxlOpenTable(folder.write("t.TAB", text).c_str(), 1)); }
};

TEST_F(Definitions, OfEveryVersionAndKindAreWrittenBackAsTheyWere) {
    const std::string legacyFields =
        "FIELDS: 4\n    a Char (8) Index 1 Unique\n    b Decimal (8, 2)\n    c Memo\n    d Smallint Index 2\n";
    const std::string texts[] = {
        everyClause,
        start + nativeLine + oneField + "ReadOnly\n",
        start + nativeLine + oneField + "begin_metadata\n\"\\a\" = \"1\"\nend_metadata\n",
        start + "  Description \"" + std::string(5000, 'd') + "\"\n" + nativeLine + oneField,
        start + "  Type DBF Charset \"CodePage437\"\n" + oneField,
        start + "  Type ASCII Delimiter 09 Charset \"Neutral\"\n" + oneField,
        start + "  Type ASCII Delimiter 34 Charset \"Neutral\"\n" + oneField,
        start + "  File \"a.csv\"\n  Type ASCII Delimiter \",\" Titles Charset \"WindowsLatin1\"\n" + oneField,
        start + "  Type XLS Titles Range \"Sheet1!A1:C9\"\n" + oneField,
        start + "  Type WKS\n" + oneField,
        start + "  Type ACCESS TABLE \"My table\" Charset \"WindowsLatin1\"\n" + oneField,
        start + "  Type SHAPEFILE Charset \"WindowsLatin1\"\n" +
            "  CoordSys NonEarth Units \"m\" Bounds (0, 0) (10, 10)\n" + oneField + "ReadOnly\n" + emptyBlock,
        start + "  Type FME Charset \"WindowsLatin1\"\n" + oneField + "ReadOnly\n" + emptyBlock,
        "!table\n!version 950\n!charset Neutral\n\nDefinition Table\n  Type WFS Charset \"Neutral\"\n" + oneField +
            emptyBlock,
        "!table\n!version 300\n!charset WindowsCyrillic\n\nDefinition Table\n  Description \"\xC4\xE0\"\n" +
            nativeLine + "  Fields 1\n    \xD7\xE8\xF1\xEB\xEE Integer ;\n",
        "!table\n!version 300\n!charset WindowsJapanese\n\nDefinition Table\n" + nativeLine +
            "  Fields 1\n    \x95\x5C\x83\x40 Integer ;\nbegin_metadata\n\"\\\x95\x5C\" = \"\x83\x5C\"\nend_metadata\n",
        "!table\n!version 100\nDESCRIPTION: Old wells\nFILE: w.dat\n" + legacyFields,
        "!table\n!version 200\nFORMAT: DBF Charset XASCII\n" + legacyFields + "ReadOnly\n",
        "!table\n!version 200\nFORMAT: DBF Charset CodePage850\n" + legacyFields,
        "!table\n!version 200\nFORMAT: ASCII Delimiter \",\" Titles Charset ANSI\n" + legacyFields,
        "!table\n!version 200\nFORMAT: XLS Range \"My sheet\"\n" + legacyFields,
        "!table\n!version 290\n" + legacyFields +
            "ReadOnly\nbegin_metadata\n\"\\IsReadOnly\" = \"FALSE\"\nend_metadata\n",
    };
    for (const std::string& text : texts) {
        std::string written = rewritten(text);
        EXPECT_EQ(rewritten(written), written);
        std::erase(written, '\r');
        EXPECT_EQ(written, text);
    }
}

TEST_F(Definitions, LooseFormsAreUnderstood) {
    const std::pair<std::string, std::string> cases[] = {
        {"Fields 1 a Char(0);", "a Char (1) ;"},
        {"Fields 1 a char(300);", "a Char (254) ;"},
        {"Fields 1 a Decimal(25,30);", "a Decimal (20, 18) ;"},
        {"Fields 1 a Decimal(1,5);", "a Decimal (1, 0) ;"},
        {"Version 7 Fields 1 \"a\" Float whatever else; ' note", "a Float ;"},
        {"\ndefine wide Char(80)\nFields 1 a wide;", "a Char (80) ;"},
        {"Fields 1 a LargeInt;", "!version 900"},
        {"Type \"ascii\" Titles Delimiter \"\" Fields 1 a Float;", "ASCII Delimiter 09 Titles"},
        {"Type ACCESS Table \"t\" Password \"secret\" Charset \"MAC\" Fields 1 a Float;", "\"t\" Charset \"MacRoman\""},
    };
    for (const auto& [clauses, line] : cases) EXPECT_THAT(rewritten(start + clauses), HasSubstr(line));

    EXPECT_THAT(
        rewritten("!TABLE\n!Version 100\ntype: ascii delimiter ','\nfields: 2\n1x float\n1x date\n"),
        HasSubstr(withCrLf("ASCII Delimiter \",\" Charset XASCII\nFIELDS: 2\n    _1x Float\n    _1x_2 Date\n")));
}

TEST_F(Definitions, OtherFilesAreRefusedWithTheirMessage) {
    const std::pair<std::string, int> cases[] = {
        {"", 329},
        {"!table\nversion 300\n", 329},
        {"!table\n!version 951\n", 503},
        {"!table\n!version 300\n!charset Martian\n", 1283},
        {header, 321},
        {"!table\n!version 100\nDESCRIPTION: x\n", 321},
        {"!table\n!version 100\nFIELDS: 1\na Blob\n", 615},
        {"!table\n!version 100\nFORMAT: DBF Charset Martian\n", 1283},
        {"!table\n!version 100\nOpen Table \"a\"\n", 1934},
        {header + "Open Table \"a\"\nDefinition Table Type QUERY", 1937},
        {header + "Open Table \"a\"\nCreate View v", 1922},
        {header + "Create View v", 1922},
        {header + "CompressedPoints", 1926},
        {header + "Drop Table a", 599},
        {start + "File \"a.grd\" Type \"RASTER\"", 1921},
        {start + "Type WMS", 1921},
        {start + "Type QUERY", 1934},
        {start + "Type 5", 714},
        {start + "Type ODBC", 610},
        {start + "Type DBF Charset \"Martian\"", 1283},
        {start + "File 5", 694},
        {start + "Description \"open", 385},
        {start + "Fields 2000000000", 465},
        {start + "Fields 2 a Float;", 615},
        {start + "Fields 1 \"a b\" Float;", 689},
        {start + "Fields 1 Obj Float;", 675},
        {start + "Fields 1 a Blob;", 615},
        {start + oneField + "include \"missing\"", 370},
        {start + oneField + "begin_metadata\n", 615},
        {start + oneField, 505},
    };
    for (const auto& [text, id] : cases) EXPECT_EQ(openError(text), id) << text;

    EXPECT_EQ(failureOf([&] { read("!table\n!version 1005\n"); })->detail(), "10.05");
}

TEST_F(Definitions, OfOldOpenWithoutMetadataThatAreCutOff) {
    const std::string old = "!table\n!version 200\nFORMAT: DBF\nFIELDS: 1\na Char (8)\n";
    const std::string metadata = "begin_metadata\n\"\\Note\" = \"x\"\n";
    EXPECT_EQ(ReadDefinition(folder.write("old.TAB", old + metadata)).metadata.text("\\Note"), "");
    EXPECT_EQ(ReadDefinition(folder.write("old.TAB", old + metadata + "end_metadata")).metadata.text("\\Note"), "x");
}

TEST_F(Definitions, AFileCutAnywhereIsNamedByTheError) {
    EXPECT_THAT(failureOf([&] { read(start + "/"); })->subject(), testing::StartsWith(folder.path()));
    const std::string legacy =
        "!table\n!version 200\nFORMAT: ASCII Delimiter \",\" Titles\nFIELDS: 1\na Char (8) Index 1\n";
    for (const std::string& whole : {withCrLf(everyClause), legacy}) {
        for (std::size_t length = 0; length < whole.size(); ++length) {
            folder.write("t.TAB", whole.substr(0, length));
            const auto failure = failureOf([&] { Table::open(folder.path("t.TAB")); });
            ASSERT_TRUE(failure) << length;
            EXPECT_THAT(failure->subject(), testing::StartsWith(folder.path())) << length;
        }
    }
}

TEST_F(Definitions, DamageNeverCrashesAndWhatIsReadCanBeWritten) {
    std::mt19937 random(11);
    for (int round = 0; round < 1500; ++round) {
        std::string text = everyClause;
        for (int change = 0; change < 3; ++change) {
            const std::size_t at = random() % text.size();
            const std::string piece = random() % 2 ? std::string(1, static_cast<char>(random()))
                                                   : everyClause.substr(random() % everyClause.size(), random() % 20);
            text.replace(at, random() % 8, piece);
        }
        std::string written;
        if (errorOf([&] { written = rewritten(text); }) != 0 || written.find("Definition") == std::string::npos)
            continue;
        ASSERT_EQ(rewritten(written), written) << text;
    }
}

TEST_F(Definitions, AFileCannotMakeTheLibraryTouchOthers) {
    writeTable("victim.TAB");
    writeTable("source.TAB", dbaseKind);
    folder.write("t.TAB", "");
    auto before = contents();

    const std::string statement =
        "Register Table \"" + folder.path("source.DBF") + "\" Type DBF Into \"" + folder.path("victim.TAB") + '"';
    EXPECT_EQ(openError(header + statement), 599);
    Table::open(folder.write("t.TAB", start + "File \"victim.DAT\" Type FME Fields 2 a Char(10); b Float;"),
                updateMode);
    before["t.TAB"] = folder.read("t.TAB");
    EXPECT_EQ(contents(), before);
}

TEST_F(Definitions, TheLibrarysOwnStatementsRegisterTables) {
    writeTable("source.TAB", dbaseKind);
    const std::string statement = "Register Table \"" + folder.path("source.DBF") + "\" Type ";
    RunStatementText(statement + "DBF Charset \"CodePage850\" Into \"" + folder.path("copy.dat") + '"');
    EXPECT_THAT(folder.read("copy.TAB"), HasSubstr("File \"source.dbf\"\r\n  Type DBF Charset \"CodePage850\""));

    const auto before = contents();
    const std::pair<std::string, int> refused[] = {
        {statement + "RASTER ControlPoints (1, 2) (3, 4), (5, 6) (7, 8) CoordSys Earth Interactive", 1921},
        {statement + "GRID ControlPoints (1, 2)", 615},
        {statement + "WMS CoordSys Earth Charset \"Neutral\"", 1921},
        {statement + "WFS CoordSys Earth Editable", 1921},
        {statement + "FME Settings \"a\", \"b\" Use Color RegionStyle Pen (1, 2, 0) Brush (2, 0) SingleFile", 1921},
        {statement + "FME LineStyle Pen (1, 999, 0)", 465},
        {statement + "SHAPEFILE", 615},
        {statement + "LINKED", 610},
        {statement + "NATIVE", 644},
        {statement + "DBF Into \" \"", 905},
        {"Definition Table", 301},
    };
    for (const auto& [text, id] : refused) EXPECT_EQ(errorOf([&] { RunStatementText(text); }), id) << text;
    EXPECT_EQ(contents(), before);

    const Table open = Table::open(folder.path("source.TAB"));
    EXPECT_EQ(errorOf([&] { RunStatementText(statement + "DBF"); }), 420);
}

TEST(Versions, RiseWithWhatATableHolds) {
    geo::CoordSysContext plane;
    geo::MapObject object;
    object.type = geo::ObjectType::Polyline;
    object.points.resize(4);
    object.sectionEnds = {2, 4};
    EXPECT_EQ(MinimumVersionForObject(TableVersions::all(100), object, plane), TableVersions::all(300));
    EXPECT_EQ(MinimumVersionForObject({}, object, plane), TableVersions::all(300));

    object.points.resize(40000);
    EXPECT_EQ(MinimumVersionForObject({}, object, plane), (TableVersions{300, 300, 450}));
    object.pen.width = 25;
    EXPECT_EQ(MinimumVersionForObject({}, object, plane), TableVersions::all(450));
    object.type = geo::ObjectType::Multipoint;
    EXPECT_EQ(MinimumVersionForObject({}, object, plane).edit, 650);

    plane.params.datum.ellipsoid = 53;
    EXPECT_EQ(CoordSysVersion({}, plane), TableVersions::all(800));
    plane.projectionId = 26;
    EXPECT_EQ(CoordSysVersion({}, plane), TableVersions::all(452));
}

}  // namespace
}  // namespace tabrix
