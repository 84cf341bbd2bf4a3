/*
 * Sends geographic objects through the library's public calls and checks what comes back from a
 * table, a change of coordinate system or an intersection test. Sample objects built from shared
 * constants are inserted or transformed, and Description turns original and result into text, so
 * that one string comparison covers a whole object. The fixture supplies a scratch folder, three
 * coordinate systems and helpers for the trip through a row or a transformation. Further tests
 * cover values corrected on storing, input refused with an error code, and a damaged file.
 */
#include <iomanip>
#include <sstream>

#include "harness/scratch.h"
#include "tables/geo/tests/geo_fixtures.h"

namespace tabrix::geo {
namespace {

using Type = TbxlObjectType;
using samples::coordSysOf;
using samples::pointAt;

/// All that counts of a record, as a text that can be compared and read.
class Description {
public:
    // The type number comes first and decides which member is read. Rectangle and ellipse share a
    // member, so only the number tells them apart. A type without a case yields its number alone.
    explicit Description(const TbxlObject& o) {
        put(o.type);
        switch (o.type) {
            case Type::Point:
            case Type::FontPoint:
            case Type::BitmapPoint: put(o.point.position), symbol(o.point.symbol, o.type); break;
            case Type::Line: put(o.line.start, o.line.end, o.line.pen); break;
            case Type::Arc: put(o.arc.ellipse, o.arc.startAngle, o.arc.endAngle, o.arc.pen); break;
            case Type::Polyline:
                put(o.polyline.flags, o.polyline.pen, TbxlSection{o.polyline.pointCount, o.polyline.points});
                break;
            case Type::MultiPolyline: put(o.multiPolyline); break;
            case Type::Region: put(o.region); break;
            case Type::Text: put(o.text); break;
            case Type::Rectangle:
            case Type::Ellipse: put(o.rectangle.rect, o.rectangle.pen, o.rectangle.brush); break;
            case Type::RoundedRectangle: put(o.roundedRectangle); break;
            case Type::Multipoint: put(o.multipoint); break;
            case Type::Collection: put(o.collection.region, o.collection.polyline, o.collection.multipoint); break;
            default: break;
        }
    }

    std::string text() const { return out_.str(); }

private:
    // The fold runs from left to right, so fields appear in argument order. Integers have no
    // overload of their own and convert to double.
    template <class... Field>
    void put(const Field&... field) {
        (add(field), ...);
    }
    // Nine significant digits hide the tiny errors of a conversion there and back: 500000.00001
    // prints as 500000. Adding 0.0 turns a negative zero into plain 0.
    void add(double number) { out_ << std::setprecision(9) << number + 0.0 << ' '; }
    void add(const char* text) { out_ << '"' << text << "\" "; }
    void add(Type type) { add(static_cast<int>(type)); }
    void add(TbxlPoint p) { put(p.x, p.y); }
    void add(TbxlRect r) { put(r.xMin, r.yMin, r.xMax, r.yMax); }
    void add(TbxlPen p) { put(p.width, p.pattern, p.thirdWord, p.colour); }
    void add(TbxlBrush b) { put(b.pattern, b.foreground, b.background, b.transparent); }
    // The mark shows where a section starts; without it, sections of four and three points would
    // read like one of seven.
    void add(TbxlSection section) {
        add("|");
        for (const TbxlPoint point : section.span()) add(point);
    }
    void add(const TbxlRoundedRectObject& r) { put(r.rect, r.cornerWidth, r.cornerHeight, r.pen, r.brush); }
    void add(const TbxlMultiPolylineObject& l) {
        put(l.flags, l.pen, l.centre);
        for (int i = 0; i < l.sectionCount; ++i) add(l.sections[i]);
    }
    void add(const TbxlRegionObject& r) {
        put(r.pen, r.brush, r.centre);
        for (int i = 0; i < r.sectionCount; ++i) add(r.sections[i]);
    }
    void add(const TbxlMultipointObject& m) {
        put(m.symbolCode, m.centre, TbxlSection{m.pointCount, m.points});
        symbol(m.symbol, m.symbolCode);
    }
    void add(const TbxlTextObject& t) {
        const TbxlFont& f = t.font;
        put(t.frame, t.labelLineEnd, t.labelLinePen, t.rotation, t.flags, t.text);
        put(f.style, f.styleBit8, f.styleBit9, f.styleBit10, f.name, f.foreground, f.background, f.flag);
    }
    void symbol(const TbxlSymbol& s, Type code) {
        if (code == Type::Point) put(s.vector.shape, s.vector.colour, s.vector.size);
        if (code == Type::FontPoint)
            put(s.font.character, s.font.colour, s.font.size, s.font.fontName, s.font.style, s.font.rotation);
        if (code == Type::BitmapPoint) put(s.bitmap.fileName, s.bitmap.colour, s.bitmap.size, s.bitmap.style);
    }

