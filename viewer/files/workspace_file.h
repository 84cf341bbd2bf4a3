// The workspace (.tsw): a whole scene as lines of text. It names the files of its grids, drapes and backdrop.
//
//     [Terrascope Workspace]
//     Version=1.0
//     [SceneProperties]
//     ViewToPointX=562710.000000
//     [Grid0]
//     GridFileName=hills.grd
//     [Drape0]
//     DrapeFileName=/maps/roads.drp
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "viewer/scene/scene.h"

namespace viewer {

/// Tells the user what is wrong with a workspace, and names it.
class WorkspaceError : public std::runtime_error {
public:
    WorkspaceError(const std::string& path, const std::string& reason);
};

/// What a workspace file says, before any of the files that it names is opened. Those come with their folders.
struct TsWorkspace {
    struct Drape : DrapeSettings {
        std::string DrapeFileName;
    };
    struct Grid : GridSettings {
        /// Gives the loaded grid these settings, but neither the active drape nor clip bounds that don't fit it.
        void applyTo(CTsGrid& grid) const;

        std::string GridFileName;
        std::vector<Drape> Drapes;
    };

    /// Reads a workspace. Missing scene keys get their defaults; only the two colours, which the viewer remembers,
    /// stay those of `current`. Throws a WorkspaceError.
    static TsWorkspace read(const std::string& path, const CTsProperties& current = {});

    /// Fits light, picture and camera to the scene once its grids are loaded.
    void placeCamera(Scene& scene, int fullScreenWidth, int fullScreenHeight) const;

    CTsProperties Properties;
    bool hasCamera = false;  ///< x and y of both eye and target are given
    std::vector<Grid> Grids;
};

/// Saves the scene; a name without extension gets ".tsw". Throws a platform::FileError; an older file then stays.
void SaveWorkspace(const Scene& scene, const std::string& path);

}  // namespace viewer
