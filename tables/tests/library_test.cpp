/*
 * Tests the library's exported functions as a caller sees them: starting and ending, lookup by
 * ordinal, checks of handles and modes, the character set and the error trap. Start and end are
 * counted across users, and the character set and trap are state of the whole library, so the
 * tests depend on the order of their calls. A failing call is judged by the error number it
 * leaves.
 */
#include "platform/module.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

// Needs a library that no one has started yet. A wrong start value is refused with 1930 and does
// not count as a start.
TEST(Library, AnswersNothingBeforeItsStart) {
    EXPECT_EQ(TbxlTerminate(), 1);
    EXPECT_EQ(errorOf(TbxlOpenTable("a.TAB", readMode)), 1929);
    EXPECT_EQ(TbxlGetCharsetName(-1, nullptr), -1);
    EXPECT_EQ(errorOf(TbxlInitialize(agreedStartValue + 1)), 1930);

    const LibraryUse library;
    EXPECT_EQ(TbxlGetLastError(), 0);
}

TEST(Library, ItsLastUserClosesTheTablesWithTheirRows) {
    const harness::ScratchFolder folder;
    const TbxlFieldInfo field = makeFieldInfo("n", FieldType::Integer);
    TbxlInitialize(agreedStartValue);
    TbxlInitialize(agreedStartValue);
    const TbxlHandle handle = TbxlCreateTable(folder.path("t.TAB").c_str(), &field, 1, nullptr, nativeKind);
    // The library was started twice, so the first end leaves the table open and the insert below
    // still works. The second one closes the table, and the row has to be in the file by then.
    EXPECT_EQ(TbxlTerminate(), 1);
    EXPECT_TRUE(TbxlInsertRow(handle, "7", nullptr, nullptr));
    EXPECT_EQ(TbxlTerminate(), 1);

    EXPECT_THAT(samples::rowTexts(folder.path("t.TAB")), testing::ElementsAre("7"));
}

TEST(Library, HasItsOperationsUnderTheirOrdinals) {
    const platform::Module module = platform::loadModule("Tabrix.dll");
    for (int ordinal = 101; ordinal <= 154; ++ordinal) EXPECT_NE(module.proc(ordinal), nullptr) << ordinal;
    // The ordinals run without a gap from 101 to 154, which makes 54 operations, and end there.
    EXPECT_EQ(module.proc(155), nullptr);

    int version[3] = {};
    EXPECT_EQ(module.proc<decltype(TbxlGetVersion)>(124)(version, version + 1, version + 2), 1);
    EXPECT_THAT(version, testing::ElementsAre(9, 5, 0));
}

using StartedLibrary = TableFixture;

TEST_F(StartedLibrary, ChecksHandlesAndModes) {
    const Table table = Table::open(writeTable("t.TAB"));
    const TbxlCoordSys system = samples::coordSysOf();
    int number = 0;
    // Each call needs a valid handle and a table open for update. TbxlHasMemoFields is held to the
    // same rule, although it sounds like a mere question.
    const std::function<int(TbxlHandle)> changes[] = {
        [&](TbxlHandle h) { return TbxlCreateFieldIndex(h, 1); },
        [&](TbxlHandle h) { return TbxlDropFieldIndex(h, 1); },
        [&](TbxlHandle h) { return TbxlSetTableCoordSys(h, &system); },
        [&](TbxlHandle h) { return TbxlSetWorkingCoordSys(h, &system); },
        [&](TbxlHandle h) { return TbxlSetMetadataValue(h, "\\a", "b"); },
        [&](TbxlHandle h) { return TbxlDeleteMetadataKey(h, "\\a"); },
        [&](TbxlHandle h) { return TbxlInsertRow(h, "a", nullptr, &number); },
        [&](TbxlHandle h) { return TbxlUpdateRow(h, 1, "a", nullptr); },
        [&](TbxlHandle h) { return TbxlRenameTable(h, "u.TAB"); },
        TbxlSaveMetadata,
        TbxlCloseObjectStore,
        TbxlDeleteTable,
        TbxlHasMemoFields,
    };
    const auto before = contents();
    for (const auto& change : changes) {
        // The handle is checked before the mode: a bad one gives 644, the table open for reading
        // gives 891.
        for (const TbxlHandle bad : {0, -1, 2, 1000}) EXPECT_EQ(errorOf(change(bad)), 644);
        EXPECT_EQ(errorOf(change(table.handle())), 891);
    }
    // A null result pointer gives the same error as a bad handle.
    EXPECT_EQ(errorOf(TbxlGetRowCount(table.handle(), nullptr)), 644);
    EXPECT_EQ(contents(), before);
}

TEST_F(StartedLibrary, ChangesItsCharacterSetOnlyWithoutOpenTables) {
    char name[charsetNameSize] = "x";
    // An unknown number empties the name but still returns the current set, 10. Further down, -1
    // asks for the current set and gets its name as well.
    EXPECT_EQ(TbxlGetCharsetName(57, name), 10);
    EXPECT_STREQ(name, "");
    for (const int unknown : {-1, 57}) EXPECT_EQ(errorOf(TbxlSetCharset(unknown)), 1283);
    {
        // The block closes the table at its end; the change of set after it would otherwise fail
        // with 1924 too.
        const Table table = Table::open(writeTable("t.TAB"));
        EXPECT_EQ(errorOf(TbxlSetCharset(13)), 1924);
    }
    ASSERT_TRUE(TbxlSetCharset(13));
    EXPECT_EQ(TbxlGetCharsetName(-1, name), 13);
    EXPECT_STREQ(name, "WindowsCyrillic");
    ASSERT_TRUE(TbxlSetCharset(10));
}

TEST_F(StartedLibrary, TheTrapTurnsFatalFailuresInto479) {
    const std::string path = folder.write("t.TAB", "!table\n!version 300\nDefinition Table File \"open");
    // The argument 0 only asks, 1 flips the trap, and the answer is the state afterwards. The
    // unclosed quote in the definition therefore gives 479 while the trap is on and 385 once it is
    // off.
    EXPECT_EQ(TbxlToggleErrorTrap(0), 0);
    EXPECT_EQ(TbxlToggleErrorTrap(1), 1);
    EXPECT_EQ(errorOf(TbxlOpenTable(path.c_str(), readMode)), 479);
    EXPECT_EQ(TbxlToggleErrorTrap(1), 0);
    EXPECT_EQ(errorOf(TbxlOpenTable(path.c_str(), readMode)), 385);
}

}  // namespace
}  // namespace tabrix
