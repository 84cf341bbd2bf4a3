// What the library tells without opening a grid.
#include <algorithm>

#include "gridfile/VKGridApi.h"
#include "platform/file.h"
#include "platform/text.h"

namespace gridfile {
namespace {

/// Padded with zeros, and not terminated when it is full.
void copyField(char* field, std::size_t size, std::string_view text) {
    std::fill_n(field, size, '\0');
    text.copy(field, size);
}

GridFileHeader readContinuousHeader(const char* path) {
    const platform::File file(path, platform::OpenMode::Read);
    HeaderImage image{};
    const std::size_t size = file.readSomeAt(0, image.data(), image.size());
    const auto header = decodeHeader(image);
    if (!header || header->type != GridType::Continuous) throw StatusError(status::wrongFileKind, path);
    require(size == image.size(), status::readFailed, path);
    return *header;
}

}  // namespace

LuErrorCode luGetGridInfo(const char* path, double* xmin, double* xmax, double* ymin, double* ymax, double* zmin,
                          double* zmax, std::uint16_t* ncols, std::uint16_t* nrows, char* coordSys, char* description,
                          char* zUnits) {
    return guarded([&] {
        require(path != nullptr, status::cannotOpen);
        requireArguments(xmin, xmax, ymin, ymax, zmin, zmax, ncols, nrows, coordSys, description, zUnits);
        const GridFileHeader header = readContinuousHeader(path);
        *xmin = header.lattice.xmin;
        *xmax = header.lattice.xmax;
        *ymin = header.lattice.ymin;
        *ymax = header.lattice.ymax;
        *zmin = header.zmin;
        *zmax = header.zmax;
        *ncols = static_cast<std::uint16_t>(header.lattice.ncols);
        *nrows = static_cast<std::uint16_t>(header.lattice.nrows);
        const std::string clause = header.coordSys.substr(0, header.coordSys.find_first_of("\r\n"));
        platform::copyText(coordSys, coordSysBufferSize, clause.size() < 2 ? "\"Unknown\"" : clause);
        copyField(description, maxDescriptionLength, header.description);
        copyField(zUnits, maxZUnitsLength, header.zUnits);
    });
}

double luGetRevision() {
    return 3.5;
}

}  // namespace gridfile
