// CRC sheets of heights and ground cover at 500 metres. They become two grids.
#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <vector>

#include "import/fields.h"
#include "import/grid_output.h"
#include "import/readers/readers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridimport {
namespace {

constexpr LuErrorCode cancelled = inStage(outputStage, message::cancelled);

constexpr std::size_t recordSize = 1024;
constexpr int headerRecords = 6;
constexpr int blockRows = 32;
constexpr int blockColumns = 16;
constexpr double cellSize = 500;
constexpr int hostDatum = 66;

constexpr int heightBits = 13;
constexpr std::uint16_t heightMask = (1 << heightBits) - 1;
constexpr std::uint16_t noHeight = heightMask;

/// Of the southern edges of the bands A to U.
constexpr std::array bandNorthings{0,       449500,  883500,  1333000, 1767000, 2216500, 2650500,
                                   3100000, 3534000, 3983500, 4433000, 4867000, 5316500, 5766000,
                                   6200000, 6649500, 7099000, 7548500, 7982500, 8432000, 8881500};

constexpr std::array<ExGrxClassSpec, 7> clutterClasses{{{"tree cover", {0, 80, 40}},
                                                        {"bare ground", {128, 64, 0}},
                                                        {"fresh water", {0, 255, 255}},
                                                        {"suburban", {255, 176, 176}},
                                                        {"marsh", {0, 255, 0}},
                                                        {"seawater", {0, 0, 255}},
                                                        {"urban core", {128, 128, 128}}}};

/// A sheet of the International Map of the World, such as NM17.
struct SheetName {
    std::string text;
    int band;
    int zone;
};

/// In cells from easting 0 and from the southern edge of the band.
struct Place {
    int x;
    int y;
};

struct Index {
    int recordCount = 0;
    std::map<int, Place> blocks;  ///< The south-west sample of each, by record number
    Place southWest{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};
    Place northEast{0, 0};

    int columns() const { return northEast.x - southWest.x + 1; }
    int rows() const { return northEast.y - southWest.y + 1; }

