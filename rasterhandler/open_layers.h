// The layers that are open, and their grids in the grid file library.
//
// Opening and closing a grid there can come back into this library and into the host, which may open and close other
// layers meanwhile. So layers are named by handle here, and looked up again after every call out.
#pragma once

#include <memory>
#include <vector>

#include "rasterhandler/layer.h"

namespace rasterhandler {

RhlLayer& addLayer(std::unique_ptr<RhlLayer> layer);
/// Closes a layer, and its grid too.
void removeLayer(gridfile::DisplayHandle handle);

/// The handles of all open layers, in the order of opening.
std::vector<gridfile::DisplayHandle> openLayerHandles();

/// The open layer of that handle, or null. The handle is looked up, never read.
RhlLayer* findLayer(gridfile::DisplayHandle handle);

template <class Kind>
Kind* findLayerOf(gridfile::DisplayHandle handle) {
    return dynamic_cast<Kind*>(findLayer(handle));
}

/// Whether luApi is in the process; it is never loaded from here, and without it the next two do nothing.
bool isApiShellLoaded();
/// Opens the layer's grid through luApi with the layer as its display, unless that was done.
void linkGrid(gridfile::DisplayHandle handle);
void unlinkGrid(gridfile::DisplayHandle handle);

}  // namespace rasterhandler
