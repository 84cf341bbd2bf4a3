#pragma once

#include <QObject>
#include <QSize>
#include <string>
#include <vector>

#include "platform/module.h"
#include "viewer/files/viewer_settings.h"
#include "viewer/scene/scene.h"

namespace viewer {

/// The program's one document: the scene, and the commands that load into it and take from it. They tell the user of
/// their failures, and one that fails or is cancelled leaves the scene as it was.
class CTsDoc : public QObject {
    Q_OBJECT

public:
    /// `apiLibrary` is luApi, which compares coordinate systems.
    explicit CTsDoc(platform::Module apiLibrary) : apiLibrary_(std::move(apiLibrary)) {}

    /// The master grid's name; for an empty scene nothing, or "No Grid Loaded" once grids were closed.
    std::string title() const;

    void OnNewDocument();
    /// Replaces the scene's grids by that of a file, seen from the default view.
    bool OnOpenDocument(const std::string& path);
    /// Adds a grid beside the master.
    bool LoadGridFile(const std::string& path);

    /// Never the master grid.
    void closeGrids(std::vector<int> indexes);
    void closeAll();

    /// Asks for a bitmap file and loads it. False when none was chosen.
    bool ChooseBackdrop();
    /// It shows once `BackdropImage` is set.
    bool LoadBackdrop(const std::string& path);

    /// Whether two CoordSys clauses mean the same system, apart from their bounds.
    bool CoordSysMatch(const std::string& first, const std::string& second) const;

    /// To be called after every change of the scene, before events are handled again.
    void RequestRender() { emit changed(); }

    /// While it is set the scene may change at any moment, and the view leaves it alone.
    bool LoadingScene() const { return loadingScene_; }

    Scene scene;
    CAppProperties AppProperties;
    QSize fullScreenSize{1024, 768};  ///< the pixels that a view has at most; a scene's first picture gets them

signals:
    void changed();
    void loadingEnded();

private:
    class Loading;

    bool loadInto(Scene& receiver, const std::string& path);

    platform::Module apiLibrary_;
    std::string emptyTitle_;
    bool loadingScene_ = false;
};

}  // namespace viewer
