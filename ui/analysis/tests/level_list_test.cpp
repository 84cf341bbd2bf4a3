#include "ui/analysis/contour/level_list.h"

#include "harness/scratch.h"
#include "platform/file.h"
#include "ui/analysis/contour/contour_profile.h"

namespace gridman {
namespace {

using testing::ElementsAre;
using Bound = LevelList::Bound;
using Reading = ContourProfileFile::Reading;

const ColourStops blackToRed{{gridfile::makeInflection(0, {0, 0, 0}), gridfile::makeInflection(100, {255, 0, 0})}};

LevelList bands(double minimum, double maximum, int count) {
    LevelList levels;
    levels.generate(LevelSpacing::byCount(minimum, maximum, count), blackToRed);
    return levels;
}

std::vector<double> boundsOf(const LevelList& levels) {
    std::vector<double> values;
    for (const Level& level : levels.allBounds()) values.push_back(level.value);
    return values;
}

TEST(LevelSpacing, CountsIntervalsWithoutRoundingFaults) {
    const std::tuple<double, double, double, int> cases[] = {
        {0, 100, 30, 4},    {0, 2.1, 0.3, 7},   {0, 1, 1e12, 1},
        {0, 2048, 1, 2048}, {0, 2049, 1, 2049}, {-1e308, 1e308, 1e-300, 2049},
    };
    for (const auto& [minimum, maximum, interval, count] : cases) {
        EXPECT_EQ(LevelSpacing::byInterval(minimum, maximum, interval).count, count) << maximum << " / " << interval;
    }
    EXPECT_EQ(LevelSpacing::byInterval(0, 100, 30).bound(4), 120);
    EXPECT_EQ(LevelSpacing::byInterval(-0.3, 1, 0.1).bound(3), 0);
}

TEST(LevelList, TheTopOfTheBandsIsTheLastLine) {
    LevelList levels = bands(0, 100, 2);
    levels.style(1) = {.brush = {5, 1, 2}, .border = {3, 3, 3}, .line = {4, 6, 0}};
    const std::vector<Level> before = levels.allBounds();
    EXPECT_THAT(levels.engineLevels(),
                ElementsAre(testing::FieldsAre(0, 1, 2, 0, 2, 0, -1), testing::FieldsAre(50, 3, 3, 3, 5, 1, 2),
                            testing::FieldsAre(100, -1, 0, 0, 0, 0, 0)));
    levels.setMode(ContourMode::Polylines, blackToRed);
    EXPECT_EQ(levels.rows().back(), (Level{100, {.brush = {5, 0xFF0000, 2}, .line = {4, 6, 0xFF0000}}}));
    EXPECT_THAT(levels.engineLevels(), ElementsAre(testing::_, testing::FieldsAre(50, 4, 6, 0, 0, 0, 0), testing::_));
    levels.setMode(ContourMode::Regions, blackToRed);
    EXPECT_EQ(levels.allBounds(), before);
}

TEST(LevelList, LinesReachTheMaximumButNeverPassIt) {
    const std::tuple<LevelSpacing, int, double> cases[] = {
        {LevelSpacing::byInterval(0, 100, 10), 11, 100}, {LevelSpacing::byInterval(0, 100, 30), 4, 90},
        {LevelSpacing::byInterval(0, 2.1, 0.3), 8, 2.1}, {LevelSpacing::byInterval(0, 0.3, 0.1), 4, 0.3},
        {LevelSpacing::byInterval(0, 1, 5), 1, 0},       {LevelSpacing::byCount(0, 100, 4), 5, 100},
    };
    for (const auto& [spacing, lines, top] : cases) {
        LevelList levels;
        levels.setMode(ContourMode::Polylines, blackToRed);
        levels.generate(spacing, blackToRed);
        EXPECT_EQ(levels.count(), lines) << "by " << spacing.interval;
        EXPECT_DOUBLE_EQ(boundsOf(levels).back(), top) << "by " << spacing.interval;
    }
}

TEST(LevelList, RowsAreHalvedAndRemoved) {
    LevelList levels = bands(0, 40, 4);
    levels.insert(2, blackToRed);
    EXPECT_THAT(boundsOf(levels), ElementsAre(0, 10, 20, 25, 30, 40));
    EXPECT_EQ(levels.style(2).brush.fore, blackToRed.colourOf(20));
    for (const int row : {1, 3, 0}) levels.remove(row);
    EXPECT_THAT(boundsOf(levels), ElementsAre(20, 25, 30));

    levels.setMode(ContourMode::Polylines, {});
    levels.insert(2, {});
    EXPECT_THAT(boundsOf(levels), ElementsAre(20, 25, 30, 32.5));
    EXPECT_EQ(levels.style(2).line.colour, 0xFFFFFF);
    for (int removal = 0; removal < 5; ++removal) levels.remove(0);
    levels.setMode(ContourMode::Regions, {});
    EXPECT_THAT(boundsOf(levels), ElementsAre(32.5, 33.5));
}

TEST(LevelList, BandsOnlyShrinkAndLinesMoveBetweenTheirNeighbours) {
    struct Case {
        ContourMode mode;
        int row;
        Bound bound;
        double value;
        std::vector<double> after;
    };
    using enum ContourMode;
    const std::vector<double> same{0, 10, 20, 30};
    const Case cases[] = {
        {Regions, 2, Bound::Lower, 15, same},
        {Regions, 2, Bound::Lower, 30, same},
        {Regions, 2, Bound::Lower, 25, {0, 10, 25, 30}},
        {Regions, 0, Bound::Lower, -5, {-5, 10, 20, 30}},
        {Regions, 0, Bound::Upper, 15, same},
        {Regions, 0, Bound::Upper, 0, same},
        {Regions, 0, Bound::Upper, 5, {0, 5, 20, 30}},
        {Regions, 2, Bound::Upper, 99, {0, 10, 20, 99}},
        {Polylines, 2, Bound::Lower, 15, {0, 10, 15, 30}},
        {Polylines, 2, Bound::Lower, 10, same},
        {Polylines, 3, Bound::Lower, 99, {0, 10, 20, 99}},
    };
    for (const auto& [mode, row, bound, value, after] : cases) {
        LevelList levels = bands(0, 30, 3);
        levels.setMode(mode, {});
        EXPECT_EQ(levels.edit(row, bound, value), after != same);
        EXPECT_EQ(boundsOf(levels), after) << "row " << row << " to " << value;
    }
}

constexpr const char* twoBands =
    "\"Contour v.2\"\r\n"
    "3,25.00,50.00,0.00\r\n"
    "0.00,1,2,0,2,0,-1,1,2,0\r\n"
    "50.00,1,2,3,4,5,6,7,8,9\r\n"
    "100.00,1,2,3,4,5,6,7,8,9\r\n";

TEST(ContourProfile, HasExactlyTheseBytes) {
    const harness::ScratchFolder folder;
    LevelList levels = bands(0, 100, 2);
    levels.style(1) = {.brush = {4, 5, 6}, .border = {1, 2, 3}, .line = {7, 8, 9}};
    ContourProfileFile::write(folder.path("a.pfc"), levels, 2);
    EXPECT_EQ(folder.read("a.pfc"), twoBands);
    EXPECT_EQ(ContourProfileFile::read(folder.path("a.pfc")).bounds, levels.allBounds());

    const harness::FileSizeLimit fullDisk(200);
    EXPECT_THROW(ContourProfileFile::write(folder.path("a.pfc"), bands(0, 1, 100), 2), platform::FileError);
    EXPECT_EQ(folder.read("a.pfc"), twoBands);
}

TEST(ContourProfile, KeepsCloseLevelsApartAndColoursFromTheFirst64) {
    const harness::ScratchFolder folder;
    ContourProfileFile::write(folder.path("a.pfc"), bands(0, 0.0001, 4), 2);
    EXPECT_DOUBLE_EQ(ContourProfileFile::read(folder.path("a.pfc")).bounds.at(1).value, 0.000025);

    ContourProfileFile::write(folder.path("a.pfc"), bands(0, 2048, mostLevels), 2);
    const ContourProfileFile profile = ContourProfileFile::read(folder.path("a.pfc"));
    EXPECT_EQ(profile.bounds.size(), 2049U);
    EXPECT_EQ(profile.colourStops().colourOf(90), blackToRed.colourOf(63));
    EXPECT_EQ(profile.colourStops().colourOf(1.5), 3 << 16) << "between 2 and 5, cut off";
}

TEST(ContourProfile, StillHoldsTheSummitAndThePit) {
    const harness::ScratchFolder folder;
    for (const auto& [pit, summit] : {std::pair(112.996F, 650.004F), {-650.004F, -112.996F}, {0.004F, 99.996F}}) {
        ContourProfileFile::write(folder.path("a.pfc"), bands(pit, summit, 5), 2);
        const std::vector<Level> bounds = ContourProfileFile::read(folder.path("a.pfc")).bounds;
        EXPECT_LE(bounds.at(0).value, pit);
        EXPECT_GE(bounds.at(5).value, summit);
    }
}

TEST(ContourProfile, DamagedFilesGiveNoLevels) {
    const std::tuple<const char*, const char*, Reading> changes[] = {
        {"v.2", "v.1", Reading::NoProfile},
        {"3,25", "4,25", Reading::Damaged},
        {"3,25", "2,25", Reading::Damaged},
        {"3,25", "2000000000,25", Reading::Damaged},
        {"3,25.00,50.00,0.00", "3", Reading::Damaged},
        {"100.00", "nan", Reading::Damaged},
        {"100.00", "10.00", Reading::Damaged},
        {",-1,", ",", Reading::Damaged},
        {",-1,", ",1) Drop Table X,", Reading::Damaged},
        {",-1,", ",99999999999,", Reading::Damaged},
        {",-1,1,2,0\r\n", ", -1 ,1,2,0\n\n", Reading::Sound},
    };
    const harness::ScratchFolder folder;
    for (const auto& [old, replacement, reading] : changes) {
        std::string text = twoBands;
        text.replace(text.find(old), std::string_view(old).size(), replacement);
        const ContourProfileFile profile = ContourProfileFile::read(folder.write("a.pfc", text));
        EXPECT_EQ(profile.reading, reading) << replacement;
        EXPECT_EQ(profile.bounds.empty(), reading != Reading::Sound) << replacement;
    }
    const std::string_view whole = twoBands;
    for (std::size_t length = 0; length < whole.size() - 2; ++length) {
        EXPECT_NE(ContourProfileFile::read(folder.write("a.pfc", whole.substr(0, length))).reading, Reading::Sound);
    }
}

}  // namespace
}  // namespace gridman
