/*
 * Writes the triangles of a surface as a pair of text files: a geometry file with one closed
 * region per triangle, and a data file with the centre of its circumcircle. The constructor
 * creates both, write fills them, and finishInto hands them to the caller's file set. Records
 * belong together by position alone, so both files must get exactly one record per triangle, in
 * the same order.
 */
#include "engines/tin/gridding/interchange_files.h"

#include <algorithm>
#include <cmath>

#include "engines/geometry/mesh/delaunay.h"
#include "gridfile/format/clause_bounds.h"
#include "gridfile/format/table_lines.h"
#include "platform/leading_clause.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace tin {
namespace {

using geometry::Point2;

constexpr std::size_t trianglesPerReport = 1024;
/// A triangle without area has its centre this many half sides east of the grid's middle.
constexpr double eastingOfNoCentre = 200;

/// Twelve digits for the largest coordinate, in columns with room for a sign.
class CoordinateFormat {
public:
    explicit CoordinateFormat(const geometry::Box& extent) {
        // The largest coordinate by size, whatever its sign: from -500 to 300 it is 500.
        const double largest = std::max({-extent.low.x, extent.high.x, -extent.low.y, extent.high.y});
        const double wholeDigits = std::ceil(std::log10(largest));
        // An extent of 123456.7 has six whole digits and so gets six decimals. More than eight
        // whole digits call for an exponent. So does a largest coordinate of 0, whose logarithm is
        // minus infinity and must not reach the conversion to int.
        isFixed_ = largest > 0 && wholeDigits <= mostWholeDigits;
        decimals_ = isFixed_ ? digits - static_cast<int>(wholeDigits) : exponentDecimals;
    }

    std::string line(Point2 place, const char* separator) const { return text(place.x) + separator + text(place.y); }

private:
    static constexpr int digits = 12;
    static constexpr int mostWholeDigits = 8;
    static constexpr int exponentDecimals = 9;
    static constexpr std::size_t fixedWidth = 14;
    static constexpr std::size_t exponentWidth = 16;

    std::string text(double number) const {
        std::string text = isFixed_ ? platform::formatFixed(number, decimals_)
                                    : platform::upperAscii(platform::formatExponent(number, decimals_));
        const std::size_t signedLength = text.size() + (text.starts_with('-') ? 0 : 1);
        // A number without a minus sign counts one character more, so at least one space precedes
        // it even when it overflows the column. Thirteen characters get one space in a column of
        // 14, and a minus sign would take that place. The maximum also keeps the subtraction from
        // going below 0.
        return text.insert(0, std::max(signedLength, isFixed_ ? fixedWidth : exponentWidth) - text.size(), ' ');
    }

    bool isFixed_;
    int decimals_;
};

std::string cornerText(Point2 corner) {
    return "(" + platform::formatG(corner.x) + ", " + platform::formatG(corner.y) + ")";
}

Point2 centreOf(const Surface& surface, const Corners& triangle) {
    const auto [a, b, c] = surface.placesOf(triangle);
    const Point2 centre = geometry::circumcentre(a, b, c);
    // Corners on one line have no circumcircle, yet the data file needs a record for them. With
    // 101 columns and a half side of 50 the substitute lies at x = 50 + 200 * 50 = 10050, level
    // with the first corner.
    if (std::isfinite(centre.x) && std::isfinite(centre.y)) return centre;
    return {(surface.lattice.ncols - 1) / 2.0 + eastingOfNoCentre * surface.halfSide(), a.y};
}

}  // namespace

// A failure to create a file is reported under that file's own code. The data file takes the same
// path with its extension replaced.
InterchangeFiles::InterchangeFiles(const std::string& path, OpenCodes codes)
    : geometry_(gridfile::withFileStatus([&] { return platform::NewFile(path); }, codes.geometry)),
      data_(gridfile::withFileStatus([&] { return platform::NewFile(platform::replaceExtension(path, ".kvd")); },
                                     codes.data)) {}

void InterchangeFiles::writeHeading(const Surface& surface) {
    // The clause may come out of a stranger's file.
    const std::string clause(platform::leadingCoordSys(gridfile::onOneLine(surface.header.coordSys)));
    for (const char* line : {"Version 300", R"(Charset "WindowsLatin1")", R"(Delimiter ",")"})
        geometry_.writeLine(line);
    // Written without a line break, so that the bounds can follow on the same line.
    geometry_.write(clause);
    // Bounds are added only to a clause that has none and is not of the NonEarth kind.
    if (!gridfile::isNonEarth(clause) && !gridfile::hasBounds(clause)) {
        geometry_.writeLine(" Bounds " + cornerText(surface.realBox().low) + " " + cornerText(surface.realBox().high));
    }
    for (const char* line : {"", "Columns 2", " X_centre Float", " Y_centre Float", "Data", ""}) {
        geometry_.writeLine(line);
    }
}

bool InterchangeFiles::write(const Surface& surface, platform::Progress& progress) {
    writeHeading(surface);
    const CoordinateFormat format(surface.header.extent);
    for (std::size_t i = 0; i < surface.triangles.size(); ++i) {
        // Also reports before the first triangle, so an early cancel is noticed at once. The files
        // are then left partly written, and the caller must not finish them.
        if (i % trianglesPerReport == 0 && !progress.report(i, surface.triangles.size())) return false;
        const Corners& triangle = surface.triangles[i];
        data_.writeLine(format.line(surface.realPlace(centreOf(surface, triangle)), ", "));
        geometry_.writeLine("Region 1");
        geometry_.writeLine(" 4");
        // The first corner comes again to close the ring, hence the count of 4 for a triangle.
        for (const std::int32_t vertex : {triangle[0], triangle[1], triangle[2], triangle[0]}) {
            geometry_.writeLine(format.line(surface.realPlace(surface.places[vertex]), " "));
        }
    }
    return true;
}

// Both files are moved away, so nothing can be written through this object afterwards.
void InterchangeFiles::finishInto(platform::FileSet& files) {
    files.add(std::move(data_));
    files.add(std::move(geometry_));
}

}  // namespace tin
