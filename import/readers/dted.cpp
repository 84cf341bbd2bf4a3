// Digital Terrain Elevation Data, levels 0 to 2: one degree of posts, in one record for each meridian.
#include <algorithm>
#include <cmath>
#include <vector>

#include "import/fields.h"
#include "import/grid_output.h"
#include "import/profile_store.h"
#include "import/readers/readers.h"
#include "import/steps.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gridimport {
namespace {

using gridfile::require;

constexpr LuErrorCode unsupported = inStage(2);
constexpr std::uint32_t recordStage = 0x26;

constexpr std::size_t labelSize = 80;
constexpr std::size_t identificationSize = 648;
constexpr std::size_t accuracySize = 2700;
constexpr std::size_t recordHeadSize = 8;
constexpr std::size_t checksumSize = 4;
constexpr char sentinel = '\xAA';
// In sign and magnitude this is the post with all sixteen bits set, 0xFFFF. heightOf compares
// after decoding, so the mark is given here as a number.
constexpr int voidPost = -32767;
constexpr int tenthsOfSecondsPerDegree = 36000;

/// Positions in the data set identification.
namespace at {
constexpr std::size_t latitude = 186;
constexpr std::size_t longitude = 195;
constexpr std::size_t orientation = 265;
constexpr std::size_t latitudeInterval = 274;
constexpr std::size_t longitudeInterval = 278;
}  // namespace at

struct Angle {
    double degrees;  ///< Negative in the south and west
    char hemisphere;
};

// Both counts include the posts on the two edges of the degree, so they are one more than the
// number of intervals.
struct Cell {
    Angle south;
    Angle west;
    int meridians;
    int rows;
    int columnFactor;  ///< Posts lie so many times farther apart from west to east than from south to north.
};

/// The data set identification; the input is left at the first data record.
std::optional<std::string> readIdentification(InputStream& input) {
    // A record is skipped only when its name stands at the current position, so a file may lack
    // any of these labels. They are looked for in the order of the calls, so changing that order
    // would leave a label unskipped.
    const auto skipRecord = [&input](std::string_view name, std::size_t size) {
        if (input.peek(name.size()) == name) input.seek(input.position() + size);
    };
    skipRecord("HDR", labelSize);
    skipRecord("UHL", labelSize);
    std::string identification(input.take(identificationSize));
    // An empty result makes readDted answer otherFormat before it claims the job.
    if (identification.size() < identificationSize || !identification.starts_with("DSI")) return std::nullopt;
    skipRecord("ACC", accuracySize);
    return identification;
}

/// Degrees, two digits of minutes, seconds with a tenth, hemisphere.
Angle parseAngle(std::string_view record, std::size_t position, std::size_t degreeDigits) {
    // With two degree digits, "453000.0N" splits into 45, 30, 00.0 and N, which gives 45 + (30 + 0
    // / 60) / 60 = 45.5 degrees.
    const auto degrees = platform::parseReal(fieldAt(record, position, degreeDigits));
    const auto minutes = platform::parseReal(fieldAt(record, position + degreeDigits, 2));
    const auto seconds = platform::parseReal(fieldAt(record, position + degreeDigits + 2, 4));
    const char hemisphere = fieldAt(record, position + degreeDigits + 6, 1).front();
    require(degrees && minutes && seconds, unsupported);
    const double size = *degrees + (*minutes + *seconds / 60) / 60;
    // Zero keeps its positive sign, so a cell on the equator or the prime meridian gets no
    // negative zero.
    const bool negative = (hemisphere == 'S' || hemisphere == 'W') && size != 0;
    return {negative ? -size : size, hemisphere};
}

// Takes the number of bytes behind the identification as a check on the counts, so the input must
// still stand at the first data record.
Cell parseCell(std::string_view record, std::uint64_t dataSize) {
    const auto interval = [record](std::size_t position) {
        const int tenths = ParseFieldInt(fieldAt(record, position, 4)).value_or(0);
        // The interval must divide a degree without remainder, or the last post would miss the far
        // edge. An unreadable interval becomes 0 and fails here too, before the division.
        require(tenths > 0 && tenthsOfSecondsPerDegree % tenths == 0, unsupported);
        return tenths;
    };
    const int latitudeInterval = interval(at::latitudeInterval);
    const int longitudeInterval = interval(at::longitudeInterval);
    // The meridians must lie a whole number of row intervals apart, as columnFactor is an integer.
    // Intervals of 30 and 60 tenths give 1201 rows, 601 meridians and a factor of 2.
    require(fieldAt(record, at::orientation, 9) == "0000000.0" && longitudeInterval % latitudeInterval == 0,
            unsupported);

    const Cell cell{.south = parseAngle(record, at::latitude, 2),
                    .west = parseAngle(record, at::longitude, 3),
                    .meridians = tenthsOfSecondsPerDegree / longitudeInterval + 1,
                    .rows = tenthsOfSecondsPerDegree / latitudeInterval + 1,
                    .columnFactor = longitudeInterval / latitudeInterval};
    // Counts the head and the checksum once, though each record has both; the margin of a tenth
    // takes up the others. For 121 by 121 posts the least size is 29294 and the limit 32231, while
    // 121 records of 254 bytes make 30734. The 64-bit factor stands first so that the product is
    // not formed in int.
    const std::uint64_t leastSize = std::uint64_t{2} * cell.rows * cell.meridians + recordHeadSize + checksumSize;
    require(dataSize >= leastSize && dataSize <= leastSize * 11 / 10 + 8, unsupported);
    return cell;
}

std::string edgeText(double degrees, char hemisphere) {
    // For 0 degrees the first character already ends the string, so the number appears without a
    // letter.
    const char letter[] = {degrees != 0 ? hemisphere : '\0', '\0'};
    return platform::formatted("%2.0f%s", std::abs(degrees), letter);
}

Description describe(const Cell& cell) {
    // The cell spans one degree each way. Both counts of the lattice are cell.rows, because the
    // meridians are spread to the spacing of the rows: 601 of them with a factor of 2 fill (601 -
    // 1) * 2 + 1 = 1201 columns.
    const double north = cell.south.degrees + 1;
    const double east = cell.west.degrees + 1;
    return {.typeId = importType::dted,
            .lattice = {cell.west.degrees, east, cell.south.degrees, north, cell.rows, cell.rows},
            .title = platform::formatInserts(
                "%1 %2 - %3 %4",
                {edgeText(cell.south.degrees, cell.south.hemisphere), edgeText(cell.west.degrees, cell.west.hemisphere),
                 edgeText(north, north > 0 ? 'N' : 'S'), edgeText(east, east > 0 ? 'E' : 'W')}),
            .coordSys = "CoordSys Earth Projection 1, 104",
            .zUnits = metres(),
            .nullValue = voidPost};
}

/// A post is stored as sign and magnitude.
float heightOf(std::uint16_t post) {
    // 0x8005 is -5 here, where two's complement would make it -32763. 0xFFFF gives -32767 and so
    // becomes the null value.
    const int magnitude = post & 0x7FFF;
    const int height = (post & 0x8000) != 0 ? -magnitude : magnitude;
    return height == voidPost ? gridfile::readNullValue : static_cast<float>(height);
}

ProfileStore readMeridians(InputStream& input, const Cell& cell, Reporter& reporter) {
    // With 1201 rows a record has 8 + 2402 + 4 = 2414 bytes. The checksum must be counted, or the
    // next record would not begin at its sentinel.
    const std::size_t recordSize = recordHeadSize + sizeof(std::uint16_t) * cell.rows + checksumSize;
    ProfileStore store(cell.meridians, cell.rows);
    std::vector<std::uint16_t> posts(cell.rows);
    for (int meridian = 0; meridian < cell.meridians; ++meridian) {
        const std::string_view record = input.take(recordSize);
        // The size is tested first, as front() must not be called on an empty view.
        require(record.size() == recordSize && record.front() == sentinel,
                inStage(recordStage, message::cannotConvert));
        SwapBytes16(record.substr(recordHeadSize), posts);
        // A new vector for each meridian, since it is moved into the store; posts is reused.
        std::vector<float> heights(cell.rows);
        std::ranges::transform(posts, heights.begin(), heightOf);
        store.add(meridian, 0, std::move(heights));
        reporter.step(meridian + 1, cell.meridians);
    }
    return store;
}

}  // namespace

