// GSC text grids: a title, a header of 25 items, then the values column by column from the south-west.
#include <array>
#include <vector>

#include "import/cell_values.h"
#include "import/fields.h"
#include "import/import_matrix.h"
#include "import/readers/readers.h"
#include "import/text_scanner.h"

namespace gridimport {
namespace {

constexpr std::size_t longestTitleLine = 80;
constexpr std::size_t usedOfTitle = 31;
constexpr int bytesPerValue = 4;
constexpr float nullMark = -9999;

// The items are read and dropped, which moves the scanner on to the next one. An item that is no
// number ends the skipping with false.
bool skipReals(TextScanner& text, int count) {
    for (int i = 0; i < count; ++i) {
        if (!text.real()) return false;
    }
    return true;
}

// Any other projection name makes readHeader fail, and the file then counts as another format.
std::optional<int> hostDatumOf(std::string_view projection) {
    if (projection == "UTM") return 66;
    if (projection == "UTM_NAD83") return 74;
    return std::nullopt;
}

/// The last six items: the outermost columns and rows in cells from the origin, and the counts.
std::optional<gridfile::Lattice> readLattice(TextScanner& text, double cellSize) {
    std::array<double, 6> items{};
    for (double& item : items) {
        const auto number = text.integer();
        if (!number) return std::nullopt;
        item = static_cast<double>(*number);
    }
    // The names follow the order in the file, where rows come before columns; the lattice below
    // takes the columns first.
    const auto [west, east, south, north, rows, columns] = items;
    // The edges must differ, so a grid of a single row or column of zero extent is refused. Edges
    // are counted in cells: a west of 100 with cells of 50 lies at 5000.
    if (east <= west || north <= south || rows <= 0 || columns <= 0) return std::nullopt;
    return gridfile::Lattice{west * cellSize,  east * cellSize,    south * cellSize,
                             north * cellSize, nodeCount(columns), nodeCount(rows)};
}

std::optional<Description> readHeader(TextScanner& text) {
    const std::string title(TrimFieldEnd(text.line(longestTitleLine).value_or("").substr(0, usedOfTitle)));
    // The items are taken strictly in file order, so each read also positions the next. One
    // meridian, 2 reals, projection, cell size, value size, then integer, real, word and 10 reals
    // make 19; the lattice adds 6 to reach 25.
    const auto centralMeridian = text.real();
    if (!centralMeridian || !skipReals(text, 2)) return std::nullopt;
    const auto datum = hostDatumOf(text.word());
    const double cellSize = text.real().value_or(0);
    // A missing cell size has become 0 and fails here. A missing integer compares unequal to
    // bytesPerValue and fails as well.
    if (!datum || cellSize <= 0 || text.integer() != bytesPerValue) return std::nullopt;
    if (!text.integer() || !text.real() || text.word().empty() || !skipReals(text, 10)) return std::nullopt;
    const auto lattice = readLattice(text, cellSize);
    if (!lattice) return std::nullopt;
    return Description{.typeId = importType::gscText,
                       .askMask = 0,
                       .lattice = *lattice,
                       .cellSize = cellSize,
                       .title = title,
                       .coordSys = utmClause(*datum, *centralMeridian),
                       .nullValue = nullMark};
}

}  // namespace

LuErrorCode readGscText(ImportJob& job) {
    std::optional<InputStream> input = job.tryOpenInput();
    if (!input) return message::otherFormat;
    TextScanner text(*input);
    auto description = readHeader(text);
    if (!description) return message::otherFormat;
    job.claim();
    if (job.describesOnly()) return job.deliver(*description);

    job.takeOverTypedTitle(*description);
    Reporter& reporter = job.reporter();
    reporter.begin(TextId::ReadingGsc, job.inputName());
    // Tested before the matrix is made, so a header with counts too large for the text does not
    // lead to a matrix of that size.
    gridfile::require(text.canHold(description->lattice.cellCount()), message::cannotConvert);
    const OutputName name = job.outputName({".TXT"});
    ImportMatrix matrix(name.tablePath(), description->lattice, {.byColumns = true, .fromSouth = true});
    std::vector<float> values(matrix.lineLength());
    for (int column = 0; column < matrix.lineCount(); ++column) {
        // Text that ends early or holds something other than a number stops the import here.
        gridfile::require(text.readValues(values), message::cannotConvert);
        markNulls(values, nullMark);
        matrix.store(column, values);
        reporter.step(column + 1, matrix.lineCount());
    }

    // The grid is opened only after all values have been read, so a fault in the text is raised
    // before there is any output grid. The matrix therefore takes its path from name and not from
    // the grid.
    GridOutput grid(name.tablePath(), *description);
    grid.setCreationMethod("LU2.1 GridImport GSC Format");
    reporter.begin(TextId::Writing, name.gridName());
    matrix.writeInto(grid, reporter);
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
