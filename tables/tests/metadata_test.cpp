/*
 * Tests metadata, the tree of named texts stored behind a table's definition. The first tests
 * write and read the text block directly; the rest go through the exported functions and look at
 * the saved table file. Keys are paths whose parts begin with a backslash, and upper and lower
 * case are the same in them. Much of it concerns the read-only mark, which is written with the
 * metadata but must not lock the table for this library.
 */
#include "tables/definition/metadata_block.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

constexpr CharsetId latin = CharsetId::WindowsLatin1;

MetadataTree readBack(const MetadataTree& tree, CharsetId charset = latin) {
    const std::string block = WriteMetadataBlock(tree);
    // The reader expects the text after the opening line, so that line is cut off first.
    return ReadMetadataBlock(block.substr(block.find('\n')), charset);
}

TEST(MetadataBlock, ALongValueIsWrittenInPieces) {
    MetadataTree tree(latin);
    ASSERT_TRUE(tree.setText("\\A\\B", std::string(600, 'x')));
    // A value of 600 characters is cut into 237 + 237 + 126. The later pieces go under the key
    // with \\+1 and \\+2 added, and the parent key gets a line of its own with an empty value.
    const std::string piece = QuoteText(std::string(237, 'x')) + '\n';
    EXPECT_EQ(WriteMetadataBlock(tree), "begin_metadata\n\"\\A\" = \"\"\n\"\\A\\B\" = " + piece +
                                            "\"\\A\\B\\+1\" = " + piece + "\"\\A\\B\\+2\" = \"" +
                                            std::string(126, 'x') + "\"\nend_metadata\n");
}

TEST(MetadataBlock, AnyKeyAndValueComeBack) {
    std::mt19937 random(7);
    for (int round = 0; round < 300; ++round) {
        const std::string key = "\\k\\" + std::string(1 + random() % 236, 'n');
        std::string value(random() % 700, ' ');
        // Quotes, equals signs, backslashes and tabs are the characters that could be taken for
        // the block's own syntax. The value may also be empty.
        for (char& c : value) c = "ab \"=\\\t\xE9"[random() % 8];
        MetadataTree tree(latin);
        ASSERT_TRUE(tree.setText(key, value));
        ASSERT_EQ(readBack(tree).text(key), value);
    }
}

TEST(MetadataBlock, TheSecondByteOfACharacterSplitsNoKey) {
    MetadataTree tree(CharsetId::WindowsJapanese);
    // The second byte of this character is 5C, the code of the backslash. Only the backslashes
    // that stand alone may divide the key.
    ASSERT_TRUE(tree.setText("\\\x95\x5C\\a", "v"));
    EXPECT_EQ(readBack(tree, CharsetId::WindowsJapanese).root().children.at(0).name, "\x95\x5C");
}

TEST(MetadataBlock, StrayLinesAreSkippedAndFurtherBlocksMerged) {
    const auto tree = ReadMetadataBlock(R"(
"\Units" = "5" pipes"
nonsense
"no key" = "x"
"\IsReadOnly" = "SUSPEND_FALSE"
END_METADATA
ReadOnly
begin_metadata
"\units" = "m"
"\More" = "1"
end_metadata)",
                                        latin);
    EXPECT_EQ(tree.text("\\Units"), "5\" pipes");
    EXPECT_EQ(tree.text("\\More"), "1");
    EXPECT_TRUE(tree.isReadOnly());
    // The tree counts as read-only after reading, but what it writes does not.
    EXPECT_FALSE(readBack(tree).isReadOnly());
    // A block without its end line is an error, unlike the stray lines above.
    EXPECT_EQ(errorOf([] { ReadMetadataBlock("\"\\a\" = \"1\"\n", latin); }), error::syntax);
}

TEST(MetadataFlags, AreSetByAnythingButFalse) {
    MetadataTree tree(latin);
    tree.set("\\IsSeamless", "yes");
    tree.set("\\IsDrilldown", "false");
    EXPECT_TRUE(tree.isSeamless());
    EXPECT_FALSE(tree.isDrilldown());
}

class Metadata : public TableFixture {
protected:
    static std::vector<std::pair<std::string, std::string>> below(TbxlHandle handle, const char* key) {
        // The callback gets no context argument, so the lambda cannot capture and needs a static
        // list. It is cleared on each call and returned as a copy.
        static std::vector<std::pair<std::string, std::string>> entries;
        entries.clear();
        TbxlEnumMetadata(handle, key, [](const char* name, const char* value) { entries.emplace_back(name, value); });
        return entries;
    }

    Table table = Table::create(folder.path("t.TAB"), {nameAndValue()});
    // Has to stand below the table it is taken from. Once a test opens the table again this value
    // is stale, and the test asks the table itself.
    TbxlHandle handle = table.handle();
};

