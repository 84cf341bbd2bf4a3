#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "gridfile/format/class_dictionary.h"
#include "gridfile/format/header_image.h"
#include "platform/file.h"
#include "rasterhandler/luGrid.h"

namespace rasterhandler {

/// A failure on its way to the host, where it becomes the layer's status.
class LayerError : public std::runtime_error {
public:
    explicit LayerError(LayerStatus status, gridfile::GridFault fault = gridfile::GridFault::None);

    LayerStatus status() const { return status_; }

private:
    LayerStatus status_;
};

/// An open grid file whose header has passed the checks.
struct LayerFile {
    /// Opens and checks a grid file. Throws LayerError: CannotOpen, or NotAGrid with the reason as its text.
    static LayerFile open(const std::string& path);
    /// The same for a file that was sound before. Only its header must still be there: rows that are missing are the
    /// reader's to report.
    static LayerFile reopen(const std::string& path, const gridfile::GridFileHeader& known);

    /// The checked dictionary; empty for a continuous grid. Throws as open does.
    std::vector<gridfile::ClassEntry> readClasses() const;

    bool holdsShadeLayer() const { return file.size() >= header.endOfCells() + header.lattice.cellCount(); }

    platform::File file;
    gridfile::GridFileHeader header;
};

}  // namespace rasterhandler
