#include <limits>

#include "gridfile/tests/grid_test.h"

namespace gridfile {
namespace {

using FileFormat = GridTest;
using namespace std::string_literals;

/// The fields that both types of grid have, for 3 x 2 nodes from (10, 20) with cells of size 2.
std::string commonHeader(const char* magic) {
    std::string bytes(1024, '\0');
    bytes.replace(0, 5, magic);
    poke(bytes, 5, 2.0F);
    poke<std::uint16_t>(bytes, 9, 3);
    poke<std::uint16_t>(bytes, 11, 2);
    poke(bytes, 13, 10.0);
    poke(bytes, 21, 14.0);
    poke(bytes, 29, 20.0);
    poke(bytes, 37, 22.0);
    bytes.replace(61, 9, "test grid");
    bytes.replace(256, 32, "CoordSys Earth Projection 1, 104");
    return bytes;
}

GridOptions placed(StorageKind storage) {
    return {.xmin = 10, .ymin = 20, .cellSize = 2, .coordSys = "CoordSys Earth Projection 1, 104", .storage = storage};
}

TEST_F(FileFormat, ContinuousGridsAreExactToTheByte) {
    const std::pair<StorageKind, std::string> cases[] = {
        {StorageKind::Codes16, "\x01\0\0\x80\xFF\xFF\0\0\0\0\x01\0"s},
        {StorageKind::Codes32, "\x01\0\0\0\0\0\0\x80\xFF\xFF\xFF\xFF\0\0\0\0\0\0\0\0\x01\0\0\0"s}};
    for (const auto& [storage, cells] : cases) {
        GridOptions options = placed(storage);
        options.stops = {{1.5F, 1, 2, 3}};
        values({{-2, 3, 8}, {nullValue, -3e38F, -2}}, options);

        std::string expected = commonHeader("VIZO1");
        for (const int offset : {45, 53}) {
            poke(expected, offset, -2.0F);
            poke(expected, offset + 4, 8.0F);
        }
        expected.replace(93, 6, "metres");
        expected[512] = 7;
        expected.replace(516, 9, "\x01\0\0\0\xC0\x3F\x01\x02\x03"s);
        expected[1023] = static_cast<char>(storage);
        EXPECT_EQ(folder.read("a.grd"), expected + cells + "\0\0\0\0"s);
    }
}

TEST_F(FileFormat, ClassifiedGridsAreExactToTheByte) {
    const std::string narrow = "\x01\0\x01\0\0\x01"s;
    const std::string wide = "\x01\0\0\0\x01\0\0\0\0\0\x01\0"s;
    const std::string entry = "\x01\0\x01\0\0\x01\x02\xFE\0"s;
    const std::string text = "\x04\0wood"s;
    const std::string ten = "\0\0\0\0\0\0\x24\x40"s;
    const std::pair<int, std::string> cases[] = {
        {0, wide + entry + text}, {2, narrow + entry + text}, {16, wide + entry + ten}, {18, narrow + entry + ten}};
    for (const auto& [storage, rest] : cases) {
        testgrids::makeClassGrid(table, {{1, 0, 1}, {0, 0, 1}}, {"wood"}, placed(static_cast<StorageKind>(storage)));
        std::string expected = commonHeader("VIZO8");
        expected[1023] = static_cast<char>(storage);
        EXPECT_EQ(folder.read("a.grc"), expected + rest + "\0\0\0\0"s) << storage;
    }
    classes({{0, 0}, {0, 0}}, {}, StorageKind::Classes8);
    EXPECT_EQ(folder.read("a.grc").substr(1028), std::string(6, '\0'));
}

TEST_F(FileFormat, ReservedBytesSurviveRewrites) {
    const std::string path = values({{1, 2}, {3, 4}});
    std::string bytes = folder.read("a.grd");
    std::fill(&bytes[125], &bytes[256], '\x5A');
    std::fill(&bytes[974], &bytes[1023], '\x6B');
    folder.write("a.grd", bytes);
    for (const char* description : {"first", "second"}) {
        const OpenGrid grid(path);
        grid->setDescription(description);
        grid->dirty = 1;
    }
    bytes.replace(61, 9, "second\0\0\0"s);
    EXPECT_EQ(folder.read("a.grd"), bytes);
}

TEST(CellCodingTest, ValuesComeBackWithinHalfAStepAndEndsExactly) {
    const std::pair<double, double> ranges[] = {{0, 10},         {0.1, 0.7},     {812.3, 1544.9}, {-100, 0},
                                                {-3e36, 3.4e38}, {1e-42, 3e-42}, {5, 5}};
    std::mt19937 random(1);
    for (const auto& [lo, hi] : ranges) {
        for (const int width : {2, 4}) {
            const CellCoding coding(lo, hi, width);
            EXPECT_EQ(coding.encode(coding.lo()), 1U);
            EXPECT_EQ(coding.encode(coding.hi()), lo == hi ? 1 : coding.largestCode());
            EXPECT_EQ(coding.decode(1), coding.lo());
            EXPECT_EQ(coding.decode(coding.largestCode()), coding.hi());
            for (int i = 0; i < 2000; ++i) {
                const auto z = static_cast<float>(std::uniform_real_distribution(lo, hi)(random));
                // The format's single-precision factor adds up to 0.008 steps.
                ASSERT_NEAR(coding.valueOf(coding.encode(z)), z, 0.508 * coding.step()) << lo << ' ' << width;
            }
        }
    }
}

TEST(CellCodingTest, RunsAgreeWithSingleCells) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    std::vector<float> values{std::nanf(""), nullValue, readNullValue, -infinity, infinity, -7, 99};
    for (int i = 0; i < 200; ++i) values.push_back(0.21F * static_cast<float>(i));
    std::rotate(values.begin(), values.begin() + 100, values.end());

