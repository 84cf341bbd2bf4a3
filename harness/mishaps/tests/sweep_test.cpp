// Whatever file call fails, and whenever the process or the machine stops, the files are the old ones or the new ones.
#include "harness/mishaps/sweep.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "desk/data/table_failures.h"
#include "desk/data/table_file.h"
#include "engines/tin/luTIN.h"
#include "gridfile/grid_spool.h"
#include "gridfile/tests/test_grids.h"
#include "harness/mishaps/file_calls.h"
#include "harness/scratch.h"
#include "harness/scratch_in_memory.h"
#include "import/luImp.h"
#include "platform/agreed_loss.h"
#include "platform/path.h"
#include "platform/text.h"
#include "spatial/point_file.h"
#include "spatial/vkSpatial.h"
#include "tables/tests/sample_tables.h"

namespace harness {
namespace {

using gridfile::OpenGrid;
using gridfile::throwIfFailed;
using tabrix::checkResult;
using tabrix::FieldType;
using tabrix::makeFieldInfo;
using tabrix::Table;

/// Grids and tables of different seeds differ in every file.
void makeHill(const std::string& path, int seed, int side = 4) {
    testgrids::makeGrid(path, gridfile::Lattice::fromCorner(seed, 0, 1, side, side),
                        [seed](double x, double y) { return seed + std::sin(x) * y; },
                        {.stops = {{0, 0, 0, 0}, {10, 255, 255, 255}}});
}

/// Its dictionary lies across the end of a page.
void makeClasses(const std::string& path) {
    testgrids::makeClassGrid(path, {{1, 2}, {3, 1}}, {"sand", std::string(4000, 'c'), "rock"});
}

// Seed 1 gives two rows with depths 1 and 2, seed 2 gives three with 2, 3 and 4. The seed is also
// the x of each point, so rows and objects both show which table they belong to.
void makeWells(const std::string& path, int seed, int kind = tabrix::nativeKind) {
    tabrix::RowWriter writer(path,
                             {{makeFieldInfo("Depth", FieldType::Decimal, 8, 2)}, tabrix::samples::coordSysOf(), kind});
    for (int row = 0; row <= seed; ++row) {
        const tabrix::TbxlObject point = tabrix::samples::pointAt(seed, row);
        writer.add({seed + row}, &point);
    }
    // The index is made before `finish`, so it belongs to what is committed. `describeTable` later
    // searches by it.
    checkResult(tabrix::TbxlCreateFieldIndex(writer.table().handle(), 1));
    writer.finish();
}

// The hash only has to tell contents apart within one run, so it need not be the same elsewhere.
std::string digestOf(const std::string& path) {
    return std::to_string(std::hash<std::string>()(platform::readWholeFile(path)));
}

std::string describeRaster(const std::string& path, gridfile::RasterTable table) {
    const std::string file = gridfile::rasterFilePath(path, table.fileName, table.charset);
    // The heights are dropped; the grid is read so that one that cannot be read shows itself here.
    // A bitmap is not a grid and is only hashed.
    if (!platform::hasExtension(file, ".bmp")) testgrids::readGrid(path);
    table.metadata.clear();  // holds the time
    return std::to_string(std::hash<std::string>()(table.text())) + " over " + digestOf(file);
}

std::string describeTable(const std::string& path) {
    Table table = Table::open(path, tabrix::updateMode);
    std::string text = std::to_string(table.fieldCount()) + " fields";
    // A row that cannot be fetched ends the list early, which makes the text differ from that of a
    // whole table.
    for (int row = 1; table.rowCount() >= row && table.fetch(row); ++row) {
        int found = 0;
        // The depth of each row is looked up through the index. As the depths in these tables
        // differ, the key found should lead back to the same row, and an index from another state
        // of the table gives other numbers. Without an index the key stays 0.
        if (table.fields()[0].indexed)
            tabrix::TbxlFindByKey(table.handle(), 1, table.text(1).c_str(), tabrix::findFirst, &found);
        const tabrix::TbxlObject object = table.object();
        text += platform::formatted(", %s at %g, key %d", table.rowText().c_str(),
                                    object.isNone() ? -1 : object.point.position.x, found);
    }
    return text;
}

/// Tables and grids have to settle their files by themselves.
std::string describe(const std::string& path) {
    // Wells are described as tables, other names with this extension as grids. All other files are
    // settled first and then hashed.
    try {
        if (platform::hasExtension(path, ".TAB") && platform::fileNameOf(path).starts_with("wells"))
            return describeTable(path);
        if (platform::hasExtension(path, ".tab"))
            return describeRaster(path, gridfile::RasterTable::read(path).value());
        platform::settleFiles(path);
        return digestOf(path);
    } catch (const std::exception&) {
        // A missing file is a state like any other, as after a deletion. A file that is there but
        // cannot be read is not, so its failure goes on to the caller.
        if (platform::fileExists(path)) throw;
        return "none";
    }
}

/// Gives the path of a file in the test's folder, which stays valid.
using Paths = std::function<const char*(const char* name)>;

// `prepare` leaves the old files and `run` turns them into the new ones; the sweep disturbs `run`
// alone. `files` names what is described, so a file that is to be judged has to be listed. Both
// are plain function pointers, so their lambdas cannot capture and get all paths through `Paths`.
struct Case {
    const char* name;
    std::vector<const char*> files;
    void (*prepare)(const Paths& path);
    void (*run)(const Paths& path);
};

// The suite takes its test names from this output, so names must be unique and consist of letters
// and digits.
void PrintTo(const Case& tried, std::ostream* out) {
    *out << tried.name;
}

void twoTables(const Paths& path) {
    makeWells(path("wells.TAB"), 1);
    makeWells(path("wells2.TAB"), 2, tabrix::dbaseKind);
}

void twoGrids(const Paths& path) {
    makeHill(path("a.tab"), 1);
    makeHill(path("b.tab"), 2);
}

// Adds a column and a row at once, so that both the structure and the contents change in one
// commit.
void addColumn(const std::string& path) {
    desk::LoadedTable table = desk::readTable(path);
    table.contents.addColumn({"Yield"});
    table.contents.addRow({"7"});
    desk::rewriteTable(path, table.contents, table.state);
}

void shade(const std::string& path, double azimuth) {
    const OpenGrid grid(path);
    throwIfFailed(gridfile::luHillShadeGRD(grid.get(), azimuth, 45, 127, 30, nullptr));
    // The shading is written to the file here, while the grid is still open.
    throwIfFailed(gridfile::UpdateGridFile(grid.get()));
}

void look(const Paths& path, double height) {
    const OpenGrid grid(path("a.tab"));
    // The height also serves as the y of the starting point, so looks from heights 1 and 2 differ
    // in their line as well as in their profile.
    const double fromX = 1, fromY = height, toX = 4, toY = 3, flat = 0;
    double answers[3];
    spatial::PTPProfileSample samples[5];
    // The count is handed over by address and starts as the room in `samples`. The two fives have
    // to stay equal.
    std::int32_t visible = 0, sampleCount = 5;
    throwIfFailed(spatial::luInterVisibility(grid.get(), path("profile.kvf"), path("line.kvf"), &fromX, &fromY, &height,
                                             &toX, &toY, &height, &flat, "", &visible, answers, answers + 1,
                                             answers + 2, &sampleCount, samples));
}

// The points form a right-angled triangle with two sides of `size`. The length handed over is that
// of its longest side: about 4.24 for size 3 and 5.66 for size 4.
void triangulate(const Paths& path, double size) {
    spatial::PointFileHeader header;
    header.coordSys = testgrids::planeInMetres;
    spatial::PointFileWriter writer(path("points.pnt"), header);
    writer.add({0, 0, 1});
    writer.add({size, 0, 2});
    writer.add({0, size, 3});
    // The points have to be complete on disk before the next call reads them.
    writer.finish();
    throwIfFailed(tin::luGetTriangles(path("points.pnt"), path("points.tri"), std::hypot(size, size), 0, 1, nullptr));
}

void gridTriangles(const Paths& path) {
    throwIfFailed(tin::luCellTriLinearRun(path("points.tri"), path("a.tab"), 1, 1, path("net.kvf"), nullptr));
}

// In each case the files before and after have to differ in their descriptions, or a mixture could
// pass for one of them. That is why the preparations use other seeds, heights or angles than the
// runs.
const Case cases[] = {
    {"WritingATableOverAnother",
     {"wells.TAB"},
     twoTables,
     [](const Paths& path) { tabrix::samples::writePointTable(path("wells.TAB"), {{5, 5, 5}}); }},
    {"CreatingATableOverAnother",
     {"wells2.TAB"},
     twoTables,
     [](const Paths& path) { Table::create(path("wells2.TAB"), {{makeFieldInfo("N", FieldType::Integer)}}); }},
    {"WritingATableOverAStrangersFile",
     {"wells3.TAB", "wells3.dat"},
     [](const Paths& path) { platform::writeWholeFile(path("wells3.dat"), "1 2 3\n"); },
     [](const Paths& path) {
         // The file in the way belongs to no table, so its loss is agreed to before a table of
         // that name is written.
         platform::agreeToLose(path("wells3.dat"));
         makeWells(path("wells3.TAB"), 2);
     }},
    {"InspectingPoints",
     {"wells.TAB"},
     [](const Paths& path) {
         twoTables(path);
         twoGrids(path);
     },
     [](const Paths& path) {
         const OpenGrid grid(path("a.tab"));
         // The call takes an array of grids; the address of this one pointer serves as an array of
         // one.
         gridfile::GridHeader* inspected = grid.get();
         const std::int32_t column = 1;
         throwIfFailed(spatial::luPointInspectionVarA(path("wells.TAB"), &column, 1, &inspected, -1, nullptr));
     }},
    {"CommittingATable", {"wells.TAB"}, twoTables, [](const Paths& path) { addColumn(path("wells.TAB")); }},
    {"CommittingADbaseTable", {"wells2.TAB"}, twoTables, [](const Paths& path) { addColumn(path("wells2.TAB")); }},
    {"RenamingATableOverAnother",
     {"wells.TAB", "wells2.TAB"},
     twoTables,
     [](const Paths& path) {
         // The temporary table lives until the end of the whole expression, so its handle stays
         // valid throughout the renaming.
         checkResult(tabrix::TbxlRenameTable(Table::open(path("wells.TAB"), tabrix::updateMode).handle(), "wells2"));
     }},
    {"RenamingATableIntoAnotherFolder",
     {"sub/wells.TAB", "wells2.TAB"},
     twoTables,
     [](const Paths& path) {
         checkResult(
             tabrix::TbxlRenameTable(Table::open(path("wells2.TAB"), tabrix::updateMode).handle(), "sub/wells"));
     }},
    {"DeletingATable",
     {"wells.TAB", "wells.DAT", "wells.MAP"},
     twoTables,
     [](const Paths& path) { desk::deleteTable(path("wells.TAB")); }},
    {"WritingAGridOverAnother", {"a.tab"}, twoGrids, [](const Paths& path) { makeHill(path("a.tab"), 3); }},
    {"WritingTwoGridsTogether",
     {"c.tab", "b.tab"},
     twoGrids,
     [](const Paths& path) {
         throwIfFailed(spatial::luCalcSlopeAspectVarA(OpenGrid(path("a.tab")).get(), path("b.tab"), path("c.tab"), "",
                                                      "", 0, 0, 3, nullptr));
     }},
    {"CopyingAGrid",
     {"a.tab", "b.tab"},
     twoGrids,
     [](const Paths& path) { throwIfFailed(spatial::luCopyGrid(path("a.tab"), path("b.tab"))); }},
    {"RenamingAGridOverAnother",
     {"a.tab", "b.tab"},
     twoGrids,
     [](const Paths& path) { throwIfFailed(spatial::luRenameGrid(path("a.tab"), path("b.tab"))); }},
    {"RenamingAGridIntoAnotherFolder",
     {"sub/c.tab", "a.tab"},
     twoGrids,
     [](const Paths& path) { throwIfFailed(spatial::luRenameGrid(path("a.tab"), path("sub/c.tab"))); }},
    {"DeletingAGrid",
     {"a.tab", "a.grd"},
     twoGrids,
     [](const Paths& path) { throwIfFailed(spatial::luDeleteGrid(path("a.tab"))); }},
    {"ExportingABitmap",
     {"map.tab"},
     [](const Paths& path) {
         twoGrids(path);
         // The old bitmap shows grid b and the run draws grid a, so the two differ.
         throwIfFailed(spatial::luGrid2BitMap(OpenGrid(path("b.tab")).get(), path("map.bmp"), nullptr));
     },
     [](const Paths& path) {
         throwIfFailed(spatial::luGrid2BitMap(OpenGrid(path("a.tab")).get(), path("map.bmp"), nullptr));
     }},
    {"ImportingAGrid",
     {"a.tab"},
     [](const Paths& path) {
         twoGrids(path);
         platform::writeWholeFile(
             path("in.asc"), "ncols 2\nnrows 2\nxllcorner 0\nyllcorner 0\ncellsize 1\nNODATA_value -9\n1 2\n3 4\n");
     },
     [](const Paths& path) {
         gridimport::IMPORTINFO info{};
         // The first call fills `info` from the text file, and the second needs it to import the
         // grid.
         throwIfFailed(gridimport::luImportVarA(gridimport::describeMode, &info, path("in.asc"), "", nullptr, nullptr));
         throwIfFailed(
             gridimport::luImportVarA(gridimport::importMode, &info, path("in.asc"), path("a.tab"), nullptr, nullptr));
     }},
    {"WritingALineOfSight",
     {"profile.kvf", "profile.kvd", "line.kvf", "line.kvd"},
     [](const Paths& path) {
         twoGrids(path);
         look(path, 1);
     },
     [](const Paths& path) { look(path, 2); }},
    {"GriddingTrianglesWithTheirNet",
     {"net.kvf", "net.kvd", "a.tab"},
     [](const Paths& path) {
         // The old grid and net come from the triangle of size 3. The triangles are then made
         // again with size 4, so that the run has something new to grid.
         triangulate(path, 3);
         gridTriangles(path);
         triangulate(path, 4);
     },
     gridTriangles},
    {"SavingClasses",
     {"a.tab"},
     [](const Paths& path) { makeClasses(path("a.tab")); },
     [](const Paths& path) {
         const OpenGrid grid(path("a.tab"));
         throwIfFailed(gridfile::luUpdateClassString(grid.get(), 1, "sand and gravel"));
         // The result is kept and thrown only after the flag is cleared; thrown at once, it would
         // skip the clearing.
         const gridfile::LuErrorCode result = gridfile::UpdateGridFile(grid.get());
         grid->dirty = 0;  // or the close would try again
         throwIfFailed(result);
     }},
    {"ShadingAnew",
     {"a.tab"},
     [](const Paths& path) {
         // 70 by 70 cells instead of the usual 4 by 4, so the shading has far more to write.
         makeHill(path("a.tab"), 1, 70);
         shade(path("a.tab"), 315);
     },
     [](const Paths& path) { shade(path("a.tab"), 90); }},
    {"ChangingTheZRange",
     {"a.tab"},
     twoGrids,
     [](const Paths& path) { throwIfFailed(gridfile::luSetZRange(OpenGrid(path("a.tab")).get(), -10, 10)); }},
};

TEST(FileFailures, AreToldWithTheNameOfTheFile) {
    const ScratchFolder folder;
    makeWells(folder.path("wells.TAB"), 1);
    const FileCallWatch watch(folder.path(), [](const FileCall& call) {
        // Only the opening of the data file fails, so the message must name that file and not the
        // table that was asked for.
        return call.name == "open" && call.path.ends_with("wells.DAT") ? EIO : 0;
    });
    try {
        // Reaching the line after this one means that the failure was swallowed, which is a
        // failure of the test.
        desk::explainingFailures("wells.TAB", "opened", [&] { desk::readTable(folder.path("wells.TAB")); });
        ADD_FAILURE();
    } catch (const desk::HostError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr(R"(Its file "wells.DAT" cannot be read.)"));
    }
}

TEST(FileFailures, WorkFilesGoElsewhereFromADiskThatHasRoomForTheGridAlone) {
    const ScratchFolder folder;
    bool isFull = false;
    // Each attempt to reserve room in this folder is answered as by a full disk, while all other
    // calls go through.
    const FileCallWatch watch(folder.path(), [&](const FileCall& call) {
        const bool takesRoom = call.name == "fallocate";
        isFull = isFull || takesRoom;
        return takesRoom ? ENOSPC : 0;
    });
    // Without memory of its own, the spool has to turn to a file even for these three heights.
    constexpr std::size_t noMemory = 0;
    EXPECT_NO_THROW(gridfile::GridSpool(folder.path("hill.tab"), 3, 1, noMemory).writeRows(0, std::vector(3, 1.F)));
    // Shows that room was asked for in the folder and denied; otherwise the spool would not have
    // been tested.
    EXPECT_TRUE(isFull);
}

class Mishaps : ScratchInMemory, public testing::TestWithParam<Case> {
protected:
    void SetUp() override { ASSERT_EQ(spatial::luInit("WindowsLatin1", 0), 0); }
    void TearDown() override { spatial::luTerm(); }

