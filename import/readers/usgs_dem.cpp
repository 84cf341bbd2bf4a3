// USGS Digital Elevation Models, in arc-seconds or on UTM.
#include <array>
#include <utility>
#include <vector>

#include "import/grid_output.h"
#include "import/readers/readers.h"
#include "import/readers/usgs_dem_layout.h"
#include "import/steps.h"
#include "platform/text.h"

namespace gridimport {
namespace {

using gridfile::isNull;

// The top bit marks a description whose extent could not be settled; readUsgsDem delivers it and
// then returns extentUnknown.
constexpr std::uint32_t typeWithoutExtent = 0x80000000 | importType::usgsDem;

/// The host's number for a horizontal datum.
int hostDatum(int code) {
    constexpr std::array datums{62, 103, 104, 74, 77, 83};
    // Codes count from 1, so 4 takes datums[3], which is 74, while 0 or 7 is refused before the
    // array is touched.
    gridfile::require(code >= 1 && code <= std::ssize(datums), dem::unsupported);
    return datums[code - 1];
}

ExGrxZUnits unitsOf(const dem::Header& header) {
    return header.elevationUnit == dem::feetUnit ? feet() : metres();
}

/// What the user is shown: the unit with the vertical datum.
std::string unitsText(const dem::Header& header) {
    constexpr std::array datums{"", "above local sea level", "(NGVD 29)", "(NAVD 88)"};
    // A vertical datum outside 0 to 3 is shown like one that the file does not tell, so the index
    // stays within the array.
    const bool known = header.verticalDatum >= 0 && header.verticalDatum < std::ssize(datums);
    return (header.elevationUnit == dem::metresUnit ? metres() : feet()).name +
           datums[known ? header.verticalDatum : 0];
}

std::string clauseOf(const dem::Header& header) {
    const int datum = hostDatum(header.horizontalDatum);
    if (header.referenceSystem != dem::utmSystem) return platform::formatted("CoordSys Earth Projection 1, %d", datum);
    // The zone has to be in range before a central meridian is derived from it. A file that is not
    // on UTM has returned by now, so its zone does not matter.
    gridfile::require(header.zone >= 1 && header.zone <= highestUtmZone, dem::unsupported);
    return utmClause(datum, centralMeridianOf(header.zone));
}

/// All that the file has, which may be fewer than it tells. To describe it, only those that settle the layout are read.
std::vector<dem::Profile> readProfiles(ImportJob& job, TextScanner& text, const dem::Header& header,
                                       dem::Layout& layout) {
    dem::ProfileReader reader(text, header.zResolution);
    std::vector<dem::Profile> profiles;
    for (int index = 0; index < header.profileCount; ++index) {
        std::optional<dem::Profile> profile = reader.beginProfile();
        // The end of the file is no error here: the profiles read so far are kept.
        if (!profile) break;
        layout.learnFrom(*profile);
        // A geographic layout is settled from the start, so describing such a file reads just the
        // head of its first profile.
        if (job.describesOnly() && layout.isSettled()) break;
        // While the layout is open, even a description has to read the heights, since the next
        // profile begins behind them.
        reader.readHeights(*profile);
        if (job.describesOnly()) continue;
        profiles.push_back(std::move(*profile));
        job.reporter().step(index + 1, header.profileCount);
    }
    return profiles;
}

/// Continues the slope into the last cell, as long as that stays within the range.
void extrapolateLastCell(std::span<float> row, const gridfile::ValueRange& range) {
    // The row needs at least three cells. After 10 and 12 the last cell becomes 14, or 12 again if
    // the range ends at 13. When the nearer cell is null, the last one is null too.
    const float farther = row[row.size() - 3];
    const float nearer = row[row.size() - 2];
    const double continued = 2.0 * nearer - farther;
    const bool usable = !isNull(farther) && !isNull(nearer) && continued >= range.lo && continued <= range.hi;
    row.back() = usable ? static_cast<float>(continued) : nearer;
}

void writeRows(const ProfileStore& store, const dem::Layout& layout, const GridOutput& grid, Reporter& reporter) {
    const int factor = layout.rowFactor();
    std::vector<float> row(grid.lattice().ncols);
    std::vector<float> above(row.size());
    std::vector<float> between(row.size());
    const auto write = [&](int gridRow, std::span<const float> values) {
        grid.writeRows(gridRow, values);
        reporter.step(gridRow + 1, grid.lattice().nrows);
    };
    store.forEachRow([&](int sampleRow, std::span<const float> samples) {
        spreadSamples(samples, layout.columnFactor(), row);
        if (layout.hasExtraColumn()) extrapolateLastCell(row, store.range());
        // With a factor of 3, sample row 2 first writes the blended grid rows 4 and 5, then itself
        // as row 6. Sample row 0 has nothing before it to blend with. This relies on sample rows
        // coming in ascending order.
        for (int step = 1; sampleRow > 0 && step < factor; ++step) {
            blendRows(above, row, step, factor, between);
            write((sampleRow - 1) * factor + step, between);
        }
        write(sampleRow * factor, row);
        std::swap(above, row);
    });
}

}  // namespace

LuErrorCode readUsgsDem(ImportJob& job) {
    InputStream input = job.openInput();
    TextScanner text(input);
    const auto header = dem::parseHeader(text.RecordReaderReadLine(dem::recordLength));
    if (!header) return message::otherFormat;
    job.claim();

    Description description{.typeId = importType::usgsDem,
                            .title = header->name,
                            .coordSys = clauseOf(*header),
                            .zUnits = unitsOf(*header),
                            .nullValue = dem::missingElevation};
    dem::Layout layout(*header);
    if (!job.describesOnly()) job.reporter().begin(TextId::ReadingDem, job.inputName());
    std::vector<dem::Profile> profiles = readProfiles(job, text, *header, layout);
    // The lattice is taken only now because the profiles of a UTM file have to settle it first.
    description.lattice = layout.lattice();
    if (job.describesOnly()) {
        description.zUnits.name = unitsText(*header);
        if (!layout.isSettled()) description.typeId = typeWithoutExtent;
        job.deliver(description);
        return layout.isSettled() ? gridfile::status::ok : dem::extentUnknown;
    }

    job.takeOverTypedTitle(description);
    const OutputName name = job.outputName({".dem"}, withDetail(outputStage, message::noOutput));
    GridOutput grid(name.tablePath(), description);
    ProfileStore store(layout.sampleColumns(), layout.sampleRows());
    // The profiles wait in memory until here, since their columns and rows follow from the settled
    // layout. All must be placed before the range is taken, because the grid's range comes from
    // the store.
    for (dem::Profile& profile : profiles) layout.place(std::move(profile), store);
    grid.setRange(store.range());
    job.reporter().begin(TextId::WritingGrid, name.gridName());
    writeRows(store, layout, grid, job.reporter());
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
