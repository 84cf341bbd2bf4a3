// The viewer's window with an empty scene, empty settings and a scripted user.
#pragma once

#include "platform/registry.h"
#include "platform/ui/tests/scripted_user.h"
#include "viewer/tests/sample_grids.h"
#include "viewer/windows/main_frame.h"
#include "viewer/windows/properties/property_sheet.h"

namespace viewer {

using namespace platform::ui;

inline platform::RegKey productKey() {
    return platform::RegKey::create(platform::RegRoot::User, platform::lumatraKey);
}

class Viewer : public testing::Test {
protected:
    Viewer() {
        CProgressDlg::delay = std::chrono::hours(1);
        productKey().deleteSubkey("Terrascope");
        LoadViewerSettings(document.scene.Properties, document.AppProperties);
        showActive(frame);
    }

    std::string gridFile(const std::string& name, int side = 40, double west = 0) {
        return folder.write(name, gridBytes(headerOf(side, side, west), landscape));
    }

    /// The user confirms the property sheet as it comes up.
    void willConfirm() {
        user.willUse<CTsPropertySheetBase>([](CTsPropertySheetBase& sheet) { press(sheet, "OK"); });
    }

    bool open(const std::vector<std::string>& paths) {
        willConfirm();
        return frame.openFiles(paths) == OpenOutcome::Opened;
    }

    /// Opens the property sheet from the menu; unless `use` presses OK, it is cancelled.
    void edit(std::function<void(CTsPropertySheetBase&)> use) {
        user.willUse<CTsPropertySheetBase>(std::move(use));
        action("SceneProperties").trigger();
    }

    QAction& action(const char* name) { return *frame.findChild<QAction*>(name); }

    QImage wholePicture() {
        picture.finish();
        return picture.image().copy();
    }

    std::vector<std::string> gridTitles() const {
        std::vector<std::string> titles;
        for (const auto& grid : document.scene.Grids) titles.push_back(grid->GetFileTitle());
        return titles;
    }

    ScriptedUser user;
    harness::ScratchFolder folder;
    CTsDoc document{platform::loadModule("luAPI.dll")};
    Scene& scene = document.scene;
    CMainFrame frame{document};
    CTsView& view = frame.view();
    ScenePicture& picture = view.picture();
};

}  // namespace viewer