    std::ostringstream out_;
};

std::string described(const TbxlObject& object) {
    return Description(object).text();
}

constexpr TbxlPen pen{3, 4, -7, 0x112233};
constexpr TbxlBrush brush{5, 0x445566, 0x778899, 1};
constexpr TbxlRect rect{500'000, 20, 500'040, 50};
constexpr TbxlSymbol fontSymbol{.font = {65, 0xABCDEF, 300, "Signs", 0x121, 12.5}};
// The fifth point repeats the first. The rings below take only four, the open form in which
// regions come back; the tidying test passes all five.
constexpr TbxlPoint outer[] = {{0, 0}, {8, 0}, {8, 8}, {0, 8}, {0, 0}};
constexpr TbxlPoint inner[] = {{1, 1}, {2, 1}, {1, 2.5}};
constexpr TbxlSection rings[] = {{4, outer}, {3, inner}};
// The centre (7, 7) isn't the middle of the square, (4, 4), so a trip that recomputed it would
// show.
constexpr TbxlRegionObject region{2, pen, brush, {7, 7}, rings};
constexpr TbxlMultipointObject multipoint{Type::FontPoint, fontSymbol, {4, 4}, 5, outer};
constexpr TbxlTextObject text{rect, {499'990, 9}, pen, 30, 0x25, {0x83, 1, 0, 1, "Serif", 1, 2, 9}, "two\nlines"};

/// One of each kind, in the form in which the library gives it.
std::vector<TbxlObject> everyKind() {
    // These values are already in the form that storing leaves unchanged, so tests can compare for
    // equality. The sections point at the constants above, which outlive the vector. The
    // collection with a region alone has to stay last, because a test looks at it after its loop.
    return {
        pointAt(-1.5, 2.25),
        {.type = Type::FontPoint, .point = {{1, 2}, fontSymbol}},
        {.type = Type::BitmapPoint, .point = {{1, 2}, {.bitmap = {"pin.bmp", 7, 12, 5}}}},
        {.type = Type::Line, .line = {{5, 6}, {1, 2}, pen}},
        {.type = Type::Arc, .arc = {rect, 10.5, 200, pen}},
        {.type = Type::Polyline, .polyline = {5, 1, pen, outer}},
        {.type = Type::MultiPolyline, .multiPolyline = {2, 1, pen, {8, 4}, rings}},
        {.type = Type::Region, .region = region},
        {.type = Type::Text, .text = text},
        {.type = Type::Rectangle, .rectangle = {rect, pen, brush}},
        {.type = Type::Ellipse, .rectangle = {rect, pen, brush}},
        {.type = Type::RoundedRectangle, .roundedRectangle = {rect, 4, 6, pen, brush}},
        {.type = Type::Multipoint, .multipoint = multipoint},
        {.type = Type::Collection, .collection = {multipoint, {1, 0, pen, {8, 4}, rings}, region}},
        {.type = Type::Collection, .collection = {{}, {}, region}},
    };
}

class Objects : public StartedLibrary {
protected:
    Table tableIn(const TbxlCoordSys& system) {
        return Table::create(folder.path("t.TAB"), {{makeFieldInfo("n", FieldType::Integer)}, system});
    }

    // The row is fetched by the number that insertRow returns, so the result is what the library
    // read back, in the working coordinate system.
    static TbxlObject stored(Table& table, const TbxlObject& object) {
        table.fetch(table.insertRow({}, &object));
        return table.object();
    }

    // Input and output are the same object, which tests overwriting in place. The parameter is a
    // copy, so the caller's object stays as it was.
    static TbxlObject transformed(TbxlObject object, const TbxlCoordSys& from, const TbxlCoordSys& to) {
        EXPECT_TRUE(TbxlTransformObject(&object, &from, &object, &to));
        return object;
    }

    const harness::ScratchFolder folder;
    const TbxlCoordSys metres = coordSysOf();
    const TbxlCoordSys utm = earth("8, 104, 7, 15, 0, 0.9996, 500000, 0");
    const TbxlCoordSys degrees = earth("1, 104");
};

TEST_F(Objects, EveryKindComesBackEqualFromATable) {
    Table table = tableIn(metres);
    for (const TbxlObject& object : everyKind()) table.insertRow({}, &object);
    table.close();

    table = Table::open(folder.path("t.TAB"));
    int row = 0;
    for (const TbxlObject& object : everyKind()) {
        table.fetch(++row);
        EXPECT_EQ(described(table.object()), described(object));
    }
    // The table still holds the last row, the collection with only a region; the missing polyline
    // must come back without sections.
    EXPECT_EQ(table.object().collection.polyline.sections, nullptr);
    std::array<int, 4> counts{};
    TbxlGetObjectCounts(table.handle(), &counts[0], &counts[1], &counts[2], &counts[3]);
    // The fifteen objects add up as three single points and the multipoint, four kinds of line,
    // four kinds of area, and the text with two collections.
    EXPECT_THAT(counts, testing::ElementsAre(4, 4, 4, 3));
}

TEST_F(Objects, EveryKindComesBackEqualFromAnotherSystem) {
    // The sample coordinates lie outside these bounds, so equal results show that a transformation
    // isn't confined to them.
    const TbxlCoordSys tiny = coordSysOf(R"(NonEarth Units "m" Bounds (-2, -2) (-1, -1))");
    // Maps (x, y) to (-2x + 64, 2y): left and right change places, while proportions stay.
    const TbxlCoordSys mirrored =
        coordSysOf(R"(NonEarth Units "m" Affine Units "m", -2, 0, 64, 0, 2, 0 Bounds (-2e6, 0) (2e6, 1))");
    Table table = tableIn(mirrored);
    // Objects go in and come out in metres while the file keeps them mirrored, so each one is
    // converted twice.
    ASSERT_TRUE(TbxlSetWorkingCoordSys(table.handle(), &metres));
    for (const TbxlObject& object : everyKind()) {
        EXPECT_EQ(described(stored(table, object)), described(object));
        EXPECT_EQ(described(transformed(object, tiny, tiny)), described(object));
        EXPECT_EQ(described(transformed(transformed(object, tiny, mirrored), mirrored, tiny)), described(object));
    }
    // Mirroring sends an angle a to 180 - a and swaps start and end: 80 gives the new start 100,
    // and 10 the new end 170.
    const TbxlObject arc = transformed({.type = Type::Arc, .arc = {rect, 10, 80, pen}}, metres, mirrored);
    EXPECT_EQ(std::pair(arc.arc.startAngle, arc.arc.endAngle), std::pair(100.0, 170.0));
}

TEST_F(Objects, AreTidiedOnTheWayIn) {
    Table table = tableIn(metres);
    const auto sizeStored = [&](std::int16_t size) {
        return stored(table, {.type = Type::Point, .point = {{}, {.vector = {1, 0, size}}}}).point.symbol.vector.size;
    };
    // Sizes outside 1 to 240 are corrected without an error. Font symbols don't share this limit:
    // fontSymbol has size 300 and comes back unchanged.
    EXPECT_EQ(sizeStored(0), 1);
    EXPECT_EQ(sizeStored(300), 240);

    TbxlObject symbol{.type = Type::FontPoint, .point = {{}, {.font = {1, 0xFF000001, 1, "", 0, -90}}}};
    // Leaves no terminating zero, so the library must stop at the array's end; 31 characters
    // remain. The colour also loses its top byte, and the rotation -90 becomes 270.
    std::ranges::fill(symbol.point.symbol.font.fontName, 'x');
    EXPECT_EQ(described(stored(table, symbol)), "211 0 0 1 1 1 \"" + std::string(31, 'x') + "\" 0 270 ");

    const TbxlSection closed[] = {{5, outer}, {1, inner}};
    // The colour loses its top byte, the zero brush gets pattern 1, the centre that is not a
    // number becomes the middle of the bounds, (4, 4), and the first ring drops its repeated fifth
    // point.
    EXPECT_EQ(
        described(stored(table, {.type = Type::Region, .region = {2, {1, 2, 0, 0xFF000000}, {}, {NAN, 0}, closed}})),
        R"(205 1 2 0 0 1 0 0 0 4 4 "|" 0 0 8 0 8 8 0 8 "|" 1 1 )");
    // A single section comes back as a plain polyline, hence the read through that member. Unlike
    // a ring, it keeps its closing point.
    EXPECT_EQ(
        stored(table, {.type = Type::MultiPolyline, .multiPolyline = {1, 0, pen, {}, closed}}).polyline.pointCount, 5);
    EXPECT_EQ(stored(table, {.type = Type::Collection, .collection = {{}, {1, 1, pen, {}, closed}, {}}})
                  .collection.polyline.flags,
              0);

    TbxlObject label{.type = Type::Text, .text = text};
    // Both the backslash followed by n and the carriage return with line feed become one line
    // feed. The label line is reset to the middle of the frame, (500'020, 35), with an empty pen.
    label.text.text = "a\\nb\r\nc";
    label.text.flags = 0x10F;
    label = stored(table, label);
    EXPECT_STREQ(label.text.text, "a\nb\nc");
    EXPECT_EQ(label.text.flags, 0xF);
    EXPECT_EQ(label.text.labelLineEnd, (TbxlPoint{500'020, 35}));
    EXPECT_EQ(label.text.labelLinePen, TbxlPen{});
}

TEST_F(Objects, BadOnesAreRefused) {
    const std::string tooLong(32768, 'x');
    const TbxlSection hollow[] = {{4, outer}, {3, nullptr}};
    // Each count claims 134'217'724 points where outer has five, so the refusal must come before
    // the points are read.
    const TbxlSection huge[] = {{0x7FFFFFC, outer}, {0x7FFFFFC, outer}};
    TbxlTextObject wordy = text;
    wordy.text = tooLong.c_str();
    const TbxlObject cases[] = {
        {.type = static_cast<Type>(215), .cleared = {}},
        pointAt(NAN, 0),
        {.type = Type::Line, .line = {{0, 0}, {HUGE_VAL, 0}, pen}},
        {.type = Type::Polyline, .polyline = {0, 0, pen, outer}},
        {.type = Type::Polyline, .polyline = {2, 0, pen, nullptr}},
        {.type = Type::Region, .region = {-1, pen, brush, {}, rings}},
        {.type = Type::Region, .region = {2, pen, brush, {}, hollow}},
        {.type = Type::Region, .region = {2, pen, brush, {}, huge}},
        {.type = Type::Multipoint, .multipoint = {Type::Line, {}, {}, 4, outer}},
        {.type = Type::Collection, .collection = {multipoint, {2, 0, pen, {}, hollow}, region}},
        {.type = Type::Text, .text = {}},
        {.type = Type::Text, .text = wordy},
    };
    Table table = tableIn(metres);
    // Gives the updates below an existing row, so that their failure is due to the object.
    table.insertRow({});
    for (const TbxlObject& object : cases) {
        SCOPED_TRACE(&object - cases);
        TbxlObject out;
        // The error code is read only if the call failed. Update, transformation and intersection
        // must agree on 644, also when just one part of a collection is bad.
        EXPECT_TRUE(!TbxlUpdateRow(table.handle(), 1, nullptr, &object) && TbxlGetLastError() == 644);
        EXPECT_TRUE(!TbxlTransformObject(&object, &metres, &out, &metres) && TbxlGetLastError() == 644);
        EXPECT_TRUE(!TbxlObjectsIntersect(&object, &object, &metres) && TbxlGetLastError() == 644);
    }
    // Finite, but beyond what a store in this system can hold, so only the update is tried.
    const TbxlObject outside = pointAt(2'150'000, 0);
    EXPECT_TRUE(!TbxlUpdateRow(table.handle(), 1, nullptr, &outside) && TbxlGetLastError() == 644);
}

TEST_F(Objects, AreTransformedInDoubles) {
    std::vector<TbxlPoint> points{{10, 40}, {20.123456789012, 40}, {15.5, 52}, {10, 40}};
    const TbxlSection ring{4, points.data()};
    // Must run before the call of TransformPoints, which overwrites the vector that ring points
    // into.
    const TbxlObject out =
        transformed({.type = Type::Region, .region = {1, pen, brush, {15, 45}, &ring}}, degrees, utm);
    TransformPoints(degrees, utm, points);
    // Exact equality leaves no room for rounding to a grid. The result has three points, as the
    // closing one is dropped.
    EXPECT_TRUE(std::ranges::equal(out.region.sections[0].span(), std::span(points).first(3)));
    EXPECT_NEAR(out.region.centre.x, 500'000, 1e-3);

    // 200 km east of the central meridian the grid is turned against the meridians. Taking the
    // bounds of the transformed corners would widen the box by tens of metres, far more than the 5
    // allowed.
    const TbxlObject circle{.type = Type::Ellipse, .rectangle = {{700'000, 6'000'000, 702'000, 6'002'000}, pen, brush}};
    const TbxlRect back = transformed(transformed(circle, utm, degrees), degrees, utm).rectangle.rect;
    EXPECT_NEAR(back.xMax - back.xMin, 2000, 5);
    EXPECT_NEAR(back.yMax - back.yMin, 2000, 5);

    const TbxlObject slender{.type = Type::Arc, .arc = {{700'000, 6'000'000, 710'000, 6'000'010}, 10, 80, pen}};
    EXPECT_EQ(transformed(slender, utm, degrees).arc.startAngle, 10);

    // With the central meridian at 177, these edges lie near 179.7 and 180.6. If one wrapped to
    // -179.4, the width would be about 359 instead of 0.9.
    const TbxlObject dateLine{.type = Type::Ellipse, .rectangle = {{800'000, 0, 900'000, 1000}, pen, brush}};
    const TbxlRect across =
        transformed(dateLine, earth("8, 104, 7, 177, 0, 0.9996, 500000, 0"), degrees).rectangle.rect;
    EXPECT_NEAR(across.xMax - across.xMin, 0.9, 0.01);

    // Maps (x, y) to (-y, x): the corner (8, 2) goes to (-2, 8), so minimum and maximum must be
    // sorted anew.
    const TbxlCoordSys turned =
        coordSysOf(R"(NonEarth Units "m" Affine Units "m", 0, -1, 0, 1, 0, 0 Bounds (0, 0) (1, 1))");
    EXPECT_EQ(
        transformed({.type = Type::Rectangle, .rectangle = {{0, 0, 8, 2}, pen, brush}}, metres, turned).rectangle.rect,
        (TbxlRect{-2, 0, 0, 8}));

    TbxlObject point = pointAt(1, 1);
    const TbxlCoordSys unknown = earth("1, 5");
    EXPECT_TRUE(!TbxlTransformObject(&point, &unknown, &point, &degrees) && TbxlGetLastError() == 889);
}

TEST_F(Objects, FollowTheWorkingSystemWhenTheStoreChanges) {
    Table table = tableIn(degrees);
    const TbxlCoordSys unknown = earth("10, 104, 7, 0");
    EXPECT_TRUE(!TbxlSetWorkingCoordSys(table.handle(), &unknown) && TbxlGetLastError() == 888);
    ASSERT_TRUE(TbxlSetWorkingCoordSys(table.handle(), &degrees) && TbxlSetTableCoordSys(table.handle(), &utm));
    EXPECT_THAT(stored(table, pointAt(15.5, 52)).point.position, IsNear(TbxlPoint{15.5, 52}, 1e-7));
    // Without a new fetch, the row already held is given in the new working system. That is now
    // the stored one too, so the tolerance can be tighter than the 1e-7 degrees above, about a
    // centimetre.
    ASSERT_TRUE(TbxlSetWorkingCoordSys(table.handle(), &utm));
    EXPECT_THAT(table.object().point.position, IsNear(TbxlPoint{534325.17, 5761156.24}, 1e-8));

    ASSERT_TRUE(TbxlCloseObjectStore(table.handle()));
    table.close();
    table = Table::open(folder.path("t.TAB"), updateMode);
    {
        // Makes writing the converted store fail; the fetch after the block checks that the old
        // one is still there.
        const harness::FileSizeLimit limit(100);
        EXPECT_FALSE(TbxlSetTableCoordSys(table.handle(), &degrees));
    }
    table.fetch(1);
    EXPECT_EQ(table.object().type, Type::Point);

    // The table accepts the system that was refused as a working system; the error comes once an
    // object has to be written.
    ASSERT_TRUE(TbxlSetWorkingCoordSys(table.handle(), &degrees) && TbxlSetTableCoordSys(table.handle(), &unknown));
    const TbxlObject point = pointAt(1, 1);
    EXPECT_TRUE(!TbxlUpdateRow(table.handle(), 1, nullptr, &point) && TbxlGetLastError() == 888);
}

TEST_F(Objects, ADamagedOneFailsItsRow) {
    Table table = tableIn(metres);
    stored(table, pointAt(1, 1));
    table.close();
    std::string map = folder.read("t.MAP");
    // The only object stands at the end of the file, so its record is the one damaged.
    map.back() = 'x';
    folder.write("t.MAP", map);
    table = Table::open(folder.path("t.TAB"));
    TbxlObject object = pointAt(1, 1);
    EXPECT_TRUE(!TbxlReadRow(table.handle(), 1, nullptr, &object) && TbxlGetLastError() == 1925);
    EXPECT_EQ(object.type, Type::Empty);
}

TEST_F(Objects, Intersect) {
    const TbxlObject area{.type = Type::Region, .region = region};
    const TbxlObject inside = pointAt(5, 5);
    const TbxlObject inHole = pointAt(1.2, 1.2);
    EXPECT_TRUE(TbxlObjectsIntersect(&area, &inside, &metres));
    // Error 0 tells a real "no" from a failed call, as both return false.
    EXPECT_TRUE(!TbxlObjectsIntersect(&area, &inHole, &metres) && TbxlGetLastError() == 0);
}

}  // namespace
}  // namespace tabrix::geo