LuErrorCode readDted(ImportJob& job) {
    std::optional<InputStream> input = job.tryOpenInput();
    const auto identification = input ? readIdentification(*input) : std::nullopt;
    if (!identification) return message::otherFormat;
    job.claim();
    // The job is claimed by now, so an unsuitable interval, orientation or size fails as
    // unsupported and not as another format.
    const Cell cell = parseCell(*identification, input->remaining());
    Description description = describe(cell);
    if (job.describesOnly()) return job.deliver(description);

    job.markFailuresWith(inStage(outputStage));
    job.takeOver(description, item::description);
    const OutputName name = job.outputName({".DT0", ".DT1", ".DT2", ".DTED", ".DTD"});
    Reporter& reporter = job.reporter();
    reporter.begin(TextId::ReadingDted, job.inputName());
    // The file runs by meridians but the grid is written by rows, and the range is set before the
    // first row. So the whole cell is read into the store first.
    const ProfileStore store = readMeridians(*input, cell, reporter);

    GridOutput grid(name.tablePath(), description);
    reporter.say(TextId::Reading, {name.gridName()});
    gridfile::ValueRange range = store.range();
    // The upper end is at least 0: heights from -20 to -5 give the range -20 to 0.
    range.hi = std::max(range.hi, 0.0F);
    grid.setRange(range);
    reporter.begin(TextId::Writing, name.gridName(), inStage(recordStage, message::cancelled));
    std::vector<float> values(grid.lattice().ncols);
    store.forEachRow([&](int row, std::span<const float> posts) {
        spreadSamples(posts, cell.columnFactor, values);
        grid.writeRows(row, values);
        reporter.step(row + 1, cell.rows);
    });
    grid.setCreationMethod("LU2.5 GridImport DTED Format");
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
