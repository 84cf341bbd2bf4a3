// Binary GeoSoft grids: a header of 512 bytes, then vectors of elements that run from any of the four corners.
#include <cstdlib>
#include <limits>
#include <type_traits>
#include <vector>

#include "import/cell_values.h"
#include "import/fields.h"
#include "import/import_matrix.h"
#include "import/readers/readers.h"
#include "platform/bytes.h"

namespace gridimport {
namespace {

using platform::get;

constexpr std::size_t headerSize = 512;
constexpr LuErrorCode noMultiplier = inStage(5);

/// Offsets in the header.
namespace at {
// Five 32-bit integers come first, then seven doubles from offset 20, which end at 20 + 7 * 8 =
// 76, where the label begins.
constexpr std::size_t elementSize = 0;
constexpr std::size_t storageKind = 4;
constexpr std::size_t elementsPerVector = 8;
constexpr std::size_t vectorCount = 12;
constexpr std::size_t orientation = 16;
constexpr std::size_t elementSpacing = 20;
constexpr std::size_t vectorSpacing = 28;
constexpr std::size_t xOrigin = 36;
constexpr std::size_t yOrigin = 44;
constexpr std::size_t rotation = 52;
constexpr std::size_t zBase = 60;
constexpr std::size_t zMultiplier = 68;
constexpr std::size_t label = 76;
}  // namespace at

// The value is element / multiplier + base. A multiplier of 0 is refused in readGeosoftGrid before
// anything is converted.
struct Scale {
    float multiplier;  ///< Stored elements are the values times this.
    float base;
};

// Binds the element type once, when the header is parsed, so that the reading loop needs no switch
// for each vector.
struct ElementType {
    std::size_t size;
    // For the description only. A float cannot hold each 32-bit marker exactly: 4294967295 becomes
    // 4294967296. So convert compares elements with the marker in their own type.
    float nullMarker;
    void (*convert)(const char* elements, Scale scale, std::span<float> values);
};

template <class Element>
constexpr Element nullMarkerOf() {
    // Signed types use the negated maximum and not the minimum: -127 for one byte, -32767 for two.
    // Unsigned types use the maximum, 255 or 65535.
    constexpr Element largest = std::numeric_limits<Element>::max();
    if constexpr (std::is_floating_point_v<Element>) {
        return -1e32F;
    } else {
        return std::is_signed_v<Element> ? -largest : largest;
    }
}

template <class Element>
void convert(const char* elements, Scale scale, std::span<float> values) {
    // The size of values decides how many elements are read, so the caller must supply that many
    // times sizeof(Element) bytes.
    for (std::size_t i = 0; i < values.size(); ++i) {
        const auto element = get<Element>(elements + i * sizeof(Element));
        // With a multiplier of 10 and a base of 100, the element 250 becomes 250 / 10 + 100 = 125.
        const float value = cellValue(static_cast<double>(element) / scale.multiplier + scale.base);
        // The stored element is tested, not the scaled value, because scaling would move the
        // marker.
        values[i] = element == nullMarkerOf<Element>() ? gridfile::readNullValue : value;
    }
}

template <class Element>
constexpr ElementType typeOf{sizeof(Element), static_cast<float>(nullMarkerOf<Element>()), convert<Element>};

std::optional<ElementType> elementTypeOf(int size, int storageKind) {
    enum { Unsigned, Signed, Real };
    if (storageKind < Unsigned || storageKind > Real) return std::nullopt;
    // Four bytes may hold an integer or a real, so the storage kind has to settle this before the
    // switch on the size.
    if (size == 4 && storageKind == Real) return typeOf<float>;
    const bool isSigned = storageKind == Signed;
    switch (size) {
        case 1: return isSigned ? typeOf<std::int8_t> : typeOf<std::uint8_t>;
        case 2: return isSigned ? typeOf<std::int16_t> : typeOf<std::uint16_t>;
        case 4: return isSigned ? typeOf<std::int32_t> : typeOf<std::uint32_t>;
        default: return std::nullopt;
    }
}

/// The corners count clockwise from 1 in the south-west. The sign tells which way the elements run from there.
std::optional<ScanOrder> scanOrderOf(int orientation) {
    // The range is checked before std::abs, which is undefined for the smallest int.
    if (orientation == 0 || orientation < -4 || orientation > 4) return std::nullopt;
    const int corner = std::abs(orientation);
    // From the south-west, 1 runs east along rows and -1 north along columns. From the north-west,
    // 2 runs south along columns and -2 east along rows. Odd and even corners thus read the sign
    // in opposite ways, which the comparison of the two conditions expresses.
    return ScanOrder{.byColumns = (corner % 2 == 0) == (orientation > 0),
                     .fromEast = corner >= 3,
                     .fromSouth = corner == 1 || corner == 4};
}

struct Header {
    ElementType element;
    ScanOrder order;
    int elementsPerVector;
    int vectorCount;
    double cellSize;
    bool isUpright;  ///< Not rotated, and with square cells
    double west;
    double south;
    Scale scale;
    std::string label;
};

// The bytes must hold the whole header, as the offsets are not checked here; readGeosoftGrid tests
// the file size first. An empty result means another format. Rotation, unequal spacings and a zero
// multiplier do not lead to one, so that the caller can answer them with errors of their own.
std::optional<Header> parseHeader(std::string_view bytes, std::uint64_t dataSize) {
    const auto integer = [bytes](std::size_t offset) { return get<std::int32_t>(&bytes[offset]); };
    const auto real = [bytes](std::size_t offset) { return get<double>(&bytes[offset]); };
    const auto element = elementTypeOf(integer(at::elementSize), integer(at::storageKind));
    const auto order = scanOrderOf(integer(at::orientation));
    const int elements = integer(at::elementsPerVector);
    const int vectors = integer(at::vectorCount);
    const double cellSize = real(at::vectorSpacing);
    // The negated comparisons also turn away NaN, which "<= 0" would let through.
    if (!element || !order || !(real(at::elementSpacing) > 0) || !(cellSize > 0)) return std::nullopt;
    // The counts are tested before the product, so no negative count is converted to the unsigned
    // type of element->size.
    if (elements < 2 || vectors < 2 || dataSize < element->size * elements * vectors) return std::nullopt;

    constexpr std::size_t usedOfLabel = 31;
    return Header{.element = *element,
                  .order = *order,
                  .elementsPerVector = elements,
                  .vectorCount = vectors,
                  .cellSize = cellSize,
                  .isUpright = real(at::rotation) == 0 && real(at::elementSpacing) == cellSize,
                  .west = real(at::xOrigin),
                  .south = real(at::yOrigin),
                  .scale = {static_cast<float>(real(at::zMultiplier)), static_cast<float>(real(at::zBase))},
                  .label = std::string(TrimFieldEnd(bytes.substr(at::label, usedOfLabel)))};
}

Description describe(const Header& header) {
    // A vector is a column when byColumns is set, and the counts then change places: 50 vectors of
    // 100 elements make 50 columns and 100 rows, or else 100 columns and 50 rows.
    const int elements = nodeCount(header.elementsPerVector);
    const int vectors = nodeCount(header.vectorCount);
    const bool byColumns = header.order.byColumns;
    return {.typeId = importType::geosoft,
            .askMask = item::coordSys | item::zUnits,
            .lattice = gridfile::Lattice::fromCorner(header.west, header.south, header.cellSize,
                                                     byColumns ? vectors : elements, byColumns ? elements : vectors),
            .title = header.label,
            .nullValue = header.element.nullMarker};
}

}  // namespace

LuErrorCode readGeosoftGrid(ImportJob& job) {
    InputStream input = job.openInput();
    // This must precede the next line, where the unsigned subtraction would wrap for a shorter
    // file.
    if (input.size() < headerSize) return gridfile::messageNumber(gridfile::status::readFailed);
    const auto header = parseHeader(input.take(headerSize), input.size() - headerSize);
    if (!header) return message::otherFormat;
    job.claim();
    Description description = describe(*header);
    // Both refusals stand before the test for describesOnly, so a grid that cannot be converted is
    // not described either.
    if (!header->isUpright) return message::cannotConvert;
    if (header->scale.multiplier == 0) return noMultiplier;
    if (job.describesOnly()) return job.deliver(description);

    job.markFailuresWith(inStage(outputStage));
    job.takeOver(description, item::coordSys | item::description | item::zUnits);
    const OutputName name = job.outputName({".GEO"});
    GridOutput grid(name.tablePath(), description);
    ImportMatrix matrix(grid.tablePath(), description.lattice, header->order);

    Reporter& reporter = job.reporter();
    reporter.say(TextId::WritingGrid, {name.gridName()});
    reporter.begin(TextId::ReadingGeosoft, job.inputName());
    // One line of the matrix is one vector of the file, whether that is a row or a column.
    std::vector<float> values(matrix.lineLength());
    for (int vector = 0; vector < matrix.lineCount(); ++vector) {
        // convert gets a bare pointer and no length. It relies on parseHeader having compared the
        // data size with the product of element size and both counts.
        header->element.convert(input.take(values.size() * header->element.size).data(), header->scale, values);
        matrix.store(vector, values);
        reporter.step(vector + 1, matrix.lineCount());
    }

    reporter.begin(TextId::Writing, name.gridName());
    // Rows can be written only now, because the vectors may be columns or begin in the north or
    // the east.
    matrix.writeInto(grid, reporter);
    grid.setCreationMethod("LU GridImport GeoSoft Format");
    grid.finish();
    return gridfile::status::ok;
}

}  // namespace gridimport
