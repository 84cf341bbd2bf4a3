#pragma once

#include <string>

#include "viewer/files/viewer_settings.h"
#include "viewer/scene/scene.h"
#include "viewer/scene/scene_snapshot.h"

namespace viewer {

/// What the property sheet needs of the document. The loaders tell the user of their failures.
class EditedDocument {
public:
    virtual ~EditedDocument() = default;

    /// Adds a grid beside the master.
    virtual bool LoadGridFile(const std::string& path) = 0;
    /// Adds a drape to a grid of the scene, not yet visible.
    virtual bool LoadDrape(const std::string& path, CTsGrid& grid) = 0;
    /// Takes a grid or drape out of the scene, but never the master grid.
    virtual void unload(Layer layer) = 0;
    /// Asks for a bitmap file and loads it. False when none was chosen.
    virtual bool ChooseBackdrop() = 0;

    Scene scene;
    CAppProperties AppProperties;
};

}  // namespace viewer
