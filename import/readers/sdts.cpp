// Elevation transfers in the raster profile of SDTS. Any file of the folder stands for the transfer.
#include <algorithm>
#include <vector>

#include "import/cell_values.h"
#include "import/import_matrix.h"
#include "import/readers/iso8211.h"
#include "import/readers/readers.h"
#include "import/readers/sdts_transfer.h"
#include "platform/path.h"

namespace gridimport {
namespace {

using gridfile::require;

constexpr std::uint32_t otherErrorStage = 0x1F;
constexpr std::uint32_t cellStage = 0x34;
constexpr LuErrorCode noTransfer = inStage(2, message::otherFormat);
constexpr LuErrorCode cellsDontFit = inStage(cellStage, message::cannotConvert);
constexpr LuErrorCode cellsUnreadable = inStage(cellStage, gridfile::messageNumber(gridfile::status::readFailed));

/// The record must hold exactly one value for each cell.
void decodeRow(const std::vector<iso8211::Field>& record, const SdtsDomain& domain, std::span<float> row) {
    auto cell = row.begin();
    for (const iso8211::Field& field : record) {
        // One record may spread its row over several CVLS fields; cell runs on across them, and
        // other fields are passed over.
        if (field.definition->tag != "CVLS") continue;
        iso8211::SubfieldCursor cursor(field);
        for (iso8211::Subfield subfield; cursor.next(subfield); ++cell) {
            const auto number = subfield.number();
            // The bound is checked before the write, so a record with too many values throws
            // instead of running past the row.
            require(number && cell != row.end(), cellsDontFit);
            // The search relies on the ascending order that readValueDomain gives the voids.
            const float value = cellValue(*number);
            *cell = std::ranges::binary_search(domain.voids, value) ? gridfile::readNullValue : value;
        }
    }
    // A short record would otherwise leave older values at the end of the reused buffer.
    require(cell == row.end(), cellsDontFit);
}

void copyCells(iso8211::RecordReader& cells, const SdtsDomain& domain, GridOutput& grid, Reporter& reporter) {
    const gridfile::Lattice& lattice = grid.lattice();
    // Without a usable range in the dictionary, the rows wait until their own is known.
    std::optional<ImportMatrix> waiting;
    // Both ends have to be there before setRange is tried, as reading an empty optional is
    // undefined.
    if (!domain.lowest || !domain.highest || !grid.setRange(*domain.lowest, *domain.highest)) {
        waiting.emplace(grid.tablePath(), lattice, ScanOrder{});
    }

    std::vector<iso8211::Field> record;
    std::vector<float> values(lattice.ncols);
    for (int row = 0; row < lattice.nrows; ++row) {
        require(cells.next(record), cellsDontFit);
        decodeRow(record, domain, values);
        if (waiting) {
            waiting->store(row, values);
        } else {
            grid.writeRows(row, values);
        }
        reporter.step(row + 1, lattice.nrows);
    }
    // A record left over shows that the lattice has too few rows: 101 records for 100 rows are
    // refused, not cut off.
    require(!cells.next(record), cellsDontFit);
    if (waiting) waiting->writeInto(grid, reporter);
}

LuErrorCode ReadSdtsTransfer(ImportJob& job, const SdtsTransfer& transfer) {
    job.clearInfo();
    job.markFailuresWith(inStage(otherErrorStage));
    // Describing comes before the claim, so a transfer whose modules can't be used throws while
    // the job is still unclaimed.
    auto [description, domain] = describeSdtsTransfer(transfer);
    job.claim();
    if (job.describesOnly()) return job.deliver(description);

    description.gridKind = kind::continuous;
    job.takeOverTypedTitle(description);
    const OutputName name = job.outputName({".TAR.GZ", ".TGZ"}, inStage(outputStage));
    const iso8211::BinaryFormatMap format = readSdtsCellFormat(transfer);
    try {
        iso8211::RecordReader cells(transfer.module("CEL0"), format);
        // A cell takes at least one byte in the file, so a smaller file can't hold the lattice.
        // Checking first keeps a false count from starting a grid.
        require(cells.fileSize() >= description.lattice.cellCount(), cellsDontFit);
        GridOutput grid(name.tablePath(), description);
        job.reporter().say("Writing " + platform::fileNameOf(name.base) + "...");
        job.reporter().begin(inStage(cellStage, message::cancelled));
        copyCells(cells, domain, grid, job.reporter());
        grid.finish();
        return gridfile::status::ok;
    } catch (const iso8211::Damaged&) {
        return cellsUnreadable;
    } catch (const platform::FileError&) {
        return cellsUnreadable;
    }
}

}  // namespace

LuErrorCode readSdtsArchive(ImportJob& job) {
    const auto transfer = LocateSdtsTransfer(job.inputPath());
    // Without a transfer the job is left unclaimed.
    return transfer ? ReadSdtsTransfer(job, *transfer) : noTransfer;
}

}  // namespace gridimport
