#include "gridfile/tests/grid_test.h"
#include "platform/path.h"

namespace gridfile {
namespace {

using Opening = GridTest;
using namespace std::string_literals;

TEST_F(Opening, FillsTheRecord) {
    GridOptions options = exact();
    options.coordSys = "CoordSys Earth Projection 8, 104, \"m\", 9, 0, 1, 0, 0";
    options.description = std::string(40, 'd');
    options.cellSize = 2.5;
    const std::string clause = options.coordSys;
    options.coordSys += "   ";
    const std::string path = values({{1, 2, 3}, {4, 5, 6}}, options);

    const OpenGrid grid(path);
    EXPECT_EQ(grid->gridPath, path);
    EXPECT_EQ(grid->tablePath, table);
    EXPECT_EQ(grid->coordSys, clause);
    EXPECT_STREQ(grid->coordSysName, "Unavailable");
    EXPECT_EQ(grid->description, std::string(32, 'd'));
    EXPECT_STREQ(grid->unitsName, "m");
    EXPECT_EQ(grid->unitsCode, 7U);
    EXPECT_EQ(grid->cellSize, 2.5);
    EXPECT_EQ(grid->file, nullptr);
    EXPECT_EQ(luGetGridHeaderFromName(table.c_str()), grid.get());
    EXPECT_EQ(luGetGridHeaderFromName(path.c_str()), nullptr);

    GridHeader copy = grid.header();
    EXPECT_EQ(luValidateGrid(&copy), 1);
    copy.type = GridType::Classified;
    EXPECT_EQ(luValidateGrid(&copy), 0);
}

TEST_F(Opening, AsksForTheUnitsOfOneClauseOnce) {
    GridOptions options = exact();
    options.coordSys = "CoordSys Earth Projection 1, 33";
    EXPECT_EQ(OpenGrid(values({{1, 2}, {3, 4}}, options))->unitsCode, 64U);
    EXPECT_EQ(spatial.calls(), "units;");
}

TEST_F(Opening, TheTableOfOpenGridsGrowsAndReusesItsSlots) {
    const std::string path = values({{1, 2}, {3, 4}});
    for (int id = 1; id <= 257; ++id) ASSERT_EQ(luOpenGrid(path.c_str(), 1000 + id), id);
    EXPECT_EQ(luCloseGrid(3), 0U);
    EXPECT_EQ(luCloseGrid(3), 0x2000016EU);
    EXPECT_EQ(luOpenGrid(path.c_str(), 77), 3);

    EXPECT_EQ(luGetGridHeaderFromID(512), nullptr);
    EXPECT_NE(platform::lastError(), 0x2000010BU);
    EXPECT_EQ(luGetGridHeaderFromID(513), nullptr);
    EXPECT_EQ(platform::lastError(), 0x2000010BU);
    GridHeader stranger{};
    EXPECT_EQ(luCloseGrid(&stranger), 0U);
    EXPECT_EQ(luCloseGrid(std::intptr_t{0}), 0x2000016EU);

    std::vector<GridHeader*> grids(luGetNumGridsOpen());
    ASSERT_EQ(grids.size(), 257U);
    luGetOpenGridStructs(grids.data());
    EXPECT_EQ(grids[2]->displayHandle, 77U);
    for (GridHeader* grid : grids) EXPECT_EQ(luCloseGrid(grid), 0U);
}

TEST_F(Opening, FindsTheGridThatATableNames) {
    values({{1, 2}, {3, 4}});
    const std::string path = folder.write("maps.tables/Höhe.grd", folder.read("a.grd"));
    EXPECT_EQ(OpenGrid(path)->tablePath, folder.path("maps.tables/Höhe.tab"));
    for (const std::string& name : {"Höhe.grd"s, " höhe.GRD "s, "old\\place\\Höhe.grd"s, "x/Höhe.grd"s, path}) {
        const std::string text = "  Description \"profile of x\"\r\n  FILE \"" + name + "\"\r\n";
        EXPECT_EQ(OpenGrid(folder.write("maps.tables/b.TAB", text))->gridPath, path) << name;
    }
    for (const char* text : {"", "File\r\n", "File \"\"", "File \"gone.grd\""}) {
        EXPECT_EQ(openingStatus(folder.write("c.tab", text)), 0x20000102U) << text;
    }
    EXPECT_EQ(openingStatus(folder.path("none.grd")), 0x20000102U);
}

TEST_F(Opening, NamesWhatIsWrongWithAHeader) {
    values({{1, 2}, {3, 4}});
    const std::pair<void (*)(std::string&), LuErrorCode> cases[] = {
        {[](auto& b) { b[0] = 'X'; }, 0x20000104},
        {[](auto& b) { b[4] = '2'; }, 0x20000104},
        {[](auto& b) { poke(b, 5, 1.0F); }, 0x2000016F},
        {[](auto& b) { poke(b, 5, 2.5F); }, 0x20000170},
        {[](auto& b) { b[9] = 1; }, 0x2000016E},
        {[](auto& b) { b[11] = 0; }, 0x2000016E},
        {[](auto& b) { poke(b, 9, 0xFFFFFFFFU); }, 0x20000103},
        {[](auto& b) { poke(b, 13, 1.0); }, 0x2000016E},
        {[](auto& b) { poke(b, 21, HUGE_VAL); }, 0x2000016E},
        {[](auto& b) { poke(b, 37, std::nan("")); }, 0x2000016E},
        {[](auto& b) { poke(b, 57, -1.0F); }, 0x2000016E},
        {[](auto& b) { b[516] = 65; }, 0x2000016E},
        {[](auto& b) { b[1023] = 2; }, 0x2000016E},
        {[](auto& b) { b[1023] = 1; }, 0x20000103},
        {[](auto& b) { b += "old cells and more trailers\0\0\0\0"s; }, 0},
    };
    for (const auto& [damage, expected] : cases) {
        std::string bytes = folder.read("a.grd");
        damage(bytes);
        EXPECT_EQ(openingStatus(folder.write("bad.grd", bytes)), expected);
    }
}

TEST_F(Opening, TakesADictionaryInAnyOrder) {
    const std::string path = classes({{2, 7}, {3, 9}}, {});
    const std::vector<ClassEntry> entries{{7, {}, "old"}, {0, {}, "none"}, {7, {1, 2, 3}, "seven"}, {2, {}, "two"}};
    const platform::Bytes image = dictionaryImage(entries, {});
    folder.write("a.grc", folder.read("a.grc").substr(0, 1032) + std::string(image.begin(), image.end()));
    {
        const OpenGrid grid(path);
        EXPECT_EQ(grid->classes->count, 2);
        EXPECT_EQ(grid->classes->highest, 7);
        EXPECT_STREQ(grid->classes->items[7]->text, "seven");
        EXPECT_THAT(grid.readAllClasses(), ElementsAre(2, 7, 0, 0));
        luUpdateClassString(grid.get(), 2, "new");
    }
    EXPECT_THAT(readGrid(path).entries, ElementsAre(ClassEntry{2, {}, "new"}, entries[2]));
}

/// One small grid of every kind, as the name and bytes of its file.
class Damage : public GridTest {
protected:
    Damage() {
        for (const int storage : {0, 1}) {
            const OpenGrid grid(values({{1, 2, 9}, {4, null, 6}}, {.storage = static_cast<StorageKind>(storage)}));
            luHillShadeGRD(grid.get(), 315, 45, 127, 30, nullptr);
            UpdateGridFile(grid.get());
            files.emplace_back("bad.grd", folder.read("a.grd"));
        }
        for (const int storage : {0, 2, 16, 18}) {
            classes({{1, 2, 0}, {2, 2, 1}}, {"wood", "field"}, static_cast<StorageKind>(storage));
            files.emplace_back("bad.grc", folder.read("a.grc"));
        }
    }