TEST_F(Metadata, IsSavedAndLeavesTheTableChangeable) {
    ASSERT_TRUE(TbxlSetMetadataValue(handle, "\\LU\\Simple Aggregation\\Coincident Point Distance", "10"));
    ASSERT_TRUE(TbxlSetMetadataValue(handle, "\\LU\\Simple Aggregation\\Method", "Average"));
    ASSERT_TRUE(TbxlSaveMetadata(handle));
    table.close();
    EXPECT_EQ(folder.read("t.TAB"), withCrLf(R"(!table
!version 300
!charset WindowsLatin1

Definition Table
  Type NATIVE Charset "WindowsLatin1"
  Fields 2
    Name Char (10) ;
    Value Float ;
ReadOnly
begin_metadata
"\LU" = ""
"\LU\Simple Aggregation" = ""
"\LU\Simple Aggregation\Coincident Point Distance" = "10"
"\LU\Simple Aggregation\Method" = "Average"
"\IsReadOnly" = "FALSE"
end_metadata
)"));
    table = Table::open(folder.path("t.TAB"), updateMode);
    // The file says ReadOnly, but the key \\IsReadOnly with FALSE lifts that here, so the insert
    // succeeds.
    EXPECT_EQ(table.insertRow({"a"}), 1);
    EXPECT_EQ(metadataValue(table.handle(), "\\lu\\simple aggregation\\METHOD"), "Average");
}

TEST_F(Metadata, KeysAreListedAndDeletedWithoutHarmToTheirNeighbours) {
    // The value is the key without its leading backslash.
    for (const char* key : {"\\A\\X", "\\B", "\\C"}) ASSERT_TRUE(TbxlSetMetadataValue(handle, key, key + 1));
    EXPECT_THAT(below(handle, "\\a"), ElementsAre(Pair("X", "A\\X")));

    // Refused are the root, a key without a backslash, an unknown key and the library's own
    // read-only mark.
    for (const char* key : {"\\", "B", "\\None", "\\IsReadOnly"}) {
        EXPECT_EQ(errorOf(TbxlDeleteMetadataKey(handle, key)), 1928) << key;
    }
    ASSERT_TRUE(TbxlDeleteMetadataKey(handle, "\\A"));
    EXPECT_THAT(below(handle, "\\"), ElementsAre(Pair("IsReadOnly", "FALSE"), Pair("B", "B"), Pair("C", "C")));
    EXPECT_EQ(metadataValue(handle, "\\C"), "C");
    EXPECT_THAT(below(handle, "\\B"), ElementsAre());
    // Listing a key that has nothing below it also leaves this error.
    EXPECT_EQ(TbxlGetLastError(), 1928);
}

TEST_F(Metadata, BadTextsAreRefused) {
    // A part named +1 would be mistaken for the continuation of a long value.
    for (const char* key : {"\\a\"b", "\\a\nb", "\\a\\\\b", "\\a\\+1", "a", "\\"}) {
        EXPECT_EQ(errorOf(TbxlSetMetadataValue(handle, key, "v")), 1999) << key;
    }
    EXPECT_EQ(errorOf(TbxlSetMetadataValue(handle, "\\a", "two\rlines")), 1999);
    // Setting the read-only mark leaves no error, yet nothing is stored, as the empty list below
    // shows.
    EXPECT_EQ(errorOf(TbxlSetMetadataValue(handle, "\\isreadonly", "TRUE")), 0);
    EXPECT_THAT(below(handle, "\\"), ElementsAre());
}

TEST_F(Metadata, OfOtherWritersIsReadOnlyButSavingItLocksNothing) {
    table.close();
    // The added block has no read-only mark of its own. The metadata then cannot be changed, and
    // the attempt leaves no error.
    folder.write("t.TAB", folder.read("t.TAB") + "begin_metadata\n\"\\a\" = \"long\"\nend_metadata\n");
    table = Table::open(folder.path("t.TAB"), updateMode);
    EXPECT_EQ(errorOf(TbxlSetMetadataValue(table.handle(), "\\a", "v")), 0);
    char value[3];
    EXPECT_TRUE(TbxlGetMetadataValue(table.handle(), "\\a", value, sizeof value));
    // A buffer of 3 takes two characters and the closing zero; cutting "long" short still counts
    // as success.
    EXPECT_STREQ(value, "lo");

    ASSERT_TRUE(TbxlSaveMetadata(table.handle()));
    table.close();
    EXPECT_THAT(folder.read("t.TAB"), HasSubstr("long"));
    EXPECT_TRUE(Table::open(folder.path("t.TAB"), updateMode).isWritable());
}

}  // namespace
}  // namespace tabrix
