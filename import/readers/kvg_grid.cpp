// The host's own KVG grids, read cell by cell through its handler.
#include <algorithm>
#include <vector>

#include "gridfile/grid_creation.h"
#include "import/cell_values.h"
#include "import/readers/kvg_handler.h"
#include "import/readers/readers.h"
#include "platform/path.h"

namespace gridimport {
namespace {

using gridfile::GridCreation;
using gridfile::require;

// Both sizes are checked while still unsigned, so a huge value from the handler cannot turn
// negative in the casts to int in `describe`.
constexpr LuErrorCode tooLarge = withDetail(1);
constexpr LuErrorCode badCells = withDetail(3, message::cannotConvert);
constexpr LuErrorCode noOutput = withDetail(outputStage, message::noOutput);

// Reads just the first five bytes, so the handler's library is not loaded for files of other
// kinds. A file that cannot be read counts as another format, not as an error.
bool hasKvgMagic(const std::string& path) {
    constexpr std::string_view magic = "grid9";
    try {
        return InputStream(path).peek(magic.size()) == magic;
    } catch (const platform::FileError&) {
        return false;
    }
}

Description describe(const KvgGridInfo& source) {
    require(std::max(source.columns, source.rows) <= gridfile::maxNodesPerSide, tooLarge);
    // Two nodes a side are the least that span a cell; with one column the division below would be
    // by zero.
    require(std::min(source.columns, source.rows) >= 2, badCells);
    const auto columns = static_cast<int>(source.columns);
    const auto rows = static_cast<int>(source.rows);
    // The outer nodes lie on the edges, so n columns span n - 1 cells: 0 to 100 in 5 columns gives
    // 25. The south edge is then counted down from the north with the same size, which makes the
    // cells square whatever `source.south` says.
    const double cellSize = (source.east - source.west) / (columns - 1);
    const std::string system = source.coordSys != nullptr ? source.coordSys : "";
    // Text that has the keyword already is kept whole, else the keyword is put in front. An empty
    // system gives the bare keyword, and the mask below then asks for a system.
    std::string clause = system.find("CoordSys") != std::string::npos ? system : "CoordSys " + system;
    // Cut short it would be another system, so the user is asked instead.
    if (clause.size() > gridfile::maxCoordSysLength) clause.clear();
    return {.typeId = importType::kvg,
            .askMask = item::description | item::zUnits | (system.empty() || clause.empty() ? item::coordSys : 0),
            .lattice = {source.west, source.east, source.north - cellSize * (rows - 1), source.north, columns, rows},
            .coordSys = clause};
}

GridCreation createGrid(const OutputName& name, const Description& description) {
    try {
        return GridCreation({.tablePath = name.tablePath(),
                             .coordSys = description.coordSys,
                             .lattice = description.lattice,
                             .description = shortText(description.title)});
    } catch (const gridfile::StatusError& error) {
        // Whatever made the creation fail, the caller gets the code for missing output, while the
        // text of the first error is kept.
        throw gridfile::StatusError(noOutput, error.what());
    }
}

std::vector<gridfile::ColourInflection> stopsOf(const KvgGridInfo& source) {
    // The count is a signed number from the handler. A negative one gives no stops here instead of
    // a vector of enormous size.
    std::vector<gridfile::ColourInflection> stops(std::clamp<int>(source.stopCount, 0, gridfile::maxInflections));
    for (std::size_t i = 0; i < stops.size(); ++i) {
        stops[i] = makeInflection(cellValue(source.stopValues[i]), gridfile::unpackHostColour(source.stopColours[i]));
    }
    return stops;
}

// Copies row by row with a single row in memory. If a cell or a write fails, the throw passes over
// `endReading` below, and the handler's destructor makes up for it.
void copyCells(KvgHandler& handler, double zmin, double zmax, GridCreation& grid, Reporter& reporter) {
    const gridfile::Lattice lattice = grid.lattice();
    std::vector<float> values(lattice.ncols);
    handler.startReading();
    for (int row = 0; row < lattice.nrows; ++row) {
        for (int column = 0; column < lattice.ncols; ++column) {
            const auto value = handler.cell(column, row);
            require(value.has_value(), badCells);
            // A cell without a value arrives as NaN, which fails both comparisons, so it becomes
            // null just as a value outside the range does.
            values[column] = *value >= zmin && *value <= zmax ? cellValue(*value) : gridfile::readNullValue;
        }
        // Counts the rows before this one: four rows report 0, 25, 50 and 75.
        reporter.percent(100 * row / lattice.nrows);
        require(gridfile::guarded([&] { grid.writeRows(row, values); }) == gridfile::status::ok, badCells);
    }
    handler.endReading();
}

}  // namespace

// Until the job is claimed, each failure returns `otherFormat`; behind that, failures are errors
// of this format. The handler must live to the end, since `source` refers to its record and the
// cells are still read through it.
LuErrorCode readKvgGrid(ImportJob& job) {
    const std::string path = platform::resolvePath(job.inputPath());
    if (!hasKvgMagic(path)) return message::otherFormat;
    KvgHandler handler;
    if (!handler.accepts(path)) return message::otherFormat;
    job.clearInfo();
    if (!handler.open(path)) return message::otherFormat;
    job.claim();
    const KvgGridInfo& source = handler.grid();
    Description description = describe(source);
    // A mere description ends here, before the value range is needed or an output file is made.
    if (job.describesOnly()) {
        description.title = "translated from KVG format";
        return job.deliver(description);
    }

    job.takeOver(description, item::coordSys | item::description | item::zUnits);
    // The range is a pointer that the handler fills in, so it is tested for null before its two
    // values are read.
    require(source.range != nullptr && gridfile::isStorableRange(source.range[0], source.range[1]), badCells);
    const double zmin = source.range[0];
    const double zmax = source.range[1];
    const OutputName name = job.outputName({".KVG"}, noOutput);
    GridCreation grid = createGrid(name, description);
    job.reporter().say(TextId::ReadingAndWriting, {job.inputName(), name.gridName()});
    grid.setInflections(stopsOf(source));
    // The units come from the description after `takeOver`, so this has to stay behind that call.
    grid.setRange(zmin, zmax, description.zUnits.code, description.zUnits.name);
    job.reporter().say("Reading KVG File, Writing GRD");
    copyCells(handler, zmin, zmax, grid, job.reporter());
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