    const ScratchFolder folder;
};

TEST_P(Mishaps, LeaveTheOldFilesOrTheNew) {
    const Case& tried = GetParam();
    const std::string root = std::filesystem::canonical(folder.path()).string() + '/';
    std::set<std::string> paths;
    // The elements of a `std::set` stay where they are when others are added, so the pointers
    // remain valid. Asking for a name twice gives the same string.
    const Paths path = [&](const char* name) { return paths.insert(root + name).first->c_str(); };
    // Some cases move files into this folder, and they need it to be there.
    platform::makeFolders(path("sub"));
    tried.prepare(path);

    const auto describeAll = [&] {
        std::string text;
        // All files go into one text, so a new file beside an old one gives a text that is neither
        // the old nor the new.
        for (const char* name : tried.files) text += std::string(name) + ": " + describe(path(name)) + "; ";
        return text;
    };
    const SweepResult result = sweep({root, [&] { tried.run(path); }, describeAll});
    EXPECT_EQ(result.faults.size(), 0U) << testing::PrintToString(result.faults);
    EXPECT_GT(result.calls, 5) << "The file calls went unheard";
    // The numbers go into the test report, where they show how much of each case was disturbed.
    RecordProperty("calls", result.calls);
    RecordProperty("crashes", result.crashes);
}

INSTANTIATE_TEST_SUITE_P(While, Mishaps, testing::ValuesIn(cases), testing::PrintToStringParamName());

}  // namespace
}  // namespace harness
