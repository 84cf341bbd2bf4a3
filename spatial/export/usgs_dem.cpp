// The USGS Digital Elevation Model standard: an A record, then a B record for each column, in blocks of 1024
// characters.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <mutex>

#include "platform/numbers.h"
#include "spatial/coordinates/coord_sys.h"
#include "spatial/export/formats.h"
#include "spatial/grids/bands.h"
#include "spatial/operation.h"
#include "tables/geo/systems.h"

namespace spatial {
namespace {

constexpr std::size_t blockSize = 1024;
constexpr std::size_t integerWidth = 6;
constexpr int missingElevation = -32767;
// Bounds the magnitude of a written height, so that neither sign reaches missingElevation and even
// -32766 fits the six characters of a field.
constexpr int largestElevation = 32766;
constexpr int profilesPerPiece = 32;
constexpr double secondsPerDegree = 3600;

// The numbers of this enum and the next are written into the header as they are.
enum Reference { Geographic = 0, Utm = 1 };
enum Unit { Feet = 1, Metres = 2, ArcSeconds = 3 };

/// The host's numbers of the datums that have the codes 1 to 6.
constexpr std::array knownDatums{62, 103, 104, 74, 77, 83};

// Text longer than the width is kept whole and would shift the fields behind it, so callers must
// pass what fits. The min keeps the unsigned subtraction from wrapping.
std::string rightAligned(const std::string& text, std::size_t width) {
    return std::string(width - std::min(text.size(), width), ' ') + text;
}

std::string integerField(int number) {
    return rightAligned(std::to_string(number), integerWidth);
}

// The letter takes the place of the e: 1.5e+03 becomes 1.5D+03.
std::string exponentField(double number, std::size_t width, int decimals, char letter) {
    std::string text = platform::formatExponent(number, decimals);
    std::ranges::replace(text, 'e', letter);
    return rightAligned(text, width);
}

std::string realField(double number) {
    return exponentField(number, 24, 15, 'D');
}

// A positive step with a two-digit exponent, such as 3.000000E+01, fills the 12 characters
// exactly.
std::string stepField(double step) {
    return exponentField(step, 12, 6, 'E');
}

/// 0 for a system that is no northern UTM zone.
int utmZoneOf(const TbxlCoordSys& system) {
    constexpr int transverseMercator = 8;
    const auto [meridian, latitude, factor, easting, northing, unused] = system.params.parameters;
    // Central meridians lie 6 degrees apart, from -177 in zone 1: meridian 9 gives 192 / 6 = 32.
    const double zone = (meridian + 183) / 6;
    // The northing of 0 is what rules out the southern zones. The scale factor has a tolerance,
    // the other parameters must match exactly.
    const bool isUtm = system.projectionId == transverseMercator && system.params.units == tabrix::geo::unit::metre &&
                       latitude == 0 && std::abs(factor - 0.9996) < 1e-12 && easting == 500000 && northing == 0;
    // A meridian between the standard ones gives a fraction, such as 32.17 for 10 degrees, and so
    // 0.
    return isUtm && zone == std::round(zone) && zone >= 1 && zone <= 60 ? static_cast<int>(zone) : 0;
}

/// Where the nodes lie, in the file's own units.
struct DemFrame {
    Reference reference;
    // 0 in a geographic frame.
    int zone;
    // The position in knownDatums plus one, so the order of that array is part of the file format.
    int datum;
    // In arc seconds for a geographic frame, otherwise in metres.
    Point southWest;
    double step;
    Unit heightUnit;
    double heightScale;  ///< from the grid's z units
};

// Decides whether the grid can be a DEM at all and throws if not, so the other functions need no
// checks of the system. Longitude/latitude and northern UTM zones pass, on a datum from
// knownDatums and without an affine transformation.
DemFrame frameOf(const GridHeader& grid) {
    const std::optional<TbxlCoordSys> system = parseClause(grid.coordSys);
    const std::optional<double> metres = gridfile::metresPerUnit(grid.surface->valueKind);
    if (!system || !metres) throw StatusError(status::formatImpossible, "a DEM needs a known system and heights");
    const bool isGeographic = system->projectionId == tabrix::longLatProjection;
    const int zone = utmZoneOf(*system);
    const auto* datum = std::ranges::find(knownDatums, system->params.datum.number);
    require((isGeographic || zone != 0) && !system->params.hasAffine() && datum != knownDatums.end(),
            status::formatImpossible, grid.coordSys);
    // Holds the counts to five digits, so that a blank remains in front of them in a field of six.
    require(std::max(grid.ncols, grid.nrows) <= std::numeric_limits<std::int16_t>::max(), status::gridTooLarge);
    const double scale = isGeographic ? secondsPerDegree : 1;
    const bool isInFeet = grid.surface->valueKind == gridfile::GridUnitCode::Feet;
    // Readers want the corners a whole number of the written steps apart.
    const double step = isGeographic ? platform::leadingReal(stepField(grid.cellSize * scale)) : grid.cellSize;
    // Heights in feet stay in feet; those in another unit are converted to metres through
    // heightScale.
    return {isGeographic ? Geographic : Utm,
            zone,
            static_cast<int>(datum - knownDatums.begin()) + 1,
            {grid.xmin * scale, grid.ymin * scale},
            step,
            isInFeet ? Feet : Metres,
            isInFeet ? 1 : *metres};
}

// Finds the smallest power of ten, from 0.001 up, that brings the largest height within
// largestElevation. A largest height of 25 keeps 0.001 and is written as 25000; for 8848 the steps
// 0.001, 0.01 and 0.1 give too much, so it gets 1.
double resolutionFor(double largestAmount) {
    int exponent = -3;
    while (largestAmount / std::pow(10.0, exponent) > largestElevation) ++exponent;
    return std::pow(10.0, exponent);
}

// Readers find the fields by position, so the width of each one counts. From levelPosition the
// fields add up to 864 characters, then blanks lead to datumPosition and to the end of the block.
std::string headerRecord(const GridHeader& grid, const DemFrame& frame, gridfile::ValueRange range, double resolution) {
    constexpr std::size_t nameWidth = 40;
    constexpr std::size_t levelPosition = 144;
    constexpr std::size_t datumPosition = 890;
    constexpr int projectionParameters = 15;
    constexpr int level = 1;
    constexpr int regularPattern = 1;
    constexpr int polygonSides = 4;
    std::string record = textOf(grid.description).substr(0, nameWidth);
    // The parameter is unsigned so that bytes above 127 do not compare as negative and turn into
    // blanks.
    std::ranges::replace_if(record, [](unsigned char c) { return c < ' '; }, ' ');
    record.resize(levelPosition, ' ');
    for (const int number : {level, regularPattern, int{frame.reference}, frame.zone}) record += integerField(number);
    // The reference and the zone already define the system, so the parameters stay zero.
    for (int i = 0; i < projectionParameters; ++i) record += realField(0);
    const Unit groundUnit = frame.reference == Geographic ? ArcSeconds : Metres;
    record += integerField(groundUnit) + integerField(frame.heightUnit) + integerField(polygonSides);
    const auto [west, south] = frame.southWest;
    // Corners are the outermost nodes, so 101 columns at a step of 30 span 3000.
    const double east = west + (grid.ncols - 1) * frame.step;
    const double north = south + (grid.nrows - 1) * frame.step;
    // Clockwise from the south-west.
    for (const double corner : {west, south, west, north, east, north, east, south}) record += realField(corner);
    record += realField(range.lo * frame.heightScale) + realField(range.hi * frame.heightScale);
    record += realField(0) + integerField(0);  // not rotated, no accuracy record
    record += stepField(frame.step) + stepField(frame.step) + stepField(resolution);
    // The profiles form a single row of ncols columns, which matches the 1 and the column number
    // that begin each profile.
    record += integerField(1) + integerField(grid.ncols);
    record.resize(datumPosition, ' ');
    record += rightAligned(std::to_string(frame.datum), 2);
    record.resize(blockSize, ' ');
    return record;
}

/// `heights` run from the south.
std::string profileRecord(int column, const std::vector<float>& heights, const DemFrame& frame, double resolution) {
    // The lowest and highest of this column alone; the header holds those of the whole grid.
    gridfile::ValueRange range;
    range.include(heights);
    std::string record = integerField(1) + integerField(column + 1);
    record += integerField(static_cast<int>(heights.size())) + integerField(1);
    record += realField(frame.southWest.x + column * frame.step) + realField(frame.southWest.y) + realField(0);
    record += realField(range.lo * frame.heightScale) + realField(range.hi * frame.heightScale);
    // Rounds the length up to a multiple of 1024 and changes nothing when it is one already.
    const auto fillBlock = [&] { record.resize((record.size() + blockSize - 1) / blockSize * blockSize, ' '); };
    for (const float height : heights) {
        // A height must not straddle two blocks. The fields above take 144 characters, so the
        // first block holds 146 heights and a further one 170; the few characters left over become
        // blanks.
        if (record.size() % blockSize + integerWidth > blockSize) fillBlock();
        // Heights are stored as whole multiples of the resolution: 123.456 at 0.01 becomes 12346.
        // A reader gets the height back by multiplying with the header's resolution.
        record += integerField(gridfile::isNull(height)
                                   ? missingElevation
                                   : static_cast<int>(std::lround(height * frame.heightScale / resolution)));
    }
    fillBlock();
    return record;
}

// Empty after a cancel. Bands are surveyed in parallel, each into a range of its own, and the lock
// is held just for merging it.
std::optional<gridfile::ValueRange> rangeOfValues(ExportFile& out) {
    gridfile::ValueRange range;
    std::mutex mutex;
    const bool done = forEachBand(out.lattice(), out.progress(), [&](const Band& band) {
        gridfile::ValueRange ofBand;
        ofBand.include(out.cells(out.lattice().wholeRows(band.firstRow, band.rows)));
        const std::lock_guard lock(mutex);
        range.include(ofBand);
    });
    return done ? std::optional(range) : std::nullopt;
}

}  // namespace

// Reads the grid twice, because the header comes first and needs the range and the resolution,
// which depend on the values.
bool writeUsgsDem(ExportFile& out) {
    constexpr double surveyedPercent = 5;
    const DemFrame frame = frameOf(out.grid());
    out.progress().setStage(0, surveyedPercent);
    const std::optional<gridfile::ValueRange> range = rangeOfValues(out);
    if (!range) return false;
    // Taken from the larger magnitude of the two ends, in the file's height unit, so deep negative
    // values fit as well.
    const double resolution = resolutionFor(std::max(std::abs(range->lo), std::abs(range->hi)) * frame.heightScale);
    out.write(headerRecord(out.grid(), frame, *range, resolution));

    const Lattice& lattice = out.lattice();
    out.progress().setStage(surveyedPercent, 100);
    // Rounds up: 100 columns give 99 / 32 + 1 = 4 pieces, the last with 4 columns.
    return out.writePieces((lattice.ncols - 1) / profilesPerPiece + 1, [&](int piece, ExportText& text) {
        const int firstColumn = piece * profilesPerPiece;
        const int columns = std::min(profilesPerPiece, lattice.ncols - firstColumn);
        // Reads the piece's columns over the full height in one block. The cells come row by row,
        // hence the index row * columns + column below.
        const std::vector<float> cells = out.cells({0, firstColumn, lattice.nrows, columns});
        std::vector<float> heights(lattice.nrows);
        for (int column = 0; column < columns; ++column) {
            // Grid rows run from the north and profiles from the south, so row 0 goes to the last
            // height. The loop overwrites the whole buffer, which lets the columns share it.
            for (int row = 0; row < lattice.nrows; ++row)
                heights[lattice.nrows - 1 - row] = cells[row * columns + column];
            text << profileRecord(firstColumn + column, heights, frame, resolution);
        }
    });
}

}  // namespace spatial
