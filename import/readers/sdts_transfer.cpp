/*
 * Finds an SDTS transfer from a file in its folder and turns its descriptive modules into a
 * lattice, a coordinate system, units and a value domain. Each module is opened by itself, and an
 * entry missing from a required one becomes a StatusError with the stage of that module. They are
 * read in a fixed order, so the first fault met decides the error. The raster definition is
 * optional and serves only to place the lattice; the spatial domain stands in for it.
 */
#include "import/readers/sdts_transfer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "import/cell_values.h"
#include "import/reader.h"
#include "import/readers/sdts_module.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridimport {
namespace {

namespace stage {
constexpr std::uint32_t identification = 0;
constexpr std::uint32_t spatialDomain = 0x30;
constexpr std::uint32_t internalReference = 0x31;
constexpr std::uint32_t externalReference = 0x32;
constexpr std::uint32_t valueDomain = 0x33;
}  // namespace stage

// Starts inverted, so that the first coordinate sets both ends: after a single 5, least and most
// are both 5.
struct Interval {
    double least = std::numeric_limits<double>::max();
    double most = std::numeric_limits<double>::lowest();
};

bool HasSdtsModules(const SdtsTransfer& transfer) {
    // The raster definition RSDF is left out because latticeOf can do without it, and IDEN because
    // its file is how the transfer was found.
    constexpr std::array codes{"LDEF", "SPDM", "IREF", "XREF", "DDOM", "DDSH", "CEL0"};
    return std::ranges::all_of(
        codes, [&](const char* code) { return platform::fileExists(platform::resolvePath(transfer.module(code))); });
}

/// Runs `read` over a module, and throws `failure` when something is not found in it.
template <class Read>
auto fromModule(const std::string& path, LuErrorCode failure, const Read& read) {
    try {
        // The module is a temporary that ends with this statement, so read must return something
        // that owns its data, not a subfield or a view into the module.
        return read(SdtsModule(path));
    } catch (const sio_Exception& error) {
        throw gridfile::StatusError(failure, error.what());
    }
}

void expect(bool condition, const char* fault) {
    if (!condition) throw sio_Exception(sio_Exception::NotFound, fault);
}

void checkIdentification(const SdtsModule& module) {
    for (const char* label : {"TITL", "DAID"}) GetModuleSubfield(module, "Identification", label);
}

/// Columns and rows; 0 for a count that is no number.
std::array<double, 2> readLayerSize(const SdtsModule& module) {
    const auto count = [&module](const std::string& label) {
        // A 0 is no error here, as latticeOf then falls back on the domain. A label that is
        // missing still throws.
        return GetModuleSubfield(module, "Layer Definition", label).number().value_or(0);
    };
    return {count("NCOL"), count("NROW")};
}

/// x and y of the north-west node; nothing when the raster definition is missing or cannot be read.
std::optional<std::array<double, 2>> readRasterOrigin(const SdtsTransfer& transfer) {
    try {
        // Opened without fromModule, so that a missing RSDF ends in the catch below and not in a
        // StatusError.
        const SdtsModule module(transfer.module("RSDF"));
        const auto x = GetModuleSubfield(module, "Spatial Address", "X").number();
        const auto y = GetModuleSubfield(module, "Spatial Address", "Y").number();
        return x && y ? std::optional(std::array{*x, *y}) : std::nullopt;
    } catch (const sio_Exception&) {
        return std::nullopt;
    }
}

/// In x and in y.
std::array<Interval, 2> readSpatialDomain(const SdtsModule& module) {
    const auto intervalOf = [&module](std::string_view label) {
        Interval interval;
        // At least one subfield is found or the call throws, so the interval can't stay inverted.
        // The corners may come in any order: X values 900, 500, 900 give 500 to 900.
        for (const iso8211::Subfield& subfield : CollectModuleSubfields(module, "Domain Spatial Address", label)) {
            const auto coordinate = subfield.number();
            expect(coordinate.has_value(), "A corner of the domain is no number");
            interval = {std::min(interval.least, *coordinate), std::max(interval.most, *coordinate)};
        }
        return interval;
    };
    return {intervalOf("X"), intervalOf("Y")};
}

double readCellSize(const SdtsModule& module) {
    const auto resolution = [&module](const std::string& label) {
        try {
            // Either spelling of the field name will do. When the first yields no such label, the
            // second is tried, and its failure goes to the caller.
            return GetModuleSubfield(module, "Internal Spacial Reference", label);
        } catch (const sio_Exception&) {
            return GetModuleSubfield(module, "Internal Spatial Reference", label);
        }
    };
    const double cellSize = resolution("XHRS").number().value_or(0);
    resolution("YHRS");
    // One test covers a text that is no number, read as 0 above, and a real 0 or less; latticeIn
    // divides by this size.
    expect(cellSize > 0, "The resolution is not above 0");
    return cellSize;
}

int hostDatumOf(std::string_view name) {
    if (name == "NAS") return 62;
    if (name == "NAX") return 74;
    if (name == "WGA") return 101;
    if (name == "WGB") return 102;
    if (name == "WGC") return 103;
    return 104;
}

std::string readClause(const SdtsModule& module) {
    const auto textOf = [&module](const std::string& label) {
        return GetModuleSubfield(module, "External Spatial Reference", label).text().value_or("");
    };
    const std::int64_t zone = platform::leadingInteger(textOf("ZONE"));
    // Checked on the wide integer, before the cast to int could change a zone that is out of
    // range.
    expect(zone >= 1 && zone <= highestUtmZone, "The transfer lies in no UTM zone");
    return utmClause(hostDatumOf(textOf("HDAT")), centralMeridianOf(static_cast<int>(zone)));
}

SdtsDomain readValueDomain(const SdtsModule& module) {
    SdtsDomain domain;
    for (const iso8211::Field* entry : CollectModuleFields(module, "DDOM")) {
        const auto meaning = FindFieldSubfield(*entry, "RAVA").text();
        const auto number = FindFieldSubfield(*entry, "DVAL").number();
        // The same conversion as in decodeRow, so that a void equals its cells in single
        // precision.
        const auto value = number ? std::optional(cellValue(*number)) : std::nullopt;
        if (meaning == "VALUE") {
            // A void without a number is passed over. A MIN or MAX without one leaves that end of
            // the range empty, and copyCells then holds the rows back.
            if (value) domain.voids.push_back(*value);
            continue;
        }
        // An entry without RAVA fails as well, since an empty optional equals no text.
        expect(meaning == "MIN" || meaning == "MAX", "Unknown DDOM field description");
        (meaning == "MIN" ? domain.lowest : domain.highest) = value;
        const std::string_view unit = FindFieldSubfield(*entry, "ADMU").text().value_or("");
        if (!unit.empty()) domain.unit = unit;
    }
    std::ranges::sort(domain.voids);
    return domain;
}

ExGrxZUnits unitsNamed(std::string_view name) {
    if (platform::equalsNoCase(name, "metres") || platform::equalsNoCase(name, "meters")) return metres();
    if (platform::equalsNoCase(name, "feet")) return feet();
    return {.name = shortText(name)};
}

/// The nodes on whole multiples of the cell size inside the domain.
gridfile::Lattice latticeIn(const Interval& x, const Interval& y, double cellSize) {
    // For a domain of 1010 to 1990 and cells of 30, the nodes run from 1020 to 1980.
    const auto above = [cellSize](double coordinate) { return std::ceil(coordinate / cellSize) * cellSize; };
    const auto below = [cellSize](double coordinate) { return std::floor(coordinate / cellSize) * cellSize; };
    gridfile::Lattice lattice{above(x.least), below(x.most), above(y.least), below(y.most)};
    // Adds 1 for the node that closes the last cell and 0.5 to round: 960 / 30 gives 33 nodes, and
    // so does a quotient of 31.9999.
    lattice.ncols = nodeCount(std::floor((lattice.xmax - lattice.xmin) / cellSize + 1.5));
    lattice.nrows = nodeCount(std::floor((lattice.ymax - lattice.ymin) / cellSize + 1.5));
    return lattice;
}

/// Where the raster says it lies. The domain only stands in for that, since a corner of it may pass a line of nodes
/// that the raster does not have.
gridfile::Lattice latticeOf(const SdtsTransfer& transfer, std::array<double, 2> size,
                            const std::array<Interval, 2>& domain, double cellSize) {
    const auto& [x, y] = domain;
    const auto [columns, rows] = size;
    const auto origin = readRasterOrigin(transfer);
    if (!origin || !(columns >= 1 && rows >= 1)) return latticeIn(x, y, cellSize);
    const auto [west, north] = *origin;
    // The origin is the north-west node, so the lattice grows east and south: from west 1000 and
    // north 5000, 21 columns and 11 rows of 30 reach 1600 and 4700.
    const gridfile::Lattice told{
        west,           west + (columns - 1) * cellSize, north - (rows - 1) * cellSize, north, nodeCount(columns),
        nodeCount(rows)};
    // An address far from the domain is one in internal, scaled units.
    const bool meetsDomain = told.xmin <= x.most && told.xmax >= x.least && told.ymin <= y.most && told.ymax >= y.least;
    return meetsDomain ? told : latticeIn(x, y, cellSize);
}

}  // namespace

