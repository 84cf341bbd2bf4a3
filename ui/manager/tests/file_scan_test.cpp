#include "ui/manager/file_scan.h"

#include <QFile>

#include "harness/scratch.h"
#include "platform/file.h"
#include "platform/ui/tests/scripted_user.h"

namespace gridman {
namespace {

using platform::ui::toQt;

class FileScan : public testing::Test {
protected:
    FileScan() {
        scan.Directory = toQt(folder.path(""));
        scan.IncDirName = false;
    }

    void write(const std::string& name, const std::string& bytes, QDate day = QDate::currentDate()) const {
        platform::writeWholeFile(folder.path(name), bytes);
        QFile file(toQt(folder.path(name)));
        ASSERT_TRUE(file.open(QIODevice::Append));
        file.setFileTime(QDateTime(day, {12, 5, 9}), QFileDevice::FileModificationTime);
    }

    QString found() {
        scan.StartScan();
        return scan.results().join('|');
    }

    const harness::ScratchFolder folder;
    TFileScan scan;
};

TEST_F(FileScan, ATextCountsTheSameWhereverTheBlocksEnd) {
    struct Case {
        std::string contents;
        TextPlace place;
        bool isFound;
    };
    const Case cases[] = {
        {"concatenate", sst_Normal, true}, {"concat ", sst_Word, false},    {" cats", sst_Word, false},
        {" CAT,", sst_Word, true},         {" cats", sst_Prefix, true},     {"concat", sst_Prefix, false},
        {"concat", sst_Suffix, true},      {"concats cat", sst_Word, true}, {{"\0cat\0s", 6}, sst_Word, true},
        {{"ca\0t", 4}, sst_Normal, false},
    };
    scan.SearchStrings = {"cat"};
    for (const auto& [contents, place, isFound] : cases) {
        scan.SearchStringType = place;
        for (std::size_t before = 29988; before <= 30001; ++before) {
            platform::File(folder.path("a"), platform::OpenMode::Create).write(std::string(before, 'x') + contents);
            EXPECT_EQ(scan.accepts(folder.path("a")), isFound) << contents << " behind " << before;
        }
    }
}

TEST_F(FileScan, FilesHoldAllAnyOrNoneOfTheTexts) {
    write("both", "oak" + std::string(70000, ' ') + "Elm");
    write("none", "");
    write("one", "oak");
    scan.SearchStrings = {"elm", "oak"};
    EXPECT_EQ(found(), "both|one");
    scan.SearchType = st_Not;
    EXPECT_EQ(found(), "none");
    scan.SearchType = st_And;
    EXPECT_EQ(found(), "both");
    scan.CaseSense = true;
    EXPECT_EQ(found(), "");
}

TEST_F(FileScan, FoldersAreWalkedWithoutLinksUntilTheLimit) {
    platform::makeFolders(folder.path("maps.2024/deep"));
    QFile::link(toQt(folder.path("")), toQt(folder.path("maps.2024/loop")));
    for (const char* name : {"b.TAB", "a.grd", "c.txt", ".d.tab", "maps.2024/e.tab", "maps.2024/deep/f.tab"}) {
        write(name, "");
    }
    scan.FileSpecs = "*.tab;*.grd";
    EXPECT_EQ(found(), "b.TAB|a.grd|e.tab|f.tab");
    scan.MatchLimit = 3;
    EXPECT_EQ(found(), "b.TAB|a.grd|e.tab|  *** Search Match Limit has been meet!  Search Stopped.");
    scan.isAbandoned = [] { return true; };
    scan.FileType = QDir::Hidden;
    EXPECT_EQ(found(), ".d.tab");
}

TEST_F(FileScan, SizeAgeAndDaysFilterAndShow) {
    write("leap", std::string(1500, 'x'), {2024, 2, 29});
    write("recent", "x", QDate::currentDate().addDays(-3));
    scan.FileAge = 30;
    scan.FileAgeComp = fctLessThan;
    EXPECT_EQ(found(), "recent");
    scan.FileAgeComp = fctNone;
    scan.FileSize = 1500;
    scan.FileSizeComp = fctLessThan;
    EXPECT_EQ(found(), "recent");
    scan.FileSizeComp = fctNone;

    scan.EndDate.setYear(2023);
    scan.EndDate.setMonth(2);
    EXPECT_EQ(found(), "leap|recent") << "A date without its day filters nothing";
    EXPECT_THROW(scan.EndDate.setDay(29), EInvalidStartEndDate);
    EXPECT_THROW(scan.EndDate.setMonth(13), EInvalidStartEndDate);
    EXPECT_THROW(scan.StartDate.setYear(1900), EInvalidStartEndDate);
    scan.EndDate.setYear(2024);
    scan.EndDate.setDay(29);
    EXPECT_EQ(found(), "");
    scan.EndDate.setMonth(3);
    scan.ShowSize = scan.ShowDate = scan.ShowAttr = true;
    EXPECT_EQ(found(), "leap         1,500  2024/02/29  12:05:09  ------");
}

}  // namespace
}  // namespace gridman
