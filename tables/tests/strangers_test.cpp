// Odd names, namesakes and planted links: none of them costs a file of another table.
#include "tables/strangers.h"

#include <filesystem>

#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using samples::rowTexts;
using testing::ElementsAre;
using testing::SizeIs;

class Strangers : public TableFixture {
protected:
    // Whatever bears the name goes first, because a link cannot be created over an existing file.
    // A relative target is looked up from the folder of the link.
    void link(const std::string& name, const std::string& target) const {
        std::filesystem::remove(folder.path(name));
        std::filesystem::create_symlink(target, folder.path(name));
    }

    std::string writeIndexedTable(std::string_view name, int kind = nativeKind) const {
        // The table is a temporary that lasts to the end of the statement, so it is closed again
        // when the path is returned.
        checkResult(TbxlCreateFieldIndex(Table::open(writeTable(name, kind), updateMode).handle(), 1));
        return folder.path(name);
    }
};

TEST_F(Strangers, NamesThatWouldFindAnotherTablesFilesAreRefused) {
    writeTable("wells.tab");
    const Table other = Table::open(writeTable("other.tab"), updateMode);
    // The file holds a valid definition under an ending that is not one of a definition. Removing
    // a table by that name must be refused too.
    folder.write("wells.dbf", folder.read("wells.tab"));
    // A refusal must come before anything is written, so the whole folder is compared at the end.
    const auto before = contents();
    for (const char* name : {" wells.tab", "wells .tab", " new.tab", "wells.txt", "WELLS.TXT", "wells"}) {
        EXPECT_EQ(errorOf([&] { writeTable(name); }), 644) << name;
    }
    for (const char* name : {" wells.tab", "wells .tab"})
        EXPECT_EQ(errorOf(TbxlRenameTable(other.handle(), name)), 644);
    EXPECT_EQ(errorOf([&] { Table::open(folder.path("wells.dbf"), updateMode).remove(); }), 644);
    EXPECT_EQ(contents(), before);
}

TEST_F(Strangers, TablesThatDifferInCaseOnlyKeepTheirOwnFiles) {
    const std::string lower = writeIndexedTable("roads.TAB");
    const auto before = contents();
    samples::writePlainTable(folder.path("other.TAB"), nameAndValue(), {"x"});
    // Only the definition and the data are moved, so "Roads" has no map and no index, while the
    // files of "roads" lie within reach under nearly the same names.
    for (const std::string ending : {".TAB", ".DAT"})
        std::filesystem::rename(folder.path("other" + ending), folder.path("Roads" + ending));

    Table upper = Table::open(folder.path("Roads.TAB"), updateMode);
    // A coordinate system here would mean that the map of "roads" had been taken for its own.
    EXPECT_FALSE(upper.coordSys());
    ASSERT_TRUE(TbxlCreateFieldIndex(upper.handle(), 1));
    upper.close();
    // Now the table gets objects, and with them files that differ from those of "roads" in case
    // alone. The removal below must take these and leave the others.
    samples::writePointTable(folder.path("Roads.TAB"), {{1, 1, 1}});
    EXPECT_THAT(rowTexts(folder.path("Roads.TAB")), ElementsAre("1"));
    Table::open(folder.path("Roads.TAB"), updateMode).remove();
    EXPECT_EQ(contents(), before);
}

/// On a disk that ignores case two spellings lead to one table, as a second name of one file does here.
TEST_F(Strangers, BesideATableAreFoundUnderAnySpellingOfItsName) {
    const std::string notes = folder.write("roads.map", "notes of a walk");
    const std::string lower = folder.write("roads.tab", "!table");
    const std::string upper = folder.path("ROADS.tab");
    // Both names now lead to one file, so "roads.map" counts as lying beside "ROADS.tab". Once the
    // link is gone, it belongs to the lower-case name.
    std::filesystem::create_hard_link(lower, upper);
    EXPECT_THAT(strangersBeside(upper), ElementsAre(notes));
    std::filesystem::remove(upper);
    EXPECT_THAT(strangersBeside(upper), ElementsAre()) << "they are another table's";
}

