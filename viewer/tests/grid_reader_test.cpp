/*
 * Feeds grid files made in memory to the loader and checks the scene that results, or the failure
 * and a scene left as it was. The sample headers are given by columns, rows and south-west corner,
 * with nodes 10 units apart and heights from 100 to 600. A relief gets x and y as fractions from 0
 * in the south-west to 1 in the north-east and returns a fraction of the height range, or NAN for
 * a null cell.
 */
#include "platform/bytes.h"
#include "viewer/tests/sample_grids.h"

namespace viewer {
namespace {

using gridfile::GridFileHeader;
using testing::ElementsAre;

TEST(GridReader, ReadsHeaderAndCellsFromTheNorth) {
    GridFileHeader header = headerOf(3, 2, 500, 700);
    header.inflections = {{{600, 9, 8, 7}, {NAN, 0, 0, 0}, {100, 1, 2, 3}}};
    header.inflectionCount = 3;
    const Scene scene = sceneOf(header, [](double x, double y) { return x == 1 ? NAN : (x + y) / 2; });

    const CTsGrid& grid = *scene.master();
    // Step 0 is null and the data take 1 to 65535: a quarter of the range gives 1 + 0.25 * 65534 =
    // 16384.5, rounded to 16385. The northern row comes first.
    EXPECT_THAT(grid.Heights, ElementsAre(32768, 49152, 0, 1, 16385, 0));
    // The stop at NAN is dropped and the others are sorted by value.
    EXPECT_THAT(grid.ColourStops, ElementsAre(ColourStop{100, 1, 2, 3}, ColourStop{600, 9, 8, 7}));
    EXPECT_EQ(grid.GetFileTitle() + grid.FileType + grid.Description, "sampleVIZO1sample");
    EXPECT_EQ(grid.WorldCentre(), (Vec3{510, 705, 350}));
    EXPECT_EQ(grid.UnitCode, GridUnitCode::Metres);
    EXPECT_EQ(grid.CountPolygons(true), 12U);
    // The width of 20 units spans 3 in model space, so the 10 from south to north span 1.5,
    // centred on 0. The null node below lies at height 0.
    EXPECT_THAT(grid.nodePosition(0, 0), IsNear(Vec3{-1.5, 0.75, 0.3}, 1e-5));
    EXPECT_EQ(grid.nodePosition(1, 2), (Vec3{1.5, -0.75, 0}));
}

TEST(GridReader, ScalesWideCodesToTheSameSteps) {
    const Relief relief = [](double x, double y) { return x == 0.5 ? NAN : x * y; };
    GridFileHeader wide = headerOf(7, 8);
    wide.storage = gridfile::StorageKind::Codes32;
    EXPECT_EQ(sceneOf(wide, relief).master()->Heights, sceneOf(headerOf(7, 8), relief).master()->Heights);
}

TEST(GridReader, OtherVersionsHaveNarrowCodesWhateverTheirStorageByte) {
    for (const float version : {1.5F, 3.0F}) {
        GridFileHeader header = headerOf(7, 8);
        header.version = version;
        std::string bytes = gridBytes(header, landscape);
        // The header's last byte tells the width of the codes; here it claims wide ones over
        // narrow cells, and must be ignored for these versions.
        bytes[gridfile::headerSize - 1] = 1;
        Scene scene;
        ASSERT_TRUE(loadBytes(scene, bytes).loaded()) << version;
        EXPECT_EQ(scene.master()->Heights, sceneOf(header, landscape).master()->Heights);
    }
}

TEST(GridReader, ReadsLargeGridsInSeveralPieces) {
    const Scene scene = sceneOf(headerOf(1500, 1500), [](double, double y) { return y; });
    // Heights fall from north to south, so a piece that is read twice, skipped or misplaced breaks
    // the order.
    EXPECT_TRUE(std::ranges::is_sorted(scene.master()->Heights, std::greater()));
    EXPECT_EQ(scene.master()->Heights.back(), 1);
}

TEST(GridReader, TakesOnlyTheStopsThatAHeaderCanHold) {
    GridFileHeader old = headerOf(2, 2);
    old.version = 1.5;
    old.inflectionCount = 2;
    EXPECT_TRUE(sceneOf(old).master()->ColourStops.empty());

    std::string bytes = gridBytes(headerOf(2, 2));
    // Overwrites the count of stops with far more than the 64 that are expected back.
    platform::put16(&bytes[516], 60000);
    Scene scene;
    ASSERT_TRUE(loadBytes(scene, bytes).loaded());
    EXPECT_EQ(scene.master()->ColourStops.size(), 64U);
}

TEST(GridReader, GivesFlatGridsARange) {
    // Near 4096 neighbouring floats lie about 0.0005 apart, so adding 0.00001 would change nothing
    // and the top has to be the next float.
    for (const auto& [level, top] : {std::pair{0.0F, 0.00001F}, {5, 5.00001F}, {4096, 4096.0005F}}) {
        GridFileHeader header = headerOf(2, 2);
        header.zmin = header.zmax = level;
        EXPECT_EQ(sceneOf(header).master()->MaxZ, top);
    }
}

TEST(GridReader, RefusesDamagedFiles) {
    const std::string sound = gridBytes(headerOf(4, 4));
    const auto with = [&sound](std::size_t offset, auto value) {
        std::string bytes = sound;
        platform::put<decltype(value)>(&bytes[offset], value);
        return bytes;
    };
    // The type of the value decides how many bytes are replaced, so the 32-bit number at offset 9
    // sets columns and rows at once. 46341 * 46341 cells of 2 bytes are 4294976562 bytes, just
    // over 2^32. A width of 1e-320 is above zero, but its reciprocal overflows.
    const std::tuple<const char*, std::string, StringId> cases[] = {
        {"empty", "", StringId::NoGridFile},
        {"text", "Hello, world", StringId::NoGridFile},
        {"classified", with(4, '8'), StringId::NoGridFile},
        {"half a header", sound.substr(0, 300), StringId::GridNotLoaded},
        {"a byte short", sound.substr(0, sound.size() - 1), StringId::GridNotLoaded},
        {"one column", with(9, std::uint16_t{1}), StringId::GridNotLoaded},
        {"no rows", with(11, std::uint16_t{0}), StringId::GridNotLoaded},
        {"2^32 bytes and some", with(9, 46341U << 16 | 46341U), StringId::GridNotLoaded},
        {"no width", with(21, 0.0), StringId::GridNotLoaded},
        {"next to no width", with(21, 1e-320), StringId::GridNotLoaded},
        {"north below south", with(37, -5.0), StringId::GridNotLoaded},
        {"no number", with(13, double{NAN}), StringId::GridNotLoaded},
        {"falling range", with(57, 50.0F), StringId::GridNotLoaded},
        {"endless range", with(57, INFINITY), StringId::GridNotLoaded},
        {"wide cells missing", with(1023, '\1'), StringId::GridNotLoaded},
    };
    for (const auto& [name, bytes, failure] : cases) {
        Scene scene;
        EXPECT_EQ(loadBytes(scene, bytes).failure, failure) << name;
        EXPECT_TRUE(scene.Grids.empty()) << name;
    }
}

TEST(GridReader, ACancelIsNoFailureAndLoadsNothing) {
    // Even a cancel at 100 percent must not leave a grid behind.
    for (const int atPercent : {0, 100}) {
        Scene scene;
        const LoadResult result = loadBytes(scene, gridBytes(headerOf(4, 4)),
                                            platform::Progress::calling([=](int now) { return now != atPercent; }));
        EXPECT_TRUE(result.cancelled);
        EXPECT_EQ(result.failure, StringId::None);
        EXPECT_TRUE(scene.Grids.empty());
    }
}

TEST(GridReader, AcceptsFurtherGridsNearTheMaster) {
    GridFileHeader foreign = headerOf(11, 11);
    foreign.coordSys = "CoordSys Earth Projection 1, 104";
    // The master covers 0 to 100 both ways, so its grown extent runs from -100 to 200. A grid that
    // starts at 200 still touches it, one at 201 does not. The last two accepted grids have all
    // their corners outside, so a test of corners alone would refuse them.
    const std::tuple<const char*, GridFileHeader, StringId> cases[] = {
        {"a width away", headerOf(11, 11, 200, 0), StringId::None},
        {"further east", headerOf(11, 11, 201, 0), StringId::FarFromMaster},
        {"further south", headerOf(11, 11, 0, -201), StringId::FarFromMaster},
        {"all around", headerOf(51, 51, -200, -200), StringId::None},
        {"a strip across", headerOf(101, 2, -500, 50), StringId::None},
        {"another system", foreign, StringId::OtherCoordSys},
    };
    for (const auto& [name, header, failure] : cases) {
        Scene scene = sceneOf(headerOf(11, 11));
        EXPECT_EQ(loadBytes(scene, gridBytes(header)).failure, failure) << name;
        EXPECT_EQ(scene.Grids.size(), failure == StringId::None ? 2U : 1U) << name;
    }
}

TEST(GridReader, PlacesAFurtherGridByItsCoordinates) {
    Scene scene = sceneOf(headerOf(11, 21, 1000, 2000));
    ASSERT_TRUE(loadBytes(scene, gridBytes(headerOf(6, 4, 1100, 2170))).loaded());
    // The new grid's north-west corner is at 1100, 2200, which is the master's north-east node.
    // Its 50 units of width are 1.5 in model space, added to the master's edge at 1.5.
    EXPECT_THAT(scene.GetGrid(1)->nodePosition(0, 0), IsNear(scene.master()->nodePosition(0, 10), 1e-12));
    EXPECT_DOUBLE_EQ(scene.GetGrid(1)->ModelMaxX, 3);
}

TEST(GridReader, PreviewCounts) {
    // The result does not grow evenly with the count: 24 is kept whole but 25 drops to 17, and
    // 9999 gives 49 where 10000 gives 2.
    const std::pair<int, int> cases[] = {{65535, 13}, {10000, 2}, {9999, 49}, {6000, 30}, {5000, 25}, {2000, 40},
                                         {999, 99},   {250, 25},  {100, 20},  {50, 20},   {25, 17},   {24, 24}};
    for (const auto& [count, preview] : cases) EXPECT_EQ(previewCount(count), preview) << count;
}

}  // namespace
}  // namespace viewer
