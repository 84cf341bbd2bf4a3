/*
 * Reads the records before the heights of an NTF terrain tile and turns them into a lattice, a
 * height scale and a column layout. Field widths gathered from the attribute descriptions pass to
 * the section header, which may override them, and the finished section then tells how to cut up
 * the grid header. All records come from one stream in file order, so each step must leave it
 * where the next begins. Malformed records throw badRecord, and well-formed tiles beyond this
 * reader throw unsupported.
 */
#include "import/readers/ntf_tile.h"

#include "import/fields.h"

namespace gridimport::ntf {
namespace {

using gridfile::require;

constexpr LuErrorCode unsupported = inStage(5, message::cannotConvert);
constexpr std::size_t usualWidth = 10;

/// Of the fields that hold coordinates and heights.
struct Widths {
    std::size_t x = usualWidth;
    std::size_t y = usualWidth;
    std::size_t z = usualWidth;
    std::size_t height = 0;
};

struct Point {
    std::int64_t x = 0;
    std::int64_t y = 0;

    bool operator==(const Point&) const = default;
};

struct Section {
    Widths widths;
    Point origin;
    Point southWest;
    Point northEast;
};

struct Size {
    std::int64_t columns;
    std::int64_t rows;
};

Point pointAt(const Record& record, std::size_t position, const Widths& widths = {}) {
    // y starts where x ends, so the width of x also decides where y is read. With the usual widths
    // a point at 47 has x in 47 to 56 and y in 57 to 66.
    return {record.integer(position, widths.x), record.integer(position + widths.x, widths.y)};
}

Point operator+(Point a, Point b) {
    return {a.x + b.x, a.y + b.y};
}

Widths readAttributeDescriptions(RecordStream& records) {
    Widths widths;
    while (records.nextIs("03")) {
        const Record record = records.take("03");
        const std::string_view name = TrimTrailingSpace(fieldAt(record.text(), 3, 10));
        const auto width = [&record] { return record.count(13, 3); };
        if (name == "GRIDVAL") widths.height = width();
        if (name == "X_COORD") widths.x = width();
        if (name == "Y_COORD") widths.y = width();
        if (name == "Z_COORD") widths.z = width();
        // A continuation left in the stream is no 03 record and would end the loop before the
        // remaining descriptions.
        records.skipContinuations(record);
    }
    return widths;
}

/// Positions in the section header, and in its continuation.
namespace at {
constexpr std::size_t reference = 3;
constexpr std::size_t coordinateType = 13;
constexpr std::size_t structureType = 14;
constexpr std::size_t xyLength = 15;
constexpr std::size_t xyUnit = 20;
constexpr std::size_t xyMultiplier = 21;
constexpr std::size_t zLength = 31;
constexpr std::size_t zUnit = 36;
constexpr std::size_t zMultiplier = 37;
constexpr std::size_t origin = 47;
constexpr std::size_t zDatum = 67;
constexpr std::size_t mark = 77;
constexpr std::size_t southWest = 3;
// This is 20 behind southWest, since both offsets are read with the usual widths even where the
// section tells others.
constexpr std::size_t northEast = 23;
}  // namespace at

Section readSection(RecordStream& records, Widths widths, Tile& tile) {
    constexpr char inMetres = '2';
    const Record header = records.take("07");
    require(header.has(at::coordinateType, '2') && header.has(at::structureType, '1') &&
                header.has(at::xyUnit, inMetres) && header.has(at::zUnit, inMetres) && header.has(at::mark, '1'),
            badRecord);
    require(header.multiplier(at::xyMultiplier) == 1, unsupported);
    const std::size_t xyLength = header.length(at::xyLength, 5);
    const std::size_t zLength = header.length(at::zLength, 5);
    if (xyLength != 0) widths.x = widths.y = xyLength;
    if (zLength != 0) widths.z = zLength;
    // GRIDVAL comes first, then the z length of the header, then 10. A width from Z_COORD plays no
    // part: with Z_COORD 6 and a z length of 0, heights are 10 wide.
    if (widths.height == 0) widths.height = zLength != 0 ? zLength : usualWidth;

    tile.reference = TrimFieldEnd(fieldAt(header.text(), at::reference, 10));
    tile.heightWidth = widths.height;
    tile.scale = {static_cast<float>(header.multiplier(at::zMultiplier)),
                  static_cast<float>(header.integer(at::zDatum, usualWidth))};

    const Record extent = records.take(continuation);
    const Point origin = pointAt(header, at::origin);
    // The extent holds offsets: an origin of 400000 with offsets 0 and 20000 gives 400000 to
    // 420000.
    const Section section{widths, origin, origin + pointAt(extent, at::southWest),
                          origin + pointAt(extent, at::northEast)};
    require(section.southWest.x < section.northEast.x && section.southWest.y < section.northEast.y, badRecord);
    tile.planeLayout = extent.has(at::mark, '0');
    if (!tile.planeLayout) {
        require(extent.has(at::mark, '1'), badRecord);
        // Mark 1 goes with a further continuation, which has to be out of the way before the grid
        // header is taken.
        records.skipContinuations(records.take(continuation));
    }
    return section;
}

/// Origin, counts and spacing in one record.
Size readGridHeader(RecordStream& records, const Section& section) {
    constexpr std::size_t originAt = 13;
    const Record header = records.take("50");
    const Point first = section.origin + pointAt(header, originAt, section.widths);
    // All later fields shift with the coordinate widths. With widths of 10 the counts stand at 33
    // and 41 and the spacings at 49 and 53.
    const std::size_t countsAt = originAt + section.widths.x + section.widths.y;
    const Size size{header.count(countsAt, 8), header.count(countsAt + 8, 8)};
    const int spacing = header.count(countsAt + 16, 4);
    require(header.count(countsAt + 20, 4) == spacing && header.text().ends_with('0'), badRecord);

    // A line of n nodes spans n - 1 cells, so 401 columns at a spacing of 50 reach 20000. A count
    // of 1 or a spacing of 0 fails below, because readSection required corners that lie apart.
    const Point last = first + Point{spacing * (size.columns - 1), spacing * (size.rows - 1)};
    require(first == section.southWest && last == section.northEast, unsupported);
    return size;
}

/// Counts and four corners, anticlockwise from the south-west.
Size readPlaneHeader(RecordStream& records, const Section& section) {
    constexpr std::size_t firstCornerAt = 25;
    constexpr std::size_t thirdCornerAt = 3;
    const Widths& widths = section.widths;
    // Each corner carries a height that isn't read here but must be stepped over: with widths of
    // 10 the second corner is at 55.
    const std::size_t cornerWidth = widths.x + widths.y + widths.z;

    const Record header = records.take("50");
    header.integer(3, usualWidth);  // the identifier, which must only parse
    const Size size{header.count(13, 4), header.count(17, 4)};
    require(header.count(21, 4) == 1, unsupported);
    const Point first = pointAt(header, firstCornerAt, widths);
    const Point second = pointAt(header, firstCornerAt + cornerWidth, widths);
    require(header.isContinued() && first.x < second.x && size.columns >= 2, badRecord);

    const Record rest = records.take(continuation);
    const Point third = pointAt(rest, thirdCornerAt, widths);
    const Point fourth = pointAt(rest, thirdCornerAt + cornerWidth, widths);
    require(rest.isContinued() && second.y < third.y && fourth.x < third.x, badRecord);

    const bool coversTile = first == section.southWest && third == section.northEast &&
                            second == Point{third.x, first.y} && fourth == Point{first.x, third.y};
    // Compared by products, which avoids a division that could round. A single row makes the right
    // side 0 and the left one above 0, so it is refused too.
    const bool hasSquareCells = (third.y - first.y) * (size.columns - 1) == (third.x - first.x) * (size.rows - 1);
    require(coversTile && hasSquareCells, unsupported);
    require(records.take(continuation).isContinued() && records.take(continuation).text().ends_with('0'), badRecord);
    return size;
}

}  // namespace

Tile readTile(RecordStream& records) {
    const Widths widths = readAttributeDescriptions(records);
    while (records.nextIs("04")) records.skipContinuations(records.take("04"));

    Tile tile;
    const Section section = readSection(records, widths, tile);
    require(!tile.planeLayout || tile.scale.multiplier == 1, unsupported);
    const Size size = tile.planeLayout ? readPlaneHeader(records, section) : readGridHeader(records, section);
    const auto real = [](std::int64_t number) { return static_cast<double>(number); };
    tile.lattice = {real(section.southWest.x), real(section.northEast.x),     real(section.southWest.y),
                    real(section.northEast.y), nodeCount(real(size.columns)), nodeCount(real(size.rows))};
    return tile;
}

}  // namespace gridimport::ntf