    /// Opens the file and does all that reads it; the first failure.
    LuErrorCode use(const std::string& name, const std::string& bytes) const {
        const std::string path = folder.path(name);
        platform::File(path, platform::OpenMode::OpenOrCreate).setSize(bytes.size());
        platform::File(path, platform::OpenMode::Update).write(bytes);
        return thrownBy([&] {
            const OpenGrid grid(path);
            ASSERT_LE(grid.lattice().cellCount(), bytes.size());
            grid->isContinuous() ? void(grid.readAllValues()) : void(grid.readAllClasses());
            PointStatus found{};
            double value = 0;
            throwIfFailed(luGetGridValue(0.7, 0.4, grid.get(), &found, &value, nullptr));
            std::vector<std::uint32_t> colours(grid->ncols);
            throwIfFailed(
                luReadGridRGBRow(grid.get(), grid->nrows - 1, 0, grid->ncols, RowDisplay::Shaded, colours.data()));
        });
    }

    std::vector<std::pair<std::string, std::string>> files;
};

TEST_F(Damage, AFileCutAnywhereBeforeItsTrailerIsAReadFailure) {
    for (const auto& [name, bytes] : files) {
        for (std::size_t size = 0; size <= bytes.size(); ++size) {
            ASSERT_EQ(use(name, bytes.substr(0, size)), size < bytes.size() - 4 ? 0x20000103U : 0U) << name << size;
        }
    }
}

TEST_F(Damage, AnyDamagedFieldGivesAStatusWithATextOrIsHarmless) {
    const std::pair<std::size_t, std::size_t> stretches[] = {{0, 63},    {92, 94},   {124, 147},  {255, 257},
                                                             {511, 526}, {966, 975}, {1023, 2000}};
    for (const auto& [name, bytes] : files) {
        for (const auto& [begin, end] : stretches) {
            for (std::size_t at = begin; at < std::min(end, bytes.size()); ++at) {
                for (const char value : {'\0', '\x7F', '\xFF'}) {
                    std::string damaged = bytes;
                    damaged[at] = value;
                    const LuErrorCode result = use(name, damaged);
                    ASSERT_THAT(result,
                                testing::AnyOf(0U, 0x20000103U, 0x20000104U, 0x2000016EU, 0x2000016FU, 0x20000170U));
                    ASSERT_THAT(errorText(result), testing::EndsWith("."));
                }
            }
        }
    }
}

TEST_F(Opening, GivesAGridItsFirstColoursAndTellsItsLayer) {
    const Neighbour manager("luGridMan");
    const auto openFresh = [&](DisplayHandle display) {
        EXPECT_EQ(luCloseGrid(luOpenGrid(values({{1, 2}, {3, 4}}, {}).c_str(), display)), 0U);
    };
    openFresh(7);
    EXPECT_EQ(manager.calls(), "Loading Histogram 0;hide;");
    EXPECT_EQ(readGrid(table).header.inflectionCount, 5);

    const Neighbour handler("luGrid");
    openFresh(0);
    EXPECT_EQ(handler.calls() + manager.calls(), "Loading Histogram 0;hide;");
    openFresh(7);
    EXPECT_EQ(handler.calls() + manager.calls(), "stops 7 5 4;Loading Histogram 0;hide;refresh;");
    luCloseGrid(luOpenGrid(table.c_str(), 7));
    EXPECT_EQ(handler.calls() + manager.calls(), "");
    EXPECT_EQ(platform::lastError(), 0U);

    manager.cancelAt(50);
    EXPECT_EQ(openingStatus(values({{1, 2}, {3, 4}}, {})), 0x28000100U);
}

TEST_F(Opening, AReadOnlyGridOpensAndClosesQuietlyUntilItIsEdited) {
    const std::string path = values({{1, 2}, {3, 4}}, {});
    platform::setReadOnly(path, true);
    GridHeader* grid = openGridHeader(path.c_str());
    EXPECT_EQ(grid->surface->inflectionCount, 5);
    grid->dirty = 1;
    EXPECT_EQ(luCloseGrid(grid), 0U);
    EXPECT_EQ(platform::lastError(), 0U);

    grid = openGridHeader(path.c_str());
    const float value = 2;
    EXPECT_EQ(luWriteGRDRow(grid, 0, 0, 1, &value), 0x20000106U);
    grid->flags = gridFlag::cellValue;
    grid->dirty = 1;
    EXPECT_EQ(luCloseGrid(grid), 0x20000102U);
}

TEST_F(Opening, ARecordThatIsNotValidIsFreedAllTheSame) {
    values({{1, 2}, {3, 4}});
    EXPECT_EQ(luCloseGrid(openGridHeader(folder.write("a.dat", folder.read("a.grd")).c_str())), 0x2000016EU);
}

TEST_F(Opening, DescribesAGridByItsPath) {
    double xmin, xmax, ymin, ymax, zmin, zmax;
    std::uint16_t ncols, nrows;
    char clause[256], description[32], units[32];
    const auto describe = [&](const std::string& path) {
        return luGetGridInfo(path.c_str(), &xmin, &xmax, &ymin, &ymax, &zmin, &zmax, &ncols, &nrows, clause,
                             description, units);
    };
    ASSERT_EQ(
        describe(values({{1, 2, 3}, {4, 5, 6}}, {.xmin = 5, .coordSys = "", .description = std::string(32, 'd')})), 0U);
    EXPECT_EQ(std::tuple(xmin, xmax, ymin, ymax, zmin, zmax, ncols, nrows), std::tuple(5, 7, 0, 1, 1, 6, 3, 2));
    EXPECT_STREQ(clause, "\"Unknown\"");
    EXPECT_EQ(std::string(description, 32), std::string(32, 'd'));
    EXPECT_STREQ(units, "metres");
    EXPECT_EQ(describe(classes({{0, 0}, {0, 0}}, {})), 0x20000104U);
    EXPECT_EQ(describe(folder.write("short.grd", "VIZO1")), 0x20000103U);
    EXPECT_EQ(describe(folder.path("none.grd")), 0x20000102U);
}

}  // namespace
}  // namespace gridfile
