#include "tables/files/file_id.h"

#include <unistd.h>

#include "platform/path.h"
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
        EXPECT_EQ(errorOf([&] { RegisterFile(folder.path("a/X.dat")); }), 432);
        EXPECT_TRUE(IsFileRegistered(folder.path("link.DAT")));
        EXPECT_FALSE(IsFileRegistered(other));
    }
    EXPECT_FALSE(IsFileRegistered(path));
}

TEST_F(Files, OpensAreCountedAndWritersAreAlone) {
    FileId file = RegisterFile(folder.write("x", "abc"));
    FileId rival = RegisterFileNoCheck(file.path());
    OpenFileId(file, AccessMode::Read);
    OpenFileId(rival, AccessMode::Read);
    EXPECT_EQ(errorOf([&] { OpenFileId(file, AccessMode::Update); }), 825);
    EXPECT_EQ(errorOf([&] { OpenFileId(file, AccessMode::Create); }), 964);
    std::string bytes(10, '?');
    EXPECT_EQ(ReadAt(file, 1, bytes.data(), bytes.size()), 2U);

    CloseFileId(rival);
    OpenFileId(file, AccessMode::Update);
    EXPECT_EQ(errorOf([&] { OpenFileId(rival, AccessMode::Create); }), 497);
    WriteAt(file, 5, "z", 1);
    CloseFileId(file);
    EXPECT_TRUE(file.isOpen());
    CloseFileId(file);
    EXPECT_EQ(errorOf([&] { CloseFileId(file); }), 366);
    EXPECT_EQ(folder.read("x"), bytesOf({'a', 'b', 'c', 0, 0, 'z'}));
}

TEST_F(Files, FailedOpensNameTheFile) {
    FileId missing = RegisterFile(folder.path("gone.DAT"));
    try {
        OpenFileId(missing, AccessMode::Read);
        ADD_FAILURE();
    } catch (const TableError& failure) {
        EXPECT_EQ(failure.id(), 370);
        EXPECT_EQ(failure.subject(), "gone.DAT");
    }

    FileId locked = RegisterFile(folder.write("locked", ""));
    platform::setReadOnly(locked.path(), true);
    EXPECT_EQ(errorOf([&] { OpenFileId(locked, AccessMode::Update); }), 825);

    std::vector<FileId> many;
    const auto openMore = [&] {
        while (many.size() < 300) OpenFileId(many.emplace_back(RegisterFileNoCheck(locked.path())), AccessMode::Read);
    };
    EXPECT_EQ(errorOf(openMore), 368);
    EXPECT_EQ(many.size(), 256U);
}

TEST_F(Files, RenamingNeverReplaces) {
    FileId file = RegisterFile(folder.write("a.MAP", "a"));
    folder.write("b.MAP", "b");
    EXPECT_EQ(errorOf([&] { RenameFileById(file, "b.TAB", FileKind::Map); }), 859);
    RenameFileById(file, "c.TAB", FileKind::Map);
    EXPECT_EQ(file.path(), folder.path("c.MAP"));
    EXPECT_EQ(folder.read("b.MAP") + folder.read("c.MAP"), "ba");
}

TEST_F(Files, AGroupIsDeletedWholeOrNotAtAll) {
    std::vector paths{folder.write("a", "1"), folder.path("b"), folder.write("c", "3")};
    EXPECT_EQ(errorOf([&] { DeleteFilesSafely(paths); }), 864);
    EXPECT_THAT(folder.names(), ElementsAre("a", "c"));
    folder.write("b", "2");
    DeleteFilesSafely(paths);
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
        OpenFileId(file, AccessMode::Update);
        LineReader reader(file, CharsetId::MacRoman);
        std::vector<std::string> lines;
        for (std::string line; reader.ReadFileLine(line);) lines.push_back(line);
        EXPECT_THAT(lines, ElementsAre(first, "\xE9", "", "b", "c"));

        LineWriter(file, reader.position(), CharsetId::MacRoman).WriteFileText("\n\xE9\n");
        EXPECT_THAT(folder.read("t.TXT"), testing::EndsWith("b\nc\r\x8E\r"));
    }
}

}  // namespace
}  // namespace tabrix
