#pragma once

#include <memory>
#include <string>

#include "gridfile/grid_reader.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// A grid that is open for as long as this object lives, with a reader of its cells.
///
///     const OpenGrid input(path);
///     const std::vector<float> heights = input.readAllValues();
class OpenGrid : public GridReader {
public:
    /// Opens a grid by the path of its file or of its raster table. Throws the status of luOpenGrid.
    explicit OpenGrid(const std::string& path);

    /// The record, for the operations of VKGridApi.h. Its changes are written when the grid is closed;
    /// call UpdateGridFile to learn whether that works.
    GridHeader* get() const { return handle_.get(); }
    GridHeader* operator->() const { return handle_.get(); }

private:
    struct Closer {
        void operator()(GridHeader* grid) const;
    };
    using Handle = std::unique_ptr<GridHeader, Closer>;

    explicit OpenGrid(Handle handle);

    Handle handle_;
};

}  // namespace gridfile
