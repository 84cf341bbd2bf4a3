#include "gridfile/format/colour_profile.h"
#include "gridfile/tests/grid_test.h"

namespace gridfile {
namespace {

using Colours = GridTest;
using Stops = std::vector<ColourInflection>;

Stops stopsOf(const OpenGrid& grid) {
    return {grid->surface->stops().begin(), grid->surface->stops().end()};
}

std::vector<std::uint32_t> pictureOf(const OpenGrid& grid, RowDisplay mode) {
    std::vector<std::uint32_t> pixels(grid.lattice().cellCount());
    EXPECT_EQ(luReadGridRGBBlock(grid.get(), 0, 0, grid.nrows(), grid.ncols(), mode, pixels.data()), 0U);
    return pixels;
}

TEST(ColourOfValue, IsLinearForLegendsAndEasedForPictures) {
    const Stops wide{{0, 0}, {100, 200}};
    const Stops three{{0, 0}, {3, 10}, {9, 50}};
    const Stops grey{{0, 0}, {10, 255}};
    const Stops step{{0, 0}, {5, 10}, {5, 90}, {9, 99}};
    const Stops unsorted{{9, 99}, {0, 0}, {5, 10}, {9, 7}};
    const std::tuple<Stops, float, int, int> cases[] = {
        {wide, 50, 100, 100}, {wide, -5, 0, 0},      {wide, 100, 200, 200}, {wide, 150, 200, 200}, {three, 1, 3, 2},
        {three, 3, 10, 10},   {grey, 2.5, 63, 42},   {grey, 5, 127, 127},   {grey, 7.5, 191, 212}, {step, 5, 10, 10},
        {step, 4, 8, 8},      {unsorted, 2.5, 5, 5}, {unsorted, 9, 7, 7},   {{}, 1, 0, 0}};
    for (const auto& [stops, z, linear, eased] : cases) {
        EXPECT_EQ(linearColour(stops, z).red, linear) << z;
        EXPECT_EQ(displayColour(stops, z).red, eased) << z;
    }
}

TEST(ColourOfValue, IsShadedThroughSaturationAndValue) {
    std::mt19937 random(2);
    for (int i = 0; i < 20000; ++i) {
        const Rgb colour = unpackColour(random());
        const Rgb dice = unpackColour(random());
        const auto shade = static_cast<std::int8_t>(dice.red);
        const ShadeLook look{dice.green, static_cast<std::uint8_t>(dice.blue / 4)};
        ASSERT_EQ(shadedColour(colour, 0, {127, dice.blue}), colour);

        const float light =
            std::clamp(static_cast<float>(look.brightness - 127 + shade * look.contrast / 30.0), -127.F, 127.F);
        Hsv hsv = rgbToHsv(colour);
        (light > 0 ? hsv.saturation : hsv.value) *= 1 - std::abs(light) / 127;
        const UnitRgb expected = hsvToRgb(hsv);
        const Rgb shaded = shadedColour(colour, shade, look);
        ASSERT_NEAR(shaded.red + 0.5, expected.red * 255, 0.501);
        ASSERT_NEAR(shaded.green + 0.5, expected.green * 255, 0.501);
        ASSERT_NEAR(shaded.blue + 0.5, expected.blue * 255, 0.501);
    }
}

TEST_F(Colours, StopsAreReplacedOnlyByOneToSixtyFour) {
    const OpenGrid grid(values({{1, 2}, {3, 4}}));
    const Stops many(65, {1, 9, 8, 7});
    for (const int count : {0, 65}) {
        EXPECT_EQ(luSetInflections(grid.get(), count, many.data()), 0U);
        EXPECT_EQ(platform::lastError(), 0x2000016EU);
        EXPECT_EQ(stopsOf(grid), exact().stops);
    }
    luSetInflections(grid.get(), 64, many.data());
    std::uint8_t rgb[3] = {};
    EXPECT_EQ(luGetRGBColorForValue(grid->surface, 0, rgb), 0U);
    EXPECT_THAT(rgb, ElementsAre(9, 8, 7));
    grid->surface->inflectionCount = 0;
    EXPECT_EQ(luGetRGBColorForValue(grid->surface, 0, rgb), 0x2000016EU);
}

TEST_F(Colours, DefaultStopsComeFromTheProfileOrElseTheQuartiles) {
    const auto firstStops = [&] { return stopsOf(OpenGrid(values({{0, 16384}, {32768, 65534}}, {}))); };
    const Stops ramp{{0, 0, 0, 255}, {0, 0, 255, 255}, {16384, 255, 255, 0}, {32768, 255, 124, 0}, {65534, 255, 0, 0}};
    EXPECT_EQ(firstStops(), ramp);
    EXPECT_EQ(LoadColourProfile(OpenGrid(table).get()), 0x20000140U);

    const Stops ends{{0, 1, 2, 3}, {100, 4, 5, 6}};
    setDefaultProfile(storeProfile({"ends", false, ends}));
    EXPECT_EQ(firstStops(), ends);
    auto key = settings().create("GRD Profiles\\Profile1");
    key.setText("type", "percent");
    key.setNumber("entries", 2);
    EXPECT_EQ(firstStops(), (Stops{{0, 1, 2, 3}, {65534, 4, 5, 6}}));

    for (const int entries : {0, -1, 3}) {
        key.setNumber("Entries", entries);
        EXPECT_EQ(firstStops(), ramp);
        EXPECT_EQ(LoadColourProfile(OpenGrid(table).get()), 0x200001C2U);
    }
    setDefaultProfile(storeProfile({"long", false, Stops(70)}));
    EXPECT_EQ(firstStops().size(), 64U);
}

TEST_F(Colours, DirectionsOnBothSidesOfNorthLookAlike) {
    setDefaultProfile(storeProfile({"ends", true, {{0, 1, 2, 3}, {100, 4, 5, 6}}}));
    struct Case {
        std::vector<float> values;
        GridUnitCode kind;
        bool areAlike;
    };
    for (const Case& c : {Case{{1, 90, 270, 359}, GridUnitCode::Degrees, true},
                          {{1, 359, 2, 358}, GridUnitCode::Degrees, true},
                          {{5, 12, 30, 35}, GridUnitCode::Degrees, false},  // temperatures, perhaps
                          {{1, 90, 270, 359}, GridUnitCode::Metres, false}}) {
        const OpenGrid grid(values({{c.values[0], c.values[1]}, {c.values[2], c.values[3]}}, {.valueKind = c.kind}));
        const auto colourOf = [&](double value) {
            std::array<std::uint8_t, 3> colour{};
            EXPECT_EQ(luGetRGBColorForValue(grid->surface, value, colour.data()), 0U);
            return colour;
        };
        EXPECT_EQ(colourOf(0.1) == colourOf(359.9), c.areAlike) << c.values[1];
    }
}

TEST_F(Colours, StoredProfilesKeepTheirNumbersAndTheDefault) {
    const ColourProfile sea{"Land/Sea", true, {{12.5, 1, 2, 3}}};
    EXPECT_EQ(storeProfile({"first"}), 1U);
    EXPECT_EQ(storeProfile({"second", false, Stops(3)}), 2U);
    setDefaultProfile(2);
    EXPECT_EQ(storeProfile(sea, 2), 2U);
    removeProfile(1);
    EXPECT_EQ(storeProfile(sea, 2), 1U);
    EXPECT_EQ(defaultProfileNumber(), 1U);
    ASSERT_EQ(storedProfiles().size(), 1U);
    EXPECT_EQ(storedProfiles()[0].profile, sea);

    const auto replaceOnFullDisk = [] {
        const harness::FileSizeLimit full(10);
        storeProfile({"lost"}, 1);
    };
    EXPECT_EQ(thrownBy(replaceOnFullDisk), status::writeFailed);
    EXPECT_EQ(defaultProfile(), sea);
}

TEST_F(Colours, ProfileFilesAreExactAndChecked) {
    const ColourProfile profile{"p.lcp", false, {{3.5e-7F, 1, 2, 3}, {100, 255, 0, 9}}};
    writeProfileFile(folder.path("p.lcp"), profile);
    EXPECT_EQ(folder.read("p.lcp"), "VKTR_LUCP_AA_QoLeSt\r\n2\r\n0.00000035 1 2 3\r\n100.000000 255 0 9\r\n");
    EXPECT_EQ(readProfileFile(folder.path("p.lcp")).profile, profile);

    using enum ProfileFile::Outcome;
    const std::tuple<const char*, ProfileFile::Outcome, int> cases[] = {
        {"VKTR_LUCP_AA_QoLeSt 0", Complete, 0},
        {"VKTR_LUCP_AB_QOLEST\n1\n50\n1\n2 3", Complete, 0},
        {"VKTR_LUCP_AA_QOLEST\n0", NotAProfile, 1},
        {"VKTR_LUCP_AA_QoLeSt\n-1", BadCount, 2},
        {"VKTR_LUCP_AA_QoLeSt\n2000000000\n1 2 3 4\n", BadStop, 4},
        {"VKTR_LUCP_AA_QoLeSt\n1\n1 256 3 4", BadStop, 3},
        {"VKTR_LUCP_AA_QoLeSt\n1\nnan 2 3 4", BadStop, 3},
        {"VKTR_LUCP_AB_QOLEST\n1\n150 2 3 4", BadStop, 3},
    };
    for (const auto& [text, outcome, line] : cases) {
        const ProfileFile file = readProfileFile(folder.write("q.lcp", text));
        EXPECT_EQ(std::pair(file.outcome, file.faultyLine), std::pair(outcome, line)) << text;
    }
}

TEST_F(Colours, PicturesFollowModeFlagAndStops) {
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        GridOptions options = exact();
        options.storage = storage;
        values({{5, 12}, {null, 12}}, options);
        folder.write("a.grd", folder.read("a.grd").insert(folder.read("a.grd").size() - 4, "\x81\x7F\x05\x80"));
        const OpenGrid grid(table);
        const auto plain = ElementsAre(0x7F7F7F, 0xFFFFFF, 0xFFFFFF, 0xFFFFFF);
        EXPECT_THAT(pictureOf(grid, RowDisplay::Grey), plain);

        grid->flags = gridFlag::shadeDisplay;
        EXPECT_THAT(pictureOf(grid, RowDisplay::Plain), plain);
        EXPECT_THAT(pictureOf(grid, static_cast<RowDisplay>(3)), plain);
        EXPECT_THAT(pictureOf(grid, RowDisplay::Grey), ElementsAre(0, 0xFEFEFE, 0xFFFFFF, 0xFFFFFF));

        const ColourInflection orange{0, 200, 100, 0};
        luSetInflections(grid.get(), 1, &orange);
        EXPECT_THAT(pictureOf(grid, RowDisplay::Shaded), ElementsAre(0, 0xC8C8C8, 0xFFFFFF, 0));
        EXPECT_THAT(pictureOf(grid, RowDisplay::Plain), ElementsAre(0x0064C8, 0x0064C8, 0xFFFFFF, 0x0064C8));
    }
    const OpenGrid grid(classes({{1, 0}, {7, 2}}, {"a", "b"}, StorageKind::Classes8));
    EXPECT_THAT(pictureOf(grid, RowDisplay::Shaded), ElementsAre(0xFE0201, 0xFFFFFF, 0xFFFFFF, 0xFD0402));
    EXPECT_EQ(luReadGridRGBBlock(grid.get(), 9, 9, 0, 9, RowDisplay::Plain, nullptr), 0U);
    EXPECT_EQ(luReadGridRGBRow(grid.get(), 0, 1, 2, RowDisplay::Plain, nullptr), 0x20000185U);
}

TEST_F(Colours, LargePicturesAgreeWithSingleCells) {
    const auto hills = [](double x, double y) {
        return std::hypot(x, y) < 40 ? null : 50 * std::sin(x / 17) * std::cos(y / 29);
    };
    const OpenGrid grid(testgrids::makeGrid(table, {0, 500, 0, 300, 501, 301}, hills));
    ASSERT_EQ(luHillShadeGRD(grid.get(), 315, 45, 140, 50, nullptr), 0U);
    const std::vector<float> heights = grid.readAllValues();
    std::vector<std::int8_t> shades(heights.size());
    grid.readShades(grid.lattice().allCells(), shades);
    const std::vector<std::uint32_t> pixels = pictureOf(grid, RowDisplay::Shaded);
    for (std::size_t i = 0; i < heights.size(); ++i) {
        const Rgb colour = shadedColour(displayColour(grid->surface->stops(), heights[i]), shades[i], {140, 50});
        ASSERT_EQ(pixels[i], isNull(heights[i]) ? 0xFFFFFF : packColour(colour));
    }
}

using Histograms = GridTest;

TEST_F(Histograms, CountEachCodeOnceAndGivePercentiles) {
    const Neighbour manager("luGridMan");
    const OpenGrid grid(values({{0, 0, null}, {1, 2, null}}));
    ASSERT_EQ(LoadHistogram(grid.get(), 16), 0U);
    ASSERT_EQ(LoadHistogram(grid.get(), 16), 0U);
    EXPECT_EQ(manager.calls(), "Loading Histogram 0;hide;");
    const ValueHistogram* histogram = grid->surface->histogram;
    EXPECT_EQ(std::pair(histogram->count, histogram->bins), std::pair(4U, 65536U));
    EXPECT_THAT(std::span(histogram->counts, 5), ElementsAre(0, 2, 1, 1, 0));
    EXPECT_EQ(luGetValueForPercentile(histogram, 50), 65534.0 / 65536);
    EXPECT_EQ(luGetValueForPercentile(histogram, 0), 0);
    EXPECT_EQ(luGetValueForPercentile(histogram, 100), 65534);

    ASSERT_EQ(LoadHistogram(grid.get(), 15), 0U);
    EXPECT_THAT(std::span(grid->surface->histogram->counts, 2), ElementsAre(2, 2));
    EXPECT_EQ(LoadHistogram(grid.get(), 17), 0x20000185U);
    UnLoadHistogram(grid.get());
    EXPECT_EQ(grid->surface->histogram, nullptr);

    manager.calls();
    manager.cancelAt(1);
    EXPECT_EQ(LoadHistogram(grid.get(), 16), 0x100U);
    EXPECT_EQ(grid->surface->histogram, nullptr);
    EXPECT_EQ(manager.calls(), "Loading Histogram 0;hide;");
}

TEST_F(Histograms, OfWideCellsCountTheLowestBinToo) {
    const auto plainThenSlope = [](double x, double) { return std::max(x - 600, 0.0); };
    const OpenGrid grid(
        testgrids::makeGrid(table, {0, 999, 0, 599, 1000, 600}, plainThenSlope, {.storage = StorageKind::Codes32}));
    EXPECT_EQ(grid->surface->histogram->count, 600000U);
    EXPECT_EQ(luGetValueForPercentile(grid->surface->histogram, 50), 0);
    EXPECT_NEAR(luGetValueForPercentile(grid->surface->histogram, 80), 199, 0.01);
}

TEST_F(Histograms, OfClassesAddToTheCallersCounts) {
    for (const StorageKind storage : {StorageKind::Classes8, StorageKind::Classes16}) {
        std::int32_t counts[] = {0, 100, 0};
        EXPECT_EQ(luGetGRCHistogram(OpenGrid(classes({{1, 2, 2}, {0, 9, 2}}, {"a", "b"}, storage)).get(), counts), 0U);
        EXPECT_THAT(counts, ElementsAre(2, 101, 3));
        EXPECT_EQ(luGetGRCHistogram(OpenGrid(values({{1, 2}, {3, 4}})).get(), counts), 0x20000174U);
    }
}

}  // namespace
}  // namespace gridfile