TEST_F(Strangers, ADataFileMayNotBearTheNameOfACompanion) {
    writeTable("source.TAB", dbaseKind);
    for (const char* name : {"x.ind", "y.MAP", "z.id"}) {
        // The data itself is a good dBASE file, so the refusal can rest on the name alone.
        const std::string data = folder.write(name, folder.read("source.DBF"));
        const auto before = contents();
        EXPECT_EQ(errorOf(TbxlRegisterTable(nullptr, data.c_str(), 1)), 644) << name;
        EXPECT_EQ(contents(), before);
    }
}

TEST_F(Strangers, OpeningWritesThroughNoLink) {
    const std::string victim = folder.write("home/thesis", "mine");
    for (const char* name : {"x.IND", "x.ID", "x.~new.TAB", "x.~new.ID", "x.~set", "x.~old.TAB"}) {
        for (const int mode : {readMode, updateMode}) {
            // Each pass needs a fresh table, as opening the last one has rewritten its definition.
            const std::string path = writeIndexedTable("x.TAB", dbaseKind);
            // A definition that is older than its data and no longer fits is written anew, and its index too.
            replaceIn("x.TAB", "Fields 2", "Fields 3 Gone Integer ;");
            setModTime(path, 1000);
            link(name, victim);
            // Finding rows 1 and 3 by key shows that the table was mended although a link stood in
            // the way, not just that the link was spared.
            EXPECT_THAT(rowsWithKey(Table::open(path, mode).handle(), 1, "a"), ElementsAre(1, 3)) << name;
            EXPECT_EQ(folder.read("home/thesis"), "mine") << name;
            platform::removeFile(folder.path(name));
        }
    }
}

TEST_F(Strangers, LinksToTheFilesOfAnotherTableLeaveItAlone) {
    writeIndexedTable("own.TAB", dbaseKind);
    // With equal times own.TAB is no older than its own data, but it is older than the new data of
    // xTAB, whose definition becomes a link to it. That invites a rewrite through the link.
    setModTime(folder.path("own.DBF"), 1000);
    setModTime(folder.path("own.TAB"), 1000);
    const auto own = contents();
    for (const std::string ending : {".MAP", ".IND", ".TAB"}) {
        const std::string name = "x" + ending.substr(1);
        const std::string path =
            samples::writePlainTable(folder.path(name + ".TAB"), {nameAndValue()[0]}, {}, dbaseKind);
        checkResult(TbxlCreateFieldIndex(Table::open(path, updateMode).handle(), 1));
        link(name + ending, folder.path("own" + ending));
        // The insert may succeed or fail, so its result is dropped. What counts is that the bytes
        // of the other table stay the same.
        errorOf([&] { Table::open(path, updateMode).insertRow({"z"}); });
        for (const auto& [file, bytes] : own) EXPECT_EQ(folder.read(file), bytes) << ending << " changed " << file;
    }
}

TEST_F(Strangers, ATableMadeOfLinksIsStillUpdated) {
    const std::string path = writeIndexedTable("own.TAB");
    for (const std::string ending : {".TAB", ".DAT", ".MAP", ".ID", ".IND"}) link("alias" + ending, "own" + ending);
    Table::open(folder.path("alias.TAB"), updateMode).insertRow({"b"});
    // The table has three rows, so row 4 is the one added through the links. Finding it by key
    // shows that the index was reached as well.
    EXPECT_THAT(rowsWithKey(Table::open(path).handle(), 1, "b"), ElementsAre(2, 4));
}

TEST_F(Strangers, ALeftoverJournalThatCannotBeRemovedHindersNoReader) {
    const std::string path = writeTable("t.TAB");
    // The length is given because the text ends in a zero byte, which would otherwise be lost.
    platform::setReadOnly(folder.write("t.~set", std::string("1+t.TAB\0", 8)), true);
    // A file inside makes "t.~old.TAB" a folder that is not empty, which cannot be removed like a
    // file.
    folder.write("t.~old.TAB/in the way", "");
    EXPECT_THAT(rowTexts(path), SizeIs(3));
}

}  // namespace
}  // namespace tabrix
