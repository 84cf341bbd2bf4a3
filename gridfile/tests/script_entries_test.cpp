/*
 * Checks the entry points that exchange grid properties, colours and class dictionaries with a
 * caller through flat structures and the caller's own buffers. The tests fill those with marker
 * values, call, and then look at what was written, what was left alone and what reached the grid.
 * Colours travel in different layouts: in the stops of QxGridProps red is the lowest byte, while
 * the other packed colours here have it in the third.
 */
#include "gridfile/script_entries.h"

#include <cstring>

#include "gridfile/tests/grid_test.h"

namespace gridfile {
namespace {

using ScriptEntries = GridTest;

TEST_F(ScriptEntries, PropertiesGoBothWaysButCannotBreakTheRecord) {
    GridOptions options = exact();
    options.stops = {{7, 1, 2, 3}};
    GridHeader* grid = openGridHeader(values({{1, 2, 3}, {4, 5, 6}}, options).c_str());
    char path[260], description[256], zUnits[256];
    // The text pointers must lead to buffers of the caller. The values 77 and -1 are markers that
    // reading the properties must leave as they are.
    QxGridProps props{.gridPath = path, .description = description, .reserved = 77, .zUnits = zUnits, .classCount = -1};
    ASSERT_EQ(QxGetGridProps(grid, &props), 0U);
    EXPECT_EQ(path, folder.path("a.grd"));
    EXPECT_STREQ(zUnits, "metres");
    EXPECT_EQ(std::tuple(props.ncols, props.nrows, props.xmax, props.zmax, props.type), std::tuple(3, 2, 2, 65534, 1));
    // The unary plus makes a temporary, so the tuple binds no reference to the field itself.
    EXPECT_EQ(std::tuple(props.reserved, props.classCount, +props.stops[0].colour), std::tuple(77, -1, 0x030201));

    std::strcpy(path, "other");
    std::strcpy(description, std::string(200, 'd').c_str());
    // Path, size, storage and type cannot be changed this way: the grid read back below still has
    // its six values.
    props.gridId = props.ncols = props.storage = props.type = props.bytesPerCell = 99;
    props.inflectionCount = 2;
    props.stops[1] = {9.5, 0x0000FF};
    props.dirty = 1;
    ASSERT_EQ(QxSetGridProps(grid, &props), 0U);
    // A second call with dirty at 0 must not drop the changes that the first one left to be saved.
    props.dirty = 0;
    ASSERT_EQ(QxSetGridProps(grid, &props), 0U);
    EXPECT_EQ(luCloseGrid(grid), 0U);

    const auto content = readGrid(table);
    EXPECT_EQ(content.header.description, std::string(32, 'd'));
    EXPECT_THAT(content.header.stops(), ElementsAre(options.stops[0], ColourInflection{9.5, 255, 0, 0}));
    EXPECT_THAT(content.values, ElementsAre(1, 2, 3, 4, 5, 6));
}

TEST_F(ScriptEntries, ColoursHaveRedInTheThirdByte) {
    const OpenGrid grid(values({{1, 2}, {3, 4}}));
    const std::vector<double> heights(65, 1);
    const std::vector<std::int32_t> colours(65, 0xFF8000);
    EXPECT_EQ(QxSetInflections(grid.get(), 0, heights.data(), colours.data()), 0x101U);
    EXPECT_EQ(QxSetInflections(grid.get(), 64, heights.data(), colours.data()), 0U);
    const Neighbour windows("luplatformui");
    // One stop too many is answered with a message box text and the result 0, and the grid keeps
    // its 64 stops.
    EXPECT_EQ(QxSetInflections(grid.get(), 65, heights.data(), colours.data()), 0U);
    EXPECT_THAT(windows.calls(), HasSubstr("can be \na maximum of 64 inflection points only in a grid ;"));
    EXPECT_EQ(grid->surface->inflectionCount, 64);

    std::int32_t colour = 0;
    std::int16_t rgb[3] = {};
    EXPECT_EQ(QxGetRGBColorForValue(grid.get(), 0, &colour), 0U);
    EXPECT_EQ(colour, 0xFF8000);
    EXPECT_EQ(VBGetRGBColorForValueStdCall(grid.get(), 0, &rgb[0], &rgb[1], &rgb[2]), 0U);
    grid->surface->inflectionCount = 0;
    // Without stops the call fails and leaves the three numbers of the call before.
    EXPECT_EQ(VBGetRGBColorForValueStdCall(grid.get(), 0, &rgb[0], &rgb[1], &rgb[2]), 0x2000016EU);
    EXPECT_THAT(rgb, ElementsAre(255, 128, 0));
    EXPECT_EQ(QxGetRGBColorForValue(grid.get(), 0, nullptr), 0x20000185U);
}

TEST_F(ScriptEntries, PaddedStopsArePackedInTheCallersArray) {
    const OpenGrid grid(values({{1, 2}, {3, 4}}));
    const ColourInflection packed[] = {{1, 2, 3, 4}, {5, 6, 7, 8}, {9, 10, 11, 12}};
    PaddedInflection padded[] = {{packed[0], 99}, {packed[1], 99}, {packed[2], 99}};
    EXPECT_EQ(luSetInflectionsStdCall(grid.get(), 3, padded), 0U);
    // The stops are moved together in place: three of 7 bytes fill the first 21, so the array no
    // longer holds padded entries afterwards.
    EXPECT_EQ(std::memcmp(padded, packed, 21), 0);
    EXPECT_THAT(grid->surface->stops(), testing::ElementsAreArray(packed));
}

TEST_F(ScriptEntries, ClassesFitTheCallersBuffers) {
    const OpenGrid grid(classes({{1, 2}, {2, 1}}, {"wood", std::string(1000, 'f')}));
    char texts[3][256] = {};
    QxClassEntry entries[] = {{.text = texts[0]}, {.text = texts[1]}, {-1, -1, -1, texts[2]}};
    EXPECT_EQ(QxUpdateClassColor(grid.get(), 1, 0x0A0B0C), 0U);
    EXPECT_EQ(QxGetGRCDict(grid.get(), entries), 0U);
    EXPECT_EQ(std::tuple(entries[0].red, entries[0].green, entries[0].blue), std::tuple(10, 11, 12));
    EXPECT_EQ(texts[1], std::string(255, 'f'));
    // Items count from 1 and there are two classes, so 3 fails and must not touch the entry.
    EXPECT_EQ(luGetGRCDictItem(grid.get(), 3, &entries[2]), 0x20000176U);
    EXPECT_EQ(entries[2].red, -1);
    EXPECT_EQ(luGetGRCDictItem(grid.get(), 1, &entries[2]), 0U);
    EXPECT_STREQ(texts[2], "wood");

    const OpenGrid numeric(classes({{1, 1}, {1, 1}}, {"x"}, StorageKind::NumericClasses8));
    EXPECT_EQ(luGetGRCDictItem(numeric.get(), 1, entries), 0x20000176U);
}

}  // namespace
}  // namespace gridfile