    const auto check = [&]<class Code>(Code) {
        const CellCoding coding(0, 40, sizeof(Code));
        std::vector<Code> codes(values.size());
        std::vector<float> back(values.size());
        coding.encode(values, codes);
        coding.decode(codes, back);
        for (std::size_t i = 0; i < values.size(); ++i) {
            EXPECT_EQ(codes[i], coding.encode(values[i]));
            EXPECT_EQ(codes[i] == 0, isNull(values[i]));
            EXPECT_EQ(back[i], coding.decode(codes[i]));
        }
    };
    check(std::uint16_t{});
    check(std::uint32_t{});

    ValueRange range;
    range.include(std::vector{null, std::nanf("")});
    EXPECT_TRUE(range.empty);
    range.include(values);
    EXPECT_EQ(range.lo, -7);
    EXPECT_EQ(range.hi, std::numeric_limits<float>::max());
}

TEST(HeaderImageTest, ChecksNameTheFirstFault) {
    using enum GridFault;
    const GridFileHeader sound{.lattice = {0, 2, 0, 1, 3, 2}};
    const auto faultAfter = [&](GridType type, void (*change)(GridFileHeader&)) {
        GridFileHeader header = sound;
        header.type = type;
        change(header);
        return checkHeader(header, type == GridType::Continuous ? 1036 : 1042);
    };
    const std::tuple<void (*)(GridFileHeader&), GridFault, GridFault> cases[] = {
        {[](auto&) {}, None, None},
        {[](auto& h) { h.version = 1; }, None, Version},
        {[](auto& h) { h.lattice.nrows = 1; }, Size, Size},
        {[](auto& h) { h.zmin = 1; }, ZLimits, None},
        {[](auto& h) { h.lattice.xmax = 0; }, Extent, Extent},
        {[](auto& h) { h.lattice.ymax = 2; }, NotSquare, NotSquare},
        {[](auto& h) { h.lattice.ymax += 1e-11; }, None, None},
        {[](auto& h) { h.inflectionCount = 65; }, TooManyInflections, None},
        {[](auto& h) { h.flags = gridFlag::shadeLayer; }, FileTooSmall, None},
        {[](auto& h) { h.storage = StorageKind::Codes32; }, FileTooSmall, Storage},
        {[](auto& h) { h.storage = StorageKind::Classes8; }, Storage, None},
    };
    for (const auto& [change, continuous, classified] : cases) {
        EXPECT_EQ(faultAfter(GridType::Continuous, change), continuous);
        EXPECT_EQ(faultAfter(GridType::Classified, change), classified);
    }
    EXPECT_EQ(checkDictionary(std::vector<ClassEntry>{{2}, {7}}, StorageKind::Classes8), None);
    EXPECT_EQ(checkDictionary(std::vector<ClassEntry>{{7}, {2}}, StorageKind::Classes8), DictionaryOrder);
    EXPECT_EQ(checkDictionary(std::vector<ClassEntry>(256), StorageKind::Classes8), DictionaryTooLarge);
}

TEST(HeaderImageTest, SquareCellsAllowForTheRoundingOfLargeCoordinates) {
    for (int nodes = 2; nodes < 200; ++nodes) {
        Lattice lattice = Lattice::fromCorner(500000.1, 5200000.3, 0.01, nodes, nodes + 3);
        EXPECT_TRUE(areCellsSquare(lattice));
        ++lattice.ncols;
        EXPECT_FALSE(areCellsSquare(lattice));
    }
}

TEST(UnitsTest, NamesGiveCodesAndLengths) {
    EXPECT_EQ(UnitsCodeFromName("Degree"), 64U);
    EXPECT_EQ(UnitsCodeFromName("SURVEY FT"), 8U);
    EXPECT_EQ(UnitsCodeFromName("mi"), 0U);
    EXPECT_EQ(UnitsCodeFromName(""), 999U);
    EXPECT_EQ(metresPerUnit(GridUnitCode::Feet), 0.3048);
    EXPECT_FALSE(isDistanceUnit(GridUnitCode::Degrees));
    EXPECT_EQ(gridUnit(static_cast<GridUnitCode>(146)).zUnitsName, "Seconds");
}

}  // namespace
}  // namespace gridfile
