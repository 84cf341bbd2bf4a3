#include "tables/files/file_id.h"

#include <unistd.h>

#include "platform/path.h"
#include "tables/errors/error_list.h"
#include "tables/files/text_lines.h"
#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

using testing::ElementsAre;
using Files = DataFixture;

TEST_F(Files, OnlyKnownExtensionsAreReplaced) {
    EXPECT_EQ(ChangeExtensionByKind("/a.b/roads.dat", FileKind::Id), "/a.b/roads.ID");
    EXPECT_EQ(ChangeExtensionByKind("/a/ roads .TAB", FileKind::Map), "/a/roads.MAP");
    EXPECT_EQ(TabPathForFile("/a/roads.old"), "/a/roads.old.TAB");
    EXPECT_EQ(TabPathForFile("/a/roads.tab"), "/a/roads.");
    EXPECT_EQ(BuildFilePath("/none/../a/./roads.xyz", FileKind::Map), "/a/roads.xyz.MAP");
    EXPECT_EQ(BuildFilePath("/a/roads.xyz", FileKind::Txt), "/a/roads.xyz");
}

TEST_F(Files, NamesInFilesAreFoundWhateverTheirSpelling) {
    const std::string data = folder.write("Sub/roads.ind", "");
    const std::string tab = folder.path("roads.TAB");
    EXPECT_EQ(ResolveRelativePath("sub\\ROADS.IND", tab), data);
    EXPECT_EQ(BuildFilePath(folder.path("Sub/roads.TAB"), FileKind::Ind), data);
    EXPECT_EQ(GetRelativeFilePath(data, tab), "Sub/roads.ind");
    EXPECT_EQ(GetRelativeFilePath(tab, data), tab);
}

TEST_F(Files, AFileIsClaimedOnceUnderAllItsNames) {
    const std::string path = folder.write("a/x.DAT", "1");
    const std::string other = folder.write("A/x.DAT", "2");
    ASSERT_EQ(symlink(path.c_str(), folder.path("link.DAT").c_str()), 0);
    {
        const FileId first = RegisterFile(path);
        EXPECT_FALSE(RegisterFile(folder.path("a/X.dat")));
        EXPECT_EQ(takeError(), 432);
        EXPECT_TRUE(IsFileRegistered(folder.path("link.DAT")));
        EXPECT_FALSE(IsFileRegistered(other));
    }
    EXPECT_FALSE(IsFileRegistered(path));
}

TEST_F(Files, OpensAreCountedAndWritersAreAlone) {
    FileId file = RegisterFile(folder.write("x", "abc"));
    FileId rival = RegisterFileNoCheck(file.path());
    ASSERT_TRUE(OpenFileId(file, AccessMode::Read) && OpenFileId(rival, AccessMode::Read));
    EXPECT_FALSE(OpenFileId(file, AccessMode::Update));
    EXPECT_EQ(takeError(), 825);
    EXPECT_FALSE(OpenFileId(file, AccessMode::Create));
    EXPECT_EQ(takeError(), 964);
    std::string bytes(10, '?');
    EXPECT_EQ(ReadAt(file, 1, bytes.data(), bytes.size()), 2);

    ASSERT_TRUE(CloseFileId(rival) && OpenFileId(file, AccessMode::Update));
    EXPECT_FALSE(OpenFileId(rival, AccessMode::Create));
    EXPECT_TRUE(WriteAt(file, 5, "z", 1));
    EXPECT_TRUE(CloseFileId(file) && file.isOpen() && CloseFileId(file));
    EXPECT_FALSE(CloseFileId(file));
    EXPECT_EQ(takeError(), 366);
    EXPECT_EQ(folder.read("x"), bytesOf({'a', 'b', 'c', 0, 0, 'z'}));
}

TEST_F(Files, FailedOpensNameTheFile) {
    FileId missing = RegisterFile(folder.path("gone.DAT"));
    EXPECT_FALSE(OpenFileId(missing, AccessMode::Read));
    EXPECT_EQ(pendingErrors().at(0).firstText, "gone.DAT");
    EXPECT_EQ(takeError(), 370);

    FileId locked = RegisterFile(folder.write("locked", ""));
    platform::setReadOnly(locked.path(), true);
    EXPECT_FALSE(OpenFileId(locked, AccessMode::Update));
    EXPECT_EQ(takeError(), 825);

    std::vector<FileId> many;
    while (many.size() < 300 && OpenFileId(many.emplace_back(RegisterFileNoCheck(locked.path())), AccessMode::Read)) {
    }
    EXPECT_EQ(many.size(), 256U);
    EXPECT_EQ(takeError(), 368);
}

TEST_F(Files, RenamingNeverReplaces) {
    FileId file = RegisterFile(folder.write("a.MAP", "a"));
    folder.write("b.MAP", "b");
    EXPECT_FALSE(RenameFileById(file, "b.TAB", FileKind::Map));
    EXPECT_EQ(takeError(), 859);
    EXPECT_TRUE(RenameFileById(file, "c.TAB", FileKind::Map));
    EXPECT_EQ(file.path(), folder.path("c.MAP"));
    EXPECT_EQ(folder.read("b.MAP") + folder.read("c.MAP"), "ba");
}

TEST_F(Files, AGroupIsDeletedWholeOrNotAtAll) {
    std::vector paths{folder.write("a", "1"), folder.path("b"), folder.write("c", "3")};
    EXPECT_FALSE(DeleteFilesSafely(paths));
    EXPECT_THAT(folder.names(), ElementsAre("a", "c"));
    folder.write("b", "2");
    EXPECT_TRUE(DeleteFilesSafely(paths));
    EXPECT_THAT(folder.names(), ElementsAre());
}

TEST_F(Files, TemporaryNamesAreTakenAtOnce) {
    EXPECT_NE(MakeTempFileName(folder.path()), MakeTempFileName(folder.path()));
    const auto isTemporary = testing::MatchesRegex("~MAP[0-9]{4}\\.TMP");
    EXPECT_THAT(folder.names(), ElementsAre(isTemporary, isTemporary));
    EXPECT_THROW(MakeTempFileName(folder.path("missing")), platform::FileError);
}

TEST_F(Files, LinesOfAnyLengthAndEnding) {
    // Lengths around that of the reader's buffer, so that a CR and a Ctrl-Z come to lie at its end.
    for (const std::size_t length : {0, 65527, 65534, 65535, 65536, 200'000}) {
        const std::string first(length, 'x');
        FileId file = RegisterFile(folder.write("t.TXT", first + "\r\n\x8E\r\rb\nc\x1A"));
        ASSERT_TRUE(OpenFileId(file, AccessMode::Update));
        LineReader reader(file, CharsetId::MacRoman);
        std::vector<std::string> lines;
        for (std::string line; reader.ReadFileLine(line);) lines.push_back(line);
        EXPECT_THAT(lines, ElementsAre(first, "\xE9", "", "b", "c"));

        EXPECT_TRUE(LineWriter(file, reader.position(), CharsetId::MacRoman).WriteFileText("\n\xE9\n"));
        EXPECT_THAT(folder.read("t.TXT"), testing::EndsWith("b\nc\r\x8E\r"));
    }
}

}  // namespace
}  // namespace tabrix
