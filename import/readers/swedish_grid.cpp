// Text grids of the Swedish National Landsurvey: 14 lines of header, then one line for each node from the south-west.
#include <array>
#include <cmath>
#include <vector>

#include "import/cell_values.h"
#include "import/import_matrix.h"
#include "import/readers/readers.h"
#include "import/steps.h"
#include "import/text_scanner.h"
#include "platform/numbers.h"

namespace gridimport {
namespace {

constexpr LuErrorCode cellsNotSquare = inStage(2, message::cannotConvert);
constexpr std::size_t longestLine = 1024;
// A float like the heights it is compared with: -9999.9 has no exact binary form, and as a double
// it would be another number.
constexpr float nullMark = -9999.9F;
constexpr const char* nationalGrid = R"(CoordSys Earth Projection 8, 112, "m", 15.8082777778, 0, 1, 1500000, 0)";

/// Northing comes first throughout.
struct Pair {
    double y;
    double x;
};

struct Header {
    Pair southWest;
    Pair northEast;
    Pair cell;
};

// At the end of the input this gives an empty line, so callers need no check of their own: the
// numbers they look for are just not there.
std::string_view nextLine(TextScanner& text) {
    return text.line(longestLine).value_or("");
}

void skipLines(TextScanner& text, int count) {
    for (int i = 0; i < count; ++i) nextLine(text);
}

// Takes both numbers off the front of the line, so that what follows them, such as a height, comes
// next. After a failure the line may be partly used up.
std::optional<Pair> takePair(std::string_view& line) {
    const auto y = platform::takeReal(line);
    const auto x = platform::takeReal(line);
    if (!y || !x) return std::nullopt;
    return Pair{*y, *x};
}

/// The pair behind the first word of the next line.
std::optional<Pair> readNamedPair(TextScanner& text) {
    std::string_view line = nextLine(text);
    takeWord(line);
    return takePair(line);
}

std::optional<Header> readHeader(TextScanner& text) {
    std::string_view line = nextLine(text);
    takeWord(line);
    if (takeWord(line) != "-FIL") return std::nullopt;
    // The header takes 1 + 5 + 4 + 2 + 2 = 14 lines in all. A wrong count here would make readRow
    // start on the wrong line.
    skipLines(text, 5);

    std::array<Pair, 4> corners{};
    for (Pair& corner : corners) {
        line = nextLine(text);
        const auto pair = takePair(line);
        if (!pair) return std::nullopt;
        corner = *pair;
    }
    skipLines(text, 2);
    const auto cell = readNamedPair(text);
    // The second pair has to parse, but its values aren't kept.
    if (!cell || !readNamedPair(text)) return std::nullopt;

    // Each edge is told twice, and the later one counts.
    const auto [southWest, northWest, northEast, southEast] = corners;
    // The corners come as south-west, north-west, north-east, south-east. So south and east are
    // taken from the fourth, west from the second and north from the third.
    return Header{{southEast.y, northWest.x}, {northEast.y, southEast.x}, *cell};
}

gridfile::Lattice latticeOf(const Header& header) {
    const auto [south, west] = header.southWest;
    const auto [north, east] = header.northEast;
    // A side of 5000 with cells of 50 has 101 nodes; rounding absorbs small errors in the
    // quotient.
    const auto nodesOver = [&](double distance) { return nodeCount(std::round(distance / header.cell.x) + 1); };
    return {west, east, south, north, nodesOver(east - west), nodesOver(north - south)};
}

void readRow(TextScanner& text, std::span<float> values) {
    for (float& value : values) {
        std::string_view line = nextLine(text);
        // The coordinates have to parse and are then dropped: a node's place comes from the order
        // of the lines alone.
        const auto height = takePair(line) ? takeValue(line) : std::nullopt;
        gridfile::require(height.has_value(), message::cannotConvert);
        value = *height;
    }
    markNulls(values, nullMark);
}

}  // namespace

LuErrorCode readSwedishGrid(ImportJob& job) {
    InputStream input = job.openInput();
    TextScanner text(input);
    const auto header = readHeader(text);
    if (!header) return message::otherFormat;
    job.claim();
    // Comes before latticeOf, which divides both sides by the x size alone.
    if (!nearlyEqual(header->cell.x, header->cell.y)) return cellsNotSquare;
    Description description{.typeId = importType::swedish,
                            .askMask = item::coordSys | item::zUnits,
                            .lattice = latticeOf(*header),
                            .cellSize = header->cell.x,
                            .title = job.defaultTitle(),
                            .coordSys = nationalGrid,
                            .zUnits = metres(),
                            .nullValue = nullMark};
    if (job.describesOnly()) return job.deliver(description);

    job.takeOver(description, item::zUnits);
    job.takeOverTypedTitle(description);
    const OutputName name = job.outputName({});
    // Three numbers for each node: 101 by 101 nodes ask for 30603. The check stands before the
    // output and the matrix, which are set up from what the header claims.
    gridfile::require(text.canHold(3 * description.lattice.cellCount()), message::cannotConvert);
    GridOutput grid(name.tablePath(), description);
    // The file begins in the south, so the rows are gathered here under that order and go to the
    // grid once the last is read.
    ImportMatrix matrix(grid.tablePath(), description.lattice, {.fromSouth = true});

    Reporter& reporter = job.reporter();
    reporter.begin(TextId::Reading, job.inputName());
    std::vector<float> values(matrix.lineLength());
    for (int row = 0; row < matrix.lineCount(); ++row) {
        readRow(text, values);
        matrix.store(row, values);
        reporter.step(row + 1, matrix.lineCount());
    }

    grid.setCreationMethod("LU2.1 GridImport Swedish National Landsurvey Format");
    reporter.begin(TextId::Writing, name.gridName());
    matrix.writeInto(grid, reporter);
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
