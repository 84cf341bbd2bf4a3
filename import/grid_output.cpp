/*
 * Writes a grid file and its raster table as new files that take their places only when finish()
 * commits them. The constructor checks the description before it creates a file, then reserves
 * room for the cells. A continuous grid needs setRange() before its values, because that makes the
 * coding which turns them into cell codes; a classified grid needs its classes before its class
 * numbers. Cells are written as they come, while header, class dictionary and table text wait in
 * memory for finishInto().
 */
#include "import/grid_output.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gridfile/VKGridApi.h"
#include "gridfile/grid_name.h"
#include "import/clause.h"
#include "platform/path.h"

namespace gridimport {
namespace {

using gridfile::CellBlock;
using gridfile::GridType;
using gridfile::Lattice;
using gridfile::StorageKind;

// Bounds the end of the cells, both for the storage first chosen and when takeFinerSteps() widens
// it.
constexpr std::uint64_t largestFile = 0xFFFFFFFE;

void check(bool condition, LuErrorCode code, std::string_view text = {}) {
    if (!condition) throw gridfile::StatusError(gridfile::reported(code), text);
}

// Runs the work and turns a FileError into a StatusError with the given code, so the same kind of
// file failure can be told apart by the step it struck. Other exceptions pass through.
template <class Work>
decltype(auto) failingAs(LuErrorCode code, const Work& work) {
    try {
        return work();
    } catch (const platform::FileError& error) {
        throw gridfile::StatusError(gridfile::reported(code), error.what());
    }
}

StorageKind storageOf(std::uint32_t gridKind) {
    using enum StorageKind;
    // wideCodes and numericClasses are the same bit, so its meaning hangs on the kind beside it:
    // 0x80000001 is Codes32, 0x80000002 is NumericClasses8. Both kinds at once, or neither, end in
    // the default.
    switch (gridKind & ~kind::noPrefill) {
        case kind::continuous: return Codes16;
        case kind::continuous | kind::wideCodes: return Codes32;
        case kind::classified: return Classes8;
        case kind::classified | kind::wideClasses: return Classes16;
        case kind::classified | kind::numericClasses: return NumericClasses8;
        case kind::classified | kind::numericClasses | kind::wideClasses: return NumericClasses16;
        default: throw gridfile::StatusError(gridfile::reported(outputStatus::badArgument), "No grid is of that kind");
    }
}

std::string nameOf(const ExGrxZUnits& units) {
    if (units.code == gridfile::GridUnitCode::UserDefined) {
        check(units.name.size() < gridfile::maxZUnitsLength, outputStatus::badArgument, units.name);
        return units.name;
    }
    const std::string given = shortText(units.name);
    // A given name with a character outside printable ASCII is dropped for the standard name of
    // the unit code. A user-defined unit has no such fallback, so its name was returned above as
    // it stands.
    const bool usable = !given.empty() && std::ranges::all_of(given, [](char c) { return c >= ' ' && c <= '~'; });
    std::string name = usable ? given : std::string(gridfile::gridUnit(units.code).zUnitsName);
    check(!name.empty(), outputStatus::noUnitName);
    return name;
}

std::string completedClause(const std::string& clause, const Lattice& lattice) {
    auto record = CoordString2CoordStruct(clause);
    check(record && clause.size() <= gridfile::maxCoordSysLength, outputStatus::badArgument, clause);
    // A unit without a code would be lost in writing the clause anew.
    if (record->earth || record->bounds != CoordSysRecord().bounds || record->units == gridfile::unknownUnitsCode) {
        return clause;
    }
    const double width = lattice.xmax - lattice.xmin;
    const double height = lattice.ymax - lattice.ymin;
    // An x range of 0 to 100 gets bounds from -100 to 200.
    record->bounds = {lattice.xmin - width, lattice.ymin - height, lattice.xmax + width, lattice.ymax + height};
    return WriteNonEarthClause(*record);
}

gridfile::GridFileHeader headerFor(const Description& description) {
    const Lattice& lattice = description.lattice;
    gridfile::GridFileHeader header{
        .type = (description.gridKind & kind::continuous) != 0 ? GridType::Continuous : GridType::Classified,
        .lattice = lattice,
        .description = shortText(description.title),
        .storage = storageOf(description.gridKind)};
    check(lattice.ncols >= 2 && lattice.nrows >= 2 && lattice.hasArea(), outputStatus::badArgument);
    if (header.type == GridType::Continuous) {
        header.zUnits = nameOf(description.zUnits);
        header.valueKind = description.zUnits.code;
    }
    // The end of the cells depends on lattice and storage, so both must be in the header before
    // this test.
    check(std::max(lattice.ncols, lattice.nrows) <= gridfile::maxNodesPerSide && header.endOfCells() <= largestFile,
          outputStatus::tooLarge);
    check(gridfile::areCellsSquare(lattice), outputStatus::cellsNotSquare);
    header.coordSys = completedClause(description.coordSys, lattice);
    return header;
}

platform::NewFile createFile(const std::string& path) {
    check(gridfile::suitsNewGrid(path), outputStatus::cannotCreate, path);
    return failingAs(outputStatus::cannotCreate, [&] { return platform::NewFile(path); });
}

template <class Code>
std::vector<Code> codesOf(const gridfile::CellCoding& coding, std::span<const float> values) {
    std::vector<Code> codes(values.size());
    coding.encode(values, codes);
    // Everything is encoded first, and a second pass runs only when some value is not accepted. It
    // puts 0, the null code, in place of the codes of such values.
    if (!coding.acceptsAll(values)) {
        for (std::size_t i = 0; i < values.size(); ++i) codes[i] = coding.accepts(values[i]) ? codes[i] : 0;
    }
    return codes;
}

// Class numbers start at 1, so with 3 classes 1 to 3 are kept and 4 becomes 0, which is null. The
// cast to 8 bits loses nothing, since addClass() stops at 255 there.
template <class Code>
std::vector<Code> codesOf(std::size_t classCount, std::span<const std::uint16_t> classes) {
    std::vector<Code> codes(classes.size());
    std::ranges::transform(classes, codes.begin(),
                           [&](std::uint16_t number) { return static_cast<Code>(number <= classCount ? number : 0); });
    return codes;
}

}  // namespace

GridOutput::GridOutput(const std::string& tablePath, const Description& description)
    : header_(headerFor(description)),
      gridFile_(createFile(platform::replaceExtension(tablePath, gridExtension(header_.type)))),
      tableFile_(createFile(tablePath)),
      cells_(gridFile_.file()) {
    const std::string gridPath = platform::replaceExtension(tablePath, gridExtension(header_.type));
    table_ = gridfile::RasterTable::forLattice(platform::fileNameOf(platform::resolvePath(gridPath)), lattice());
    table_.charset = gridfile::luGetCharSetName();
    table_.coordSys = header_.coordSys;
    table_.units = coordinateUnitsName(header_.coordSys);
    table_.metadata = gridfile::gridMetadata(header_.type == GridType::Classified);
    // Failing to get the room is reported here as noRoom, before any cell is written.
    failingAs(outputStatus::noRoom, [&] { cells_.reserve(0, header_.endOfCells()); });
}

void GridOutput::takeFinerSteps() {
    // endOfCells() follows the storage in the header, so the new storage is set on trial and put
    // back if the file would grow too large. This has to happen before setRange(), which builds
    // the coding for the cell width of that moment.
    const StorageKind coarser = std::exchange(header_.storage, StorageKind::Codes32);
    if (header_.endOfCells() > largestFile) {
        header_.storage = coarser;
        return;
    }
    failingAs(outputStatus::noRoom, [&] { cells_.reserve(0, header_.endOfCells()); });
}

bool GridOutput::setRange(float zmin, float zmax) {
    if (header_.type != GridType::Continuous) return true;
    check(!coding_, outputStatus::rangeOutOfTurn);
    // Written as a negation so that a NaN limit is refused as well. A refusal leaves coding_
    // empty, and the caller may try another range.
    if (gridfile::isNull(zmin) || !(zmin < zmax) || !gridfile::isStorableRange(zmin, zmax)) return false;

    // The kind and limits that come back may differ from those passed in, so header and coding
    // both take them from here.
    const gridfile::KindAndRange range = gridfile::rangeOfKind(header_.valueKind, zmin, zmax);
    header_.valueKind = range.kind;
    header_.zmin = static_cast<float>(range.zmin);
    header_.zmax = static_cast<float>(range.zmax);
    coding_.emplace(range.zmin, range.zmax, bytesPerCell(header_.storage));
    return true;
}

void GridOutput::setRange(const gridfile::ValueRange& found) {
    if (setRange(found.lo, found.hi)) return;
    const float value = found.lo;
    // Values that are all 5 get the range 5 to about 5.00005, and values that are all 0 get 0 to
    // 1.
    if (setRange(value, value == 0 ? 1 : value + std::abs(value) * 1e-5F)) return;
    // The value lies at an end of what single precision holds.
    check(setRange(std::min(value, 0.0F), std::max(value, 0.0F)), outputStatus::badArgument);
}

void GridOutput::setColourStops(std::span<const gridfile::ColourInflection> stops) {
    check(stops.size() <= gridfile::maxInflections, outputStatus::tooManyStops);
    const auto end = std::ranges::copy(stops, header_.inflections.begin()).out;
    // Stops of equal value keep the order in which they were given.
    std::stable_sort(header_.inflections.begin(), end, [](auto a, auto b) { return a.value < b.value; });
    header_.inflectionCount = static_cast<std::uint16_t>(stops.size());
}

std::uint16_t GridOutput::addClass(const ExGrxClassSpec& spec) {
    // Number 0 is kept for null, which leaves 255 numbers in a byte. Classes are refused once
    // class numbers are written, because writeRows() has by then turned the numbers it did not
    // know into null.
    const std::size_t mostClasses = bytesPerCell(header_.storage) == 1 ? 255 : 65534;
    check(header_.type == GridType::Classified && !classesWritten_ && classes_.size() < mostClasses,
          outputStatus::classRefused, spec.text);
    const auto number = static_cast<std::uint16_t>(classes_.size() + 1);
    classes_.push_back({number, spec.colour, std::string(spec.text), spec.value});
    return number;
}

void GridOutput::addMetadata(std::string_view key, std::string_view value) {
    check(!key.empty(), gridfile::status::badArgument, value);
    table_.metadata.push_back({std::string(key), std::string(value)});
}

template <class Code>
void GridOutput::writeCodes(const CellBlock& block, const std::vector<Code>& codes) const {
    check(lattice().contains(block) && codes.size() == block.cellCount(), outputStatus::badArgument);
    // Rows of full width lie next to each other in the file and go out in one write. A block of 3
    // rows and 10 columns in a grid 50 wide takes 3 writes of 10 codes.
    const int rowsAtOnce = block.columns == lattice().ncols ? block.rows : 1;
    failingAs(outputStatus::writeFailed, [&] {
        for (int row = 0; row < block.rows; row += rowsAtOnce) {
            cells_.writeAt(header_.cellOffset(block.firstRow + row, block.firstColumn),
                           codes.data() + static_cast<std::size_t>(row) * block.columns,
                           sizeof(Code) * rowsAtOnce * block.columns);
        }
    });
}

void GridOutput::writeBlock(const CellBlock& block, std::span<const float> values) const {
    // A classified grid never gets a coding, so values for it are refused here too.
    check(coding_.has_value(), outputStatus::rangeOutOfTurn);
    if (header_.storage == StorageKind::Codes32) {
        writeCodes(block, codesOf<std::uint32_t>(*coding_, values));
    } else {
        writeCodes(block, codesOf<std::uint16_t>(*coding_, values));
    }
}

void GridOutput::writeRows(int firstRow, std::span<const float> values) const {
    writeBlock(lattice().rowsFor(firstRow, values.size()), values);
}

void GridOutput::writeRows(int firstRow, std::span<const std::uint16_t> classes) {
    check(header_.type == GridType::Classified, outputStatus::badArgument);
    const CellBlock block = lattice().rowsFor(firstRow, classes.size());
    if (bytesPerCell(header_.storage) == 1) {
        writeCodes(block, codesOf<std::uint8_t>(classes_.size(), classes));
    } else {
        writeCodes(block, codesOf<std::uint16_t>(classes_.size(), classes));
    }
    // From here on addClass() refuses. This flag is set without a lock, so class rows, unlike
    // values, must come from one thread at a time.
    classesWritten_ = true;
}

void GridOutput::finishInto(platform::FileSet& files) {
    // A continuous grid whose range was never set still gets one for its header. For a classified
    // grid the call returns at once.
    if (!coding_) setRange({});
    // The header is encoded only now, since range, value kind, storage and colour stops could
    // change until here.
    const gridfile::HeaderImage image = gridfile::encodeHeader(header_);
    platform::Bytes tail;
    if (header_.type == GridType::Classified) tail = gridfile::dictionaryImage(classes_, header_.storage);
    tail.resize(tail.size() + gridfile::trailerSize);

    failingAs(outputStatus::writeFailed, [&] {
        cells_.writeAt(0, image.data(), image.size());
        cells_.writeAt(header_.endOfCells(), tail.data(), tail.size());
        tableFile_.write(table_.text());
    });
    // The files are handed over after the last write, and this output can write nothing more.
    files.add(std::move(gridFile_));
    files.add(std::move(tableFile_));
}

void GridOutput::finish(GridOutput* companion) {
    platform::FileSet files;
    finishInto(files);
    // Both grids share one commit, so if the companion fails here, the first grid is not put in
    // place either.
    if (companion != nullptr) companion->finishInto(files);
    failingAs(outputStatus::writeFailed, [&] { files.commit(); });
}

}  // namespace gridimport
