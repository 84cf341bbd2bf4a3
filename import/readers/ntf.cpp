// Terrain tiles of the Ordnance Survey in the National Transfer Format: one chain of records for each column.
#include <utility>
#include <vector>

#include "import/fields.h"
#include "import/grid_output.h"
#include "import/profile_store.h"
#include "import/readers/ntf_tile.h"
#include "import/readers/readers.h"

namespace gridimport {
namespace {

using gridfile::require;
using ntf::Record;

constexpr LuErrorCode cancelled = inStage(ntf::recordStage, message::cancelled);
constexpr const char* nationalGrid = R"(CoordSys Earth Projection 8, 79,"m", -2, 49, 0.9996012717, 400000, -100000)";

/// Collects the heights of one column from its records. Those beyond the last row, or behind one that does not parse,
/// are read over.
class Column {
public:
    // The scale is copied because a tile in plane layout replaces it for each column.
    explicit Column(const ntf::Tile& tile) : tile_(tile), scale_(tile.scale) {}

    // Moves the heights out, so a column can be read just once, as a temporary. The result is
    // shorter than the tile's rows when the records end early or a height does not parse.
    std::vector<float> read(ntf::RecordStream& records) && {
        for (bool continued = readFirstRecords(records); continued;) {
            const Record record = records.take(ntf::continuation);
            // Heights start behind the two digits of the descriptor. Even when no more are wanted
            // the record is still taken, so that the stream stands at the next column afterwards.
            addHeights(record, 3);
            continued = record.isContinued();
        }
        return std::move(heights_);
    }

private:
    /// Returns whether more records follow.
    bool readFirstRecords(ntf::RecordStream& records) {
        constexpr std::size_t gridHeightsAt = 19;
        constexpr std::size_t datumAt = 56;
        constexpr std::size_t multiplierAt = 66;
        constexpr std::size_t markAt = 76;
        constexpr std::size_t planeHeightsAt = 11;

        const Record first = records.take("51");
        if (!tile_.planeLayout) {
            addHeights(first, gridHeightsAt);
            // In this layout the first record may lack its continuation mark, so a following "00"
            // counts as well.
            return first.isContinued() || records.nextIs(ntf::continuation);
        }
        // The datum fills positions 56 to 65 and the multiplier the ten from 66, which leaves 76
        // for the mark. Both must be set before the second record's heights are added.
        scale_ = {static_cast<float>(first.multiplier(multiplierAt)), static_cast<float>(first.integer(datumAt, 10))};
        const Record second = records.take(ntf::continuation);
        require(first.has(markAt, '1') && second.has(planeHeightsAt, '1'), ntf::badRecord);
        addHeights(second, planeHeightsAt);
        return second.isContinued();
    }

    void addHeights(const Record& record, std::size_t position) {
        const std::size_t width = tile_.heightWidth;
        // Positions count from 1, so this bound keeps the last character, the continuation mark,
        // out of the heights. In a record of 80, a height of width 4 at 76 ends at 79 and is read;
        // one at 77 is not.
        for (; !ended_ && position + width <= record.text().size(); position += width) {
            const auto number = ParseFieldInt(fieldAt(record.text(), position, width));
            // With multiplier 0.1 and datum 5, a field of 1200 becomes 125.
            if (number) heights_.push_back(static_cast<float>(*number) * scale_.multiplier + scale_.datum);
            // The flag outlasts the record, so heights in later continuations are not taken up
            // again after a bad field.
            ended_ = !number || std::ssize(heights_) == tile_.lattice.nrows;
        }
    }

    const ntf::Tile& tile_;
    ntf::HeightScale scale_;
    std::vector<float> heights_;
    bool ended_ = false;
};

}  // namespace

// Whether the file is of this format is settled by its headers. Once the job is claimed, a record
// that does not fit throws `badRecord`.
LuErrorCode readOsNtfDtm(ImportJob& job) {
    std::optional<InputStream> input = job.tryOpenInput();
    auto records = input ? ntf::RecordStream::open(*input) : std::nullopt;
    if (!records) return message::otherFormat;
    job.claim();
    const ntf::Tile tile = ntf::readTile(*records);
    const gridfile::Lattice& lattice = tile.lattice;
    Description description{.typeId = importType::ordnanceSurvey,
                            .lattice = lattice,
                            .coordSys = nationalGrid,
                            .zUnits = metres(),
                            .nullValue = 1e25F};
    // The headers are enough for a description, so no column has been read yet.
    if (job.describesOnly()) return job.deliver(description);

    description.title = tile.reference;
    job.takeOverTypedTitle(description);
    const OutputName name = job.outputName({});
    Reporter& reporter = job.reporter();
    reporter.begin(TextId::ReadingOrdnanceSurvey, job.inputName(), cancelled);
    // The file runs by columns but the grid is written by rows, so the whole tile is gathered
    // before the first row goes out.
    ProfileStore store(lattice.ncols, lattice.nrows);
    for (int column = 0; column < lattice.ncols; ++column) {
        // The stream runs forward only, so the columns must be read in this order, each to its
        // end.
        store.add(column, 0, Column(tile).read(*records));
        reporter.step(column + 1, lattice.ncols);
    }

    GridOutput grid(name.tablePath(), description);
    // The range is complete only after the last column, and is set before any row is written.
    grid.setRange(store.range());
    grid.setCreationMethod("LU2.1 GridImport Ordnance Survey Format");
    reporter.begin(TextId::Writing, name.gridName(), cancelled);
    store.forEachRow([&](int row, std::span<const float> heights) {
        grid.writeRows(row, heights);
        reporter.step(row + 1, lattice.nrows);
    });
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