    void add(int record, Place place) {
        blocks.try_emplace(record, place);
        southWest = {std::min(southWest.x, place.x), std::min(southWest.y, place.y)};
        northEast = {std::max(northEast.x, place.x + blockColumns - 1), std::max(northEast.y, place.y + blockRows - 1)};
    }
};

struct Samples {
    std::vector<std::uint16_t> words;  ///< Row by row from the north
    gridfile::ValueRange heights;
};

std::optional<SheetName> parseSheetName(const std::string& path) {
    const std::string text = platform::upperAscii(platform::splitPath(path).stem);
    if (text.size() != 4 || text[0] != 'N' || !platform::isDigit(text[2]) || !platform::isDigit(text[3])) {
        return std::nullopt;
    }
    const int band = text[1] - 'A';
    const int zone = 10 * (text[2] - '0') + (text[3] - '0');
    if (band < 0 || band >= std::ssize(bandNorthings) || zone < 1 || zone > highestUtmZone) return std::nullopt;
    return SheetName{text, band, zone};
}

std::optional<Index> readIndex(InputStream& input) {
    constexpr int indexRows = 29;
    constexpr int indexColumns = 90;
    constexpr int wordsPerIndexRow = 100;
    constexpr int firstIndexWord = 4;
    // The first blocks lie 675 cells west of the central meridian, whose easting is 1000 cells.
    constexpr int firstBlockX = 325;

    const std::string_view header = input.take(headerRecords * recordSize);
    if (header.size() < headerRecords * recordSize) return std::nullopt;
    std::vector<std::uint16_t> words(header.size() / 2);
    SwapBytes16(header, words);
    Index index{.recordCount = words.back()};
    if (input.size() != index.recordCount * recordSize) return std::nullopt;

    for (int row = 0; row < indexRows; ++row) {
        for (int column = 0; column < indexColumns; ++column) {
            const int record = words[firstIndexWord + row * wordsPerIndexRow + column];
            if (record == 0) continue;
            if (record <= headerRecords || record > index.recordCount) return std::nullopt;
            // Neighbouring blocks share a row and a column.
            index.add(record, {firstBlockX + column * (blockColumns - 1), row * (blockRows - 1)});
        }
    }
    if (index.blocks.empty()) return std::nullopt;
    return index;
}

float heightOf(std::uint16_t sample) {
    const int height = sample & heightMask;
    return height == noHeight ? gridfile::readNullValue : static_cast<float>(height);
}

std::uint16_t clutterOf(std::uint16_t sample) {
    return sample >> heightBits;
}

Samples readSamples(InputStream& input, const Index& index, Reporter& reporter) {
    const auto columns = static_cast<std::size_t>(index.columns());
    Samples samples{std::vector(columns * index.rows(), noHeight)};
    std::array<std::uint16_t, recordSize / 2> block{};
    std::array<float, recordSize / 2> heights{};
    for (int record = headerRecords + 1; record <= index.recordCount; ++record) {
        SwapBytes16(input.take(recordSize), block);
        if (const auto found = index.blocks.find(record); found != index.blocks.end()) {
            const auto [x, y] = found->second;
            for (std::size_t row = 0; row < blockRows; ++row) {
                const std::size_t gridRow = index.northEast.y - y - row;
                std::copy_n(&block[row * blockColumns], blockColumns,
                            &samples.words[gridRow * columns + (x - index.southWest.x)]);
            }
            std::ranges::transform(block, heights.begin(), heightOf);
            samples.heights.include(heights);
        }
        reporter.step(record - headerRecords, index.recordCount - headerRecords);
    }
    return samples;
}

template <class Cell>
void writeGrid(const Samples& samples, Cell (*cellOf)(std::uint16_t), GridOutput& grid, Reporter& reporter) {
    const int rows = grid.lattice().nrows;
    std::vector<Cell> cells(grid.lattice().ncols);
    for (int row = 0; row < rows; ++row) {
        std::ranges::transform(std::span(samples.words).subspan(row * cells.size(), cells.size()), cells.begin(),
                               cellOf);
        grid.writeRows(row, cells);
        reporter.percent(100 * row / rows);
    }
}

}  // namespace

LuErrorCode readCrc500(ImportJob& job) {
    std::optional<InputStream> input = job.tryOpenInput();
    const auto sheet = parseSheetName(job.inputPath());
    const auto index = input && sheet ? readIndex(*input) : std::nullopt;
    if (!index) return message::otherFormat;
    job.claim();
    Description description{
        .typeId = importType::crc500,
        .lattice = gridfile::Lattice::fromCorner(index->southWest.x * cellSize,
                                                 index->southWest.y * cellSize + bandNorthings[sheet->band], cellSize,
                                                 index->columns(), index->rows()),
        .title = sheet->text,
        .coordSys = utmClause(hostDatum, centralMeridianOf(sheet->zone)),
        .zUnits = metres(),
        .nullValue = noHeight};
    if (job.describesOnly()) return job.deliver(description);

    job.markFailuresWith(inStage(outputStage));
    job.takeOver(description, item::description);
    const OutputName heightsName = job.outputName({});
    const OutputName clutterName{heightsName.base + "-st", gridfile::GridType::Classified};
    GridOutput heights(heightsName.tablePath(), description);
    description.gridKind = kind::classified;
    GridOutput clutter(clutterName.tablePath(), description);

    Reporter& reporter = job.reporter();
    reporter.begin(TextId::ReadingCrc, job.inputName(), cancelled);
    const Samples samples = readSamples(*input, *index, reporter);
    for (const ExGrxClassSpec& spec : clutterClasses) clutter.addClass(spec);
    heights.setRange(samples.heights);

    reporter.begin(TextId::Writing, heightsName.gridName(), cancelled);
    writeGrid(samples, heightOf, heights, reporter);
    reporter.begin(TextId::Writing, clutterName.gridName(), cancelled);
    writeGrid(samples, clutterOf, clutter, reporter);
    heights.finish(&clutter);
    return gridfile::status::ok;
}

}  // namespace gridimport