std::optional<SdtsTransfer> LocateSdtsTransfer(const std::string& inputPath) {
    constexpr std::string_view ending = "iden.ddf";
    const std::string inputName = platform::fileNameOf(inputPath);
    std::optional<SdtsTransfer> found;
    std::size_t longestMatch = 0;
    for (const std::string& path : platform::findFiles(platform::folderOf(inputPath) + '*' + std::string(ending))) {
        const SdtsTransfer transfer{path.substr(0, path.size() - ending.size())};
        const std::string prefix = platform::fileNameOf(transfer.path);
        const std::size_t match = platform::startsWithNoCase(inputName, prefix) ? prefix.size() : 0;
        // The longest prefix wins: for AB12CEL0.DDF, the transfer AB12 beats AB1. Without a match
        // the first one found stays, so a file with an unrelated name serves too.
        if (!found || match > longestMatch) {
            found = transfer;
            longestMatch = match;
        }
    }
    return found && HasSdtsModules(*found) ? found : std::nullopt;
}

SdtsContent describeSdtsTransfer(const SdtsTransfer& transfer) {
    const auto from = [&transfer](std::string_view code, std::uint32_t stage, const auto& read) {
        return fromModule(transfer.module(code), inStage(stage, withDetail(2, message::otherFormat)), read);
    };
    from("IDEN", stage::identification, checkIdentification);
    const auto size = from("LDEF", stage::identification, readLayerSize);
    const auto extent = from("SPDM", stage::spatialDomain, readSpatialDomain);
    const double cellSize = from("IREF", stage::internalReference, readCellSize);
    const std::string clause = from("XREF", stage::externalReference, readClause);
    const SdtsDomain domain = from("DDOM", stage::valueDomain, readValueDomain);
    return {{.typeId = importType::sdts,
             .gridKind = 0,
             .askMask = 0,
             .lattice = latticeOf(transfer, size, extent, cellSize),
             .cellSize = cellSize,
             .coordSys = clause,
             .zUnits = unitsNamed(domain.unit)},
            domain};
}

iso8211::BinaryFormatMap readSdtsCellFormat(const SdtsTransfer& transfer) {
    return fromModule(transfer.module("DDSH"), inStage(outputStage), [](const SdtsModule& module) {
        const auto format = GetModuleSubfield(module, "Data Dictionary/Schema", "FMT").text();
        const auto type = iso8211::binaryTypeNamed(format.value_or(""));
        if (!type) throw sio_Exception(sio_Exception::UnknownFormat, "Unknown elevation format ");
        // The coordinates are fixed as BI32, and only the type of the elevation comes from the
        // schema, out of its first FMT.
        return iso8211::BinaryFormatMap{{"X", iso8211::Type::BI32}, {"Y", iso8211::Type::BI32}, {"ELEVATION", *type}};
    });
}

}  // namespace gridimport
