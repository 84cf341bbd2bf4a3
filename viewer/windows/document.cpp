#include "viewer/windows/document.h"

#include <algorithm>
#include <new>

#include "about/product_version.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "viewer/files/bmp_file.h"
#include "viewer/files/grid_reader.h"
#include "viewer/rendering/backdrop.h"
#include "viewer/scene/camera.h"
#include "viewer/windows/bitmap_context.h"
#include "viewer/windows/progress_dialog.h"

namespace viewer {
namespace {

using namespace platform::ui;

void warn(const std::string& text) {
    messageBox({.text = toQt(text), .kind = MessageKind::Warning});
}

/// Runs a loader and tells the user why it failed.
bool loadReported(const std::string& path, const std::function<LoadResult()>& load) {
    LoadResult result;
    if (!runReported([&] { result = load(); })) return false;
    if (result.failure != StringId::None) warn(stringText(result.failure) + ("\n\n" + path));
    return result.loaded();
}

LoadResult readBackdrop(const std::string& path, RgbaImage& texture) try {
    CProgressDlg progress("Loading drape");
    progress.SetRange(0, 3);
    progress.SetStep(1);
    const auto isCancelled = [&progress] {
        progress.StepIt();
        return progress.CheckCancelButton();
    };

    const std::optional<Dib> dib = ReadDibFile(path);
    if (!dib) return {StringId::BitmapNotLoaded};
    if (isCancelled()) return {.cancelled = true};

    const std::optional<RgbaImage> picture = DibToRgba(*dib);
    if (!picture) return {dib->bitCount == 8 ? StringId::NoConversionTo8Bits : StringId::NoConversionTo24Bits};
    if (isCancelled()) return {.cancelled = true};

    if (BitmapContext context; context.makeCurrent({1, 1})) texture = ScaleToTextureSize(*picture);
    if (texture.empty()) return {StringId::BitmapNotLoaded};
    return {.cancelled = isCancelled()};
} catch (const std::bad_alloc&) {
    return {StringId::BitmapNotLoaded};
}

}  // namespace

class CTsDoc::Loading {
public:
    explicit Loading(CTsDoc& document) : document_(document), before_(std::exchange(document.loadingScene_, true)) {}
    Loading(const Loading&) = delete;
    ~Loading() {
        document_.loadingScene_ = before_;
        if (!before_) emit document_.loadingEnded();
    }

private:
    CTsDoc& document_;
    bool before_;
};

std::string CTsDoc::title() const {
    return scene.master() ? scene.master()->GetFileTitle() : emptyTitle_;
}

void CTsDoc::OnNewDocument() {
    scene.Grids.clear();
    emptyTitle_.clear();
    RequestRender();
}

bool CTsDoc::OnOpenDocument(const std::string& path) {
    Scene opened;
    if (!loadInto(opened, path)) return false;
    scene.Grids = std::move(opened.Grids);
    InitViewLayout(scene, fullScreenSize.width(), fullScreenSize.height());
    ResetView(scene);
    addRecentFile(scene.master()->GridFileName);
    RequestRender();
    return true;
}

bool CTsDoc::LoadGridFile(const std::string& path) {
    if (!scene.master()) return OnOpenDocument(path);
    if (!loadInto(scene, path)) return false;
    RequestRender();
    return true;
}

bool CTsDoc::loadInto(Scene& receiver, const std::string& path) {
    const Loading loading(*this);
    return loadReported(path, [&] {
        const platform::File file(path, platform::OpenMode::Read);
        CProgressDlg dialog("Loading Grid");
        platform::Progress progress = dialog.asProgress();
        return LoadGrid(receiver, file, std::bind_front(&CTsDoc::CoordSysMatch, this), progress);
    });
}

void CTsDoc::closeGrids(std::vector<int> indexes) {
    std::ranges::sort(indexes, std::greater());
    for (const int index : indexes) {
        if (index > 0 && scene.hasGrid(index)) scene.Grids.erase(scene.Grids.begin() + index);
    }
    RequestRender();
}

void CTsDoc::closeAll() {
    scene.Grids.clear();
    scene.ClearBackdrop();
    emptyTitle_ = "No Grid Loaded";
    RequestRender();
}

bool CTsDoc::ChooseBackdrop() {
    const std::string version = about::ProductVersion(platform::productVersion).digits;
    const std::string folder = platform::commonDataFolder() + "Kestova/Kestova/lumatra/" + version + "/backdrops";
    const std::optional<std::string> path = chooseFileToOpen({.title = "Load Backdrop File",
                                                              .filter = "Bitmap Files (*.bmp)|*.bmp;*.BMP",
                                                              .folder = platform::resolvePath(folder)});
    if (path) LoadBackdrop(*path);
    return path.has_value();
}

bool CTsDoc::LoadBackdrop(const std::string& path) {
    const Loading loading(*this);
    if (!platform::fileExists(platform::resolvePath(path))) {
        scene.Properties.BackdropImage = false;
        RequestRender();
        warn("Cannot find file." + path);
        return false;
    }
    RgbaImage texture;
    if (!loadReported(path, [&] { return readBackdrop(path, texture); })) return false;
    scene.BackdropPixels = std::move(texture);
    scene.Properties.BackdropImageFileName = path;
    RequestRender();
    return true;
}

bool CTsDoc::CoordSysMatch(const std::string& first, const std::string& second) const {
    auto* match = apiLibrary_.proc<int(const char*, const char*)>("DoCoordSysMatchNoBounds");
    if (!match) warn(platform::formatted("Error in call to Luapi DLL. error code = %u", platform::lastError()));
    return match && match(first.c_str(), second.c_str()) != 0;
}

}  // namespace viewer
