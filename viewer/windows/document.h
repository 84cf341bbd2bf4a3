#pragma once

#include <QObject>
#include <QSize>
#include <span>
#include <string>
#include <vector>

#include "platform/module.h"
#include "viewer/files/workspace_file.h"
#include "viewer/windows/properties/edited_document.h"

namespace viewer {

enum class OpenOutcome { Opened, Failed, Cancelled };

/// The program's one document: the scene, and the commands that load into it and take from it. They tell the user of
/// their failures, and one that fails or is cancelled leaves the scene as it was.
class CTsDoc : public QObject, public EditedDocument {
    Q_OBJECT

public:
    /// `apiLibrary` is luApi, which compares coordinate systems.
    explicit CTsDoc(platform::Module apiLibrary) : apiLibrary_(std::move(apiLibrary)) {}

    /// The master grid's name; for an empty scene nothing, or "No Grid Loaded" once grids were closed.
    std::string title() const;

    /// The grid or workspace that was opened last, by which the user's own files get their names; for a line of sight
    /// its grid. Empty for an empty scene.
    const std::string& GetPathName() const { return pathName_; }

    void OnNewDocument();
    /// Replaces the scene by a workspace, or its grids by that of a file, seen from the default view. The grids of
    /// `joining` are added. Then the user sees the property sheet, whose Cancel brings the old scene back.
    OpenOutcome OnOpenDocument(const std::string& path, std::span<const std::string> joining = {});
    /// Replaces the scene without the property sheet. A grid, drape or backdrop that fails is left out.
    bool LoadWorkspace(const std::string& path);
    void OnOpenWorkspace();
    void OnSaveWorkspace();
    void OnSceneProperties();

    bool LoadGridFile(const std::string& path) override;
    bool LoadDrape(const std::string& path, CTsGrid& grid) override;

    /// These take layers out of the scene, but never the master grid.
    void unload(Layer layer) override;
    void closeGrids(std::vector<int> indexes);
    void closeAll();

    bool ChooseBackdrop() override;
    /// Loads the backdrop's picture, which shows once `BackdropImage` is set.
    bool LoadBackdrop(const std::string& path);

    /// Whether two CoordSys clauses mean the same system, apart from their bounds.
    bool CoordSysMatch(const std::string& first, const std::string& second) const;

    /// Has the scene drawn anew. To be called after every change of the scene, before events are handled again.
    void RequestRender() { emit changed(); }

    /// Whether a load is under way: the scene may then change at any moment, and the view leaves it alone.
    bool LoadingScene() const { return loadingScene_; }

    QSize fullScreenSize{1024, 768};  ///< the pixels that a view has at most; a scene's first picture gets them

signals:
    void changed();
    void loadingEnded();

private:
    class Loading;

    void setPathName(const std::string& path);
    OpenOutcome loadInto(Scene& receiver, const std::string& path);
    /// These load a grid or a workspace into an empty scene.
    OpenOutcome openGrid(Scene& opened, const std::string& path);
    OpenOutcome openWorkspace(Scene& opened, const std::string& path);
    OpenOutcome loadWithDrapes(Scene& receiver, const TsWorkspace::Grid& told);

    platform::Module apiLibrary_;
    std::string pathName_;
    std::string emptyTitle_;
    bool loadingScene_ = false;
};

}  // namespace viewer
