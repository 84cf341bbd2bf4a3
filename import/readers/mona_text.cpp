// MONA text: one line "x,y,z" for each node, row by row from the north-west.
#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "import/cell_values.h"
#include "import/fields.h"
#include "import/import_matrix.h"
#include "import/readers/readers.h"
#include "import/text_scanner.h"
#include "platform/numbers.h"

namespace gridimport {
namespace {

constexpr LuErrorCode cellsNotSquare = inStage(2, message::cannotConvert);
constexpr LuErrorCode badLine = inStage(4, message::cannotConvert);

constexpr std::size_t longestLine = 1024;
// Six bytes, the least a node can take with its line end; `partThatFits` reckons with it.
constexpr std::size_t shortestLine = std::string_view("0,0,0\n").size();

struct Point {
    double x;
    double y;
    float z;
    bool alone;  ///< Nothing else stands on its line.
};

/// The nodes in x or y, as the first two of them tell.
struct Axis {
    double origin;
    double step;

    // The tolerance follows the largest number involved: with origin 500000 and step 50, node 3 is
    // 500150 and may be off by about 0.00005. Counting the step in keeps some tolerance for a node
    // at 0, where the other two would leave almost none. A NaN coordinate fails the comparison.
    bool hasNodeAt(double index, double coordinate) const {
        const double node = origin + index * step;
        // The step is a difference of two rounded coordinates, and its error adds up.
        const double drift = 2 * std::numeric_limits<double>::epsilon() * std::abs(origin * index);
        const double scale = std::max({std::abs(node), std::abs(coordinate), std::abs(step)});
        return std::abs(node - coordinate) <= 1e-10 * scale + drift;
    }
};

// The axes keep the steps seen at the start of the file, against which `readPoints` checks each
// later node. The lattice holds the bounds as they were read.
struct Layout {
    Axis x;
    Axis y;
    gridfile::Lattice lattice;
};

// Takes the number and its comma off the front, so that the next call starts at the next number.
std::optional<double> takeCoordinate(std::string_view& line) {
    const auto coordinate = platform::takeReal(line);
    if (!coordinate || !line.starts_with(',')) return std::nullopt;
    line.remove_prefix(1);
    return coordinate;
}

std::optional<Point> parsePoint(std::string_view line) {
    const auto x = takeCoordinate(line);
    const auto y = x ? takeCoordinate(line) : std::nullopt;
    const auto z = y ? takeValue(line) : std::nullopt;
    if (!z) return std::nullopt;
    // Text behind z does not reject the line but clears `alone`, which `readLayout` demands of the
    // first line.
    return Point{*x, *y, *z, TrimTrailingSpace(line).empty()};
}

// A missing line is parsed as an empty one, so the end of the file looks the same as a malformed
// line.
std::optional<Point> readPoint(TextScanner& text) {
    return parsePoint(text.line(longestLine).value_or(""));
}

std::optional<Point> readLastPoint(InputStream& input) {
    // The smaller of the two sizes is subtracted, since a file shorter than 1024 bytes would
    // otherwise wrap the unsigned position.
    input.seek(input.size() - std::min<std::uint64_t>(input.size(), longestLine));
    const std::string_view tail = TrimFieldEnd(input.take(longestLine));
    // Without a line end in the tail, `rfind` gives `npos`, and adding 1 wraps to 0, so the whole
    // tail is parsed.
    return parsePoint(tail.substr(tail.rfind('\n') + 1));
}

/// From the first row, the point behind it, and the last line.
std::optional<Layout> readLayout(InputStream& input) {
    TextScanner text(input);
    const auto first = readPoint(text);
    const auto second = readPoint(text);
    if (!first || !first->alone || !second) return std::nullopt;
    const Axis x{first->x, second->x - first->x};
    // The second point must lie in the first row. At index 0 the step moves nothing and just adds
    // to the tolerance.
    if (!Axis{first->y, x.step}.hasNodeAt(0, second->y)) return std::nullopt;

    double columns = 2;
    double east = second->x;
    auto point = readPoint(text);
    // Two columns are known already. A row of three nodes passes here once, leaving `columns` at 3
    // and `point` at the start of the second row, which gives the step in y below.
    for (; point && point->y == first->y; point = readPoint(text), ++columns) {
        if (!x.hasNodeAt(columns, point->x)) return std::nullopt;
        east = point->x;
    }
    // This moves the input to its tail, so it must come after the last read through `text`.
    const auto last = readLastPoint(input);
    if (!point || !last) return std::nullopt;
    const Axis y{first->y, point->y - first->y};
    // Rounds to the nearest row: from 1000 in steps of -50, a last y of 800 gives row 4, hence
    // five rows.
    const double lastRow = std::floor((last->y - first->y) / y.step + 0.5);
    // Written as a negation so that NaN is refused too.
    if (!(lastRow >= 1) || !y.hasNodeAt(lastRow, last->y)) return std::nullopt;
    return Layout{x, y, {first->x, east, last->y, first->y, nodeCount(columns), nodeCount(lastRow + 1)}};
}

/// A file too short for its grid fails at some line, so no room is needed for the rows behind that.
gridfile::Lattice partThatFits(gridfile::Lattice lattice, std::uint64_t fileSize) {
    // A file of 6000 bytes has at most 1000 lines, so with 100 columns 11 rows are enough. The
    // extra one covers a row begun but not finished, and a last line without its line end.
    const std::uint64_t mostRows = fileSize / shortestLine / lattice.ncols + 1;
    lattice.nrows = static_cast<int>(std::min<std::uint64_t>(lattice.nrows, mostRows));
    return lattice;
}

void readPoints(InputStream& input, const Layout& layout, double nullValue, ImportMatrix& matrix, Reporter& reporter) {
    // `readLayout` left the input at its tail.
    input.seek(0);
    TextScanner text(input);
    std::vector<float> values(layout.lattice.ncols);
    for (int row = 0; row < layout.lattice.nrows; ++row) {
        for (int column = 0; column < layout.lattice.ncols; ++column) {
            const auto point = readPoint(text);
            // The layout came from the first row and the last line alone, so each node is checked
            // here against its place.
            if (!point || !layout.x.hasNodeAt(column, point->x) || !layout.y.hasNodeAt(row, point->y)) {
                const std::string line = std::to_string(row * values.size() + column + 1);
                reporter.say(point ? TextId::MonaInconsistency : TextId::MonaFormatError, {line});
                throw gridfile::StatusError(badLine, "Line " + line);
            }
            values[column] = point->z;
        }
        // Done before the row is stored, with the null value the user may have changed in
        // `takeOver`.
        markNulls(values, nullValue);
        matrix.store(row, values);
        reporter.step(row + 1, layout.lattice.nrows);
    }
}

}  // namespace

LuErrorCode readMonaText(ImportJob& job) {
    InputStream input = job.openInput();
    const auto layout = readLayout(input);
    if (!layout) return message::otherFormat;
    job.claim();
    // The job is claimed by now, so a recognised file with unsuitable cells gets an error of its
    // own instead of `otherFormat`.
    if (!layout->lattice.hasArea() || !gridfile::areCellsSquare(layout->lattice)) return cellsNotSquare;
    Description description{.typeId = importType::monaText,
                            .askMask = item::coordSys | item::description | item::nullValue,
                            .lattice = layout->lattice,
                            .title = job.defaultTitle(),
                            .zUnits = metres()};
    if (job.describesOnly()) return job.deliver(description);

    job.takeOver(description, item::coordSys | item::description | item::nullValue | item::zUnits);
    Reporter& reporter = job.reporter();
    reporter.begin(TextId::Reading, job.inputName());
    const OutputName name = job.outputName({".TXT"});
    // The matrix has room for the rows the file can hold, while `readPoints` still goes by the
    // full layout and so fails at the first line that is missing.
    ImportMatrix matrix(name.tablePath(), partThatFits(layout->lattice, input.size()), {});
    readPoints(input, *layout, description.nullValue, matrix, reporter);

    // The output grid is made after the last point has been read, so a bad line throws before
    // this.
    GridOutput grid(name.tablePath(), description);
    grid.setCreationMethod("LU2.1 GridImport MONA Format");
    reporter.begin(TextId::Writing, name.gridName());
    matrix.writeInto(grid, reporter);
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
