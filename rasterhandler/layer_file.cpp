#include "rasterhandler/layer_file.h"

#include "gridfile/format/status.h"

namespace rasterhandler {
namespace {

using gridfile::GridFault;

const char* textOf(GridFault fault) {
    constexpr const char* texts[] = {
        "",
        "squareness test failed.",
        "",
        "invalid version number.",
        "invalid width or height.",
        "invalid z limits.",
        "invalid x- or y limits.",
        "squareness failed -- tsk, tsk!.",
        "invalid coordinate-system string.",
        "too many inflection points.",
        "file too small for header limits.",
        "invalid data-type field.",
        "reported dictionary size too large.",
        "premature end-of-file.",
        "non-printing character in dictionary.",
        "dictionary out of order.",
    };
    return texts[int(fault)];
}

void refuseIf(GridFault fault) {
    if (fault != GridFault::None) throw LayerError(LayerStatus::NotAGrid, fault);
}

LayerFile openUnchecked(const std::string& path) {
    try {
        platform::File file(path, platform::OpenMode::Read);
        gridfile::HeaderImage image;
        const bool whole = file.readSome(image.data(), image.size()) == image.size();
        const auto header = whole ? gridfile::decodeHeader(image) : std::nullopt;
        if (!header) throw LayerError(LayerStatus::NotAGrid);
        return {std::move(file), gridfile::asLegacyHeader(*header)};
    } catch (const platform::FileError& error) {
        throw LayerError(error.step() == platform::FileStep::Open ? LayerStatus::CannotOpen : LayerStatus::CannotRead);
    }
}

}  // namespace

LayerError::LayerError(LayerStatus status, GridFault fault) : std::runtime_error(textOf(fault)), status_(status) {}

LayerFile LayerFile::open(const std::string& path) {
    LayerFile opened = openUnchecked(path);
    refuseIf(gridfile::checkHeader(opened.header, opened.file.size()));
    return opened;
}

LayerFile LayerFile::reopen(const std::string& path, const gridfile::GridFileHeader& known) {
    LayerFile opened = openUnchecked(path);
    const gridfile::GridFileHeader& header = opened.header;
    refuseIf(gridfile::checkHeader(header, UINT64_MAX));
    // Another grid has taken the name: its cells would be drawn askew.
    if (header.type != known.type || header.storage != known.storage || header.lattice.ncols != known.lattice.ncols ||
        header.lattice.nrows != known.lattice.nrows)
        throw LayerError(LayerStatus::NotAGrid);
    return opened;
}

std::vector<gridfile::ClassEntry> LayerFile::readClasses() const {
    if (header.type != gridfile::GridType::Classified) return {};
    try {
        std::vector<gridfile::ClassEntry> classes = gridfile::readDictionary(file, header);
        refuseIf(gridfile::checkDictionary(classes, header.storage));
        return classes;
    } catch (const gridfile::StatusError&) {
        throw LayerError(LayerStatus::NotAGrid, GridFault::PrematureEnd);
    }
}

}  // namespace rasterhandler
