/*
 * Checks the geometry of map objects: centres, bounds, sizes, style bits, and whether two objects
 * meet. The small builders at the top wrap the shared fixtures, and what they return has been
 * completed, so the tests can read centre and bounds at once. Expected values are mostly worked
 * out by hand. The last test instead compares polylines with a plain check of every pair of edges.
 */
#include "tables/geo/objects/map_object.h"

#include <random>

#include "tables/geo/objects/object_intersection.h"
#include "tables/geo/objects/object_shapes.h"
#include "tables/geo/step_record.h"
#include "tables/geo/tests/geo_fixtures.h"
#include "tables/text/charset.h"

namespace tabrix::geo {
namespace {

MapObject regionOf(const Sections& rings) {
    return shapeOf(ObjectType::Region, rings);
}

MapObject lineOf(const std::vector<IntPoint>& points) {
    return shapeOf(ObjectType::Polyline, {points});
}

// The angles are in tenths of a degree, and corner is the full width and height of the ellipse
// that rounds a rectangle's corners.
MapObject framed(ObjectType type, IntRect frame, std::int16_t start = 0, std::int16_t end = 0, IntPoint corner = {}) {
    MapObject object;
    InitObject(object, type);
    object.frame = frame;
    object.startTenths = start;
    object.endTenths = end;
    object.first = corner;
    CompleteObject(object);
    return object;
}

// A region's centre is its centroid, with holes told by nesting and not by direction. For the
// first hole that is (810000 * 450 - 90000 * 180) / 720000 = 483.75, so 484. If the centroid falls
// outside, the widest stretch of the middle line counts: at y = 500 that is 800 to 1000, hence
// 900. A polyline takes the halfway point of its longer section, here 20 of 40 units along, and a
// multipoint the middle of its bounds.
TEST(MapObject, FindsCentres) {
    std::vector<IntPoint> clockwise = square(0, 300);
    std::ranges::reverse(clockwise);
    const std::pair<MapObject, IntPoint> cases[] = {
        {regionOf({{{0, 0}, {900, 0}, {0, 900}}}), {300, 300}},
        {regionOf({square(0, 900), square(0 + 30, 330)}), {484, 484}},             // a hole, running the same way
        {regionOf({square(0, 900), {{0, 0}, {300, 30}, {30, 300}}}), {470, 470}},  // one that touches
        {regionOf({clockwise, square(300, 900)}), {510, 510}},
        {regionOf({square(0, 1000), square(100, 800)}), {900, 500}},  // the centroid is in the hole
        {regionOf({square(0, 100), square(900, 1000)}), {50, 50}},    // the middle line misses
        {regionOf({square(-2'000'000'000, 2'000'000'000)}), {0, 0}},
        {regionOf({{{0, 5}, {10, 5}}}), {5, 5}},
        {regionOf({{{7, 7}}}), {7, 7}},
        {shapeOf(ObjectType::Polyline, {{{0, 0}, {5, 0}}, {{0, 0}, {0, 10}, {0, 10}, {30, 10}}}), {10, 10}},
        {lineOf({{3, 4}}), {3, 4}},
        {shapeOf(ObjectType::Multipoint, {{{0, 0}, {1, 1}, {10, 20}}}), {5, 10}},
    };
    for (const auto& [object, centre] : cases) EXPECT_EQ(object.centre, centre);
}

// A flip in x maps an angle a to 1800 - a and swaps the ends, so 100 to 800 becomes 1000 to 1700.
// A flip in y uses 3600 - a. The end is kept above the start, which turns 2700 to 900 into 2700 to
// 4500, and equal ends mean a full turn.
TEST(MapObject, NormalizesAndBoundsArcs) {
    const struct {
        std::int16_t start, end;
        bool flipX, flipY;
        std::pair<int, int> result;
    } cases[] = {
        {0, 0, false, false, {0, 3600}},       {2700, 900, false, false, {2700, 4500}},
        {100, 800, true, false, {1000, 1700}}, {100, 800, false, true, {2800, 3500}},
        {100, 800, true, true, {1900, 2600}},  {0, 3600, true, false, {1800, 5400}},
    };
    for (auto [start, end, flipX, flipY, result] : cases) {
        NormalizeArcAngles(start, end, flipX, flipY);
        EXPECT_EQ((std::pair<int, int>{start, end}), result);
    }
    const IntRect frame{-200, -100, 200, 100};
    // With radii of 200 and 100, the arc from 30 to 60 degrees spans x from 200 * cos 60 = 100 to
    // 200 * cos 30 = 173.
    EXPECT_EQ(framed(ObjectType::Arc, frame, 300, 600).bounds, (IntRect{100, 50, 173, 87}));
    // This arc passes 0 and 90 degrees, so its bounds reach the full radii there and not just its
    // end points.
    EXPECT_EQ(framed(ObjectType::Arc, frame, 3300, 4800).bounds, (IntRect{-100, -50, 200, 100}));
    // Text turns about the corner (10, 10). After 90 degrees its height of 20 runs to the left,
    // down to -10, and its width of 100 runs up to 110.
    EXPECT_EQ(framed(ObjectType::Text, {10, 10, 110, 30}, 900).bounds, (IntRect{-10, 10, 10, 110}));
}

TEST(MapObject, NormalizesTextWithoutSplittingCharacters) {
    EXPECT_EQ(NormalizeObjectText("a\\nb\r\nc\rd\ne\\"), "a\nb\nc\nd\ne\\");
    SetCurrentCharset(CharsetId::WindowsJapanese);
    // In this charset 0x95 opens a two-byte character and the backslash is its second byte, so no
    // line break may be read there. A lone first byte at the end stays as it is.
    EXPECT_EQ(NormalizeObjectText("\x95\\n\x95"), "\x95\\n\x95");
    // The charset is shared state, so it is reset for the tests that follow.
    InitCharsets();
}

TEST(MapObject, TellsItsSizeClass) {
    MapObject collection = framed(ObjectType::Collection, {});
    // 32767 points still pass as classic size, so the four of the region are what take the
    // collection over the limit.
    MapObject line = lineOf(std::vector<IntPoint>(32767));
    EXPECT_TRUE(IsClassicSizeObject(line));
    line.pen.width = 11;
    ASSERT_TRUE(SetCollectionPart(collection, line) && SetCollectionPart(collection, regionOf({square(0, 1)})));
    // A point is not a kind of part that a collection takes.
    EXPECT_FALSE(SetCollectionPart(collection, pointOf(0, 0)));
    EXPECT_TRUE(IsLargeSizeObject(collection) && UsesPointPenWidth(collection));
    // Eight bytes for each of the 32767 + 4 points, and 28 for each of the two sections.
    EXPECT_EQ(GetObjectBlockSizes(collection), 32771U * 8 + 2 * 28);
}

// Bits that a style does not support are dropped instead of stored. Of 0x7E, the bits 0x20 and
// 0x40 never reach the symbol, and 0x0D03 loses 0x0800 to become 0x0503, which the clause writes
// as 1283.
TEST(Styles, KeepTheirBits) {
    SymbolStyle symbol;
    SetSymbolFontStyle(symbol, -1);
    EXPECT_EQ(GetSymbolFontStyle(symbol), 0x131);
    symbol.bitmapBits = 0x14;
    EXPECT_EQ(SetSymbolStyleBits(symbol, 0x7E), 2);
    EXPECT_EQ(symbol.bitmapBits, 0x1E);
    EXPECT_EQ(GetSymbolStyleFlags(symbol), 6);

    FontStyle font{.name = {}, .size = 12, .foreground = 255};
    // The quotes in the name must come out doubled, or the clause would end too early.
    SetStyleName32(font, "A \"B\"");
    EXPECT_EQ(SetFontStyleBits(0x0D03, font), 1);
    EXPECT_EQ(FormatFontClause(font), R"(Font ("A ""B""", 1283, 12, 255))");
    font.hasBackground = 1;
    EXPECT_THAT(FormatFontClause(font), testing::EndsWith("255, 16777215)"));
}

TEST(Steps, RunUntilTheyStop) {
    std::vector<bool> firstCalls;
    StepRecord record;
    record.step = [&](StepRecord& state) {
        firstCalls.push_back(state.firstCall);
        // Sets finished on the third call and returns its opposite, so the last call returns
        // false. The record is then finished, yet completed stays false.
        return !(state.finished = ++state.current == 3);
    };
    RunStepCallback(record);
    EXPECT_THAT(firstCalls, testing::ElementsAre(true, false, false));
    EXPECT_FALSE(record.completed);
}

// Edges belong to a region, those of its holes too, but the inside of a hole does not. An arc is a
// curve without an inside. The ellipse has radius 500: at (140, 140) the squares add up to 259200,
// over 250000, and at (150, 150) to 245000. The text turned by 45 degrees holds (300, 350), which
// lies about 35 above its base line, within the height of 100.
TEST(Intersection, OfEveryKind) {
    const MapObject ring = regionOf({square(0, 1000), square(200, 800)});
    const IntRect box{0, 0, 1000, 1000};
    // Large enough that products of coordinate differences exceed 64 bits. In the second line with
    // these ends, the point misses by about 2.5e-10, so rounded arithmetic would call it a hit.
    constexpr int far = 2'000'000'000;
    MapObject collection = framed(ObjectType::Collection, {});
    SetCollectionPart(collection, lineOf({{300, 300}, {400, 400}}));
    SetCollectionPart(collection, shapeOf(ObjectType::Multipoint, {{{500, 500}, {2000, 500}}}));
    // Completed once more, since framed did so while the collection had no parts.
    CompleteObject(collection);

    const struct {
        MapObject a, b;
        bool meet;
    } cases[] = {
        {ring, pointOf(100, 100), true},
        {ring, pointOf(500, 500), false},
        {ring, pointOf(200, 500), true},
        {ring, regionOf({square(300, 700)}), false},
        {ring, regionOf({square(-10, 1010)}), true},
        {ring, regionOf({square(1000, 1010)}), true},
        {ring, collection, false},
        {ring, shapeOf(ObjectType::Multipoint, {{{500, 500}, {900, 500}}}), true},
        {ring, MapObject(), false},
        {collection, pointOf(350, 350), true},
        {collection, framed(ObjectType::Ellipse, box), true},
        {collection, collection, true},
        {lineOf(square(0, 10)), pointOf(0, 5), false},
        {lineOf({{-far, -far}, {far, far}}), pointOf(far - 1, far - 1), true},
        {lineOf({{-far, -far}, {far, far - 1}}), pointOf(far - 1, far - 2), false},
        {framed(ObjectType::Ellipse, box), pointOf(140, 140), false},
        {framed(ObjectType::Ellipse, box), pointOf(150, 150), true},
        {framed(ObjectType::Rectangle, box), pointOf(1, 1), true},
        {framed(ObjectType::RoundedRectangle, box, 0, 0, {200, 200}), pointOf(25, 25), false},
        {framed(ObjectType::RoundedRectangle, box, 0, 0, {200, 200}), pointOf(35, 35), true},
        {framed(ObjectType::Arc, box, 0, 900), pointOf(700, 700), false},
        {framed(ObjectType::Arc, box, 0, 900), lineOf({{700, 700}, {990, 990}}), true},
        {framed(ObjectType::Text, {0, 0, 1000, 100}, 450), pointOf(300, 350), true},
        {framed(ObjectType::Text, {0, 0, 1000, 100}, 450), pointOf(500, 50), false},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(TestObjectsIntersect(each.a, each.b), each.meet) << "case " << &each - cases;
        EXPECT_EQ(TestObjectsIntersect(each.b, each.a), each.meet) << "case " << &each - cases;
    }
}

TEST(Intersection, OfPolylinesIsThatOfAnyTwoOfTheirEdges) {
    // A fixed seed gives the same walks in each run, so a failing round can be repeated.
    std::mt19937 random(2);
    const auto walk = [&] {
        std::vector<IntPoint> points{{static_cast<int>(random() % 12), static_cast<int>(random() % 12)}};
        while (points.size() < 9) {
            // Steps of -2 to 2 on a small grid make touching, overlapping and zero-length edges
            // frequent, which are the hard cases. The cast comes before the subtraction because
            // the generator's values are unsigned.
            points.push_back({points.back().x + static_cast<int>(random() % 5) - 2,
                              points.back().y + static_cast<int>(random() % 5) - 2});
        }
        return points;
    };
    const auto cross = [](IntPoint o, IntPoint a, IntPoint b) {
        return (a.x - o.x) * (b.y - o.y) - (a.y - o.y) * (b.x - o.x);
    };
    const auto on = [&](IntPoint p, IntPoint a, IntPoint b) {
        return cross(a, b, p) == 0 && MakeIntRect(a, b).contains(p);
    };
    for (int round = 0; round < 3000; ++round) {
        const auto first = walk();
        const auto second = walk();
        bool meet = false;
        for (std::size_t i = 1; i < first.size(); ++i) {
            for (std::size_t j = 1; j < second.size(); ++j) {
                const IntPoint a = first[i - 1], b = first[i], c = second[j - 1], d = second[j];
                // Two edges meet if an end of one lies on the other, or if each separates the ends
                // of the other. The products are below zero just for a true crossing, so touches
                // are left to the four tests before them.
                meet = meet || on(a, c, d) || on(b, c, d) || on(c, a, b) || on(d, a, b) ||
                       (cross(a, b, c) * cross(a, b, d) < 0 && cross(c, d, a) * cross(c, d, b) < 0);
            }
        }
        ASSERT_EQ(TestObjectsIntersect(lineOf(first), lineOf(second)), meet) << "round " << round;
    }
}

}  // namespace
}  // namespace tabrix::geo
