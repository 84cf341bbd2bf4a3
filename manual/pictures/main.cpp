// Makes the help's pictures anew from the sample tables:  make-pictures FOLDER
//
// The folder is that of this file. Its steps.txt does at the desk what the tutorial does, and saves the maps. The cross
// section that it leaves open and the 3-D view are taken here.
#include <QApplication>
#include <QDir>
#include <cstdio>

#include "desk/data/host_error.h"
#include "desk/samples.h"
#include "desk/script.h"
#include "platform/file.h"
#include "platform/path.h"
#include "viewer/files/grid_reader.h"
#include "viewer/rendering/scene_renderer.h"
#include "viewer/rendering/scene_setup.h"
#include "viewer/scene/camera.h"
#include "viewer/windows/bitmap_context.h"

namespace {

using desk::HostError;

void save(const QImage& picture, const QString& name) {
    if (!picture.save(name)) throw HostError("Cannot write " + platform::ui::toUtf8(name));
}

void takeCrossSection() {
    constexpr QSize size{640, 300};
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->windowTitle() != "Cross Section") continue;
        auto* graph = window->findChild<QWidget*>("VkGraph1");
        graph->resize(size);
        return save(graph->grab().toImage(), "section.png");
    }
    throw HostError("The cross section is not open.");
}

void drawInThreeDimensions(const std::string& gridPath) {
    constexpr QSize size{640, 360};
    viewer::Scene scene;
    platform::Progress progress;
    viewer::LoadGrid(scene, platform::File(gridPath, platform::OpenMode::Read), std::equal_to(), progress);
    scene.Grids.at(0)->ExaggerationMode = viewer::HeightScale::True;
    scene.Grids[0]->HeightExaggeration = 2;
    scene.Grids[0]->SkirtHeight = 0.1;
    scene.Properties.BackgroundColor = {1, 1, 1, 1};
    scene.Properties.LightSpecular = {};
    viewer::InitViewLayout(scene, size.width(), size.height());
    viewer::ResetView(scene);
    viewer::orbit(scene, -15, -3, 0.37);

    viewer::BitmapContext context;
    if (!context.makeCurrent(size)) throw HostError("There is no OpenGL.");
    viewer::SetupScene(scene, size.width(), size.height());
    viewer::SceneRenderer().RenderScene(scene, viewer::Detail::Full);
    QImage picture;
    context.copyTo(picture);
    save(picture, "view.jpg");
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2 || !QDir::setCurrent(arguments[1])) {
        std::fputs("Usage: make-pictures FOLDER\n", stderr);
        return 2;
    }
    const auto print = [](const std::string& line) { std::puts(line.c_str()); };
    try {
        desk::Desk desk;
        desk::runScript(desk, "Start Lumatra", print);
        desk::openSamples(desk);
        // Where the colour tool looks for profiles.
        const std::string folder = platform::folderOf(desk.session.tables.byName("landscape")->path());
        platform::copyFile("relief.lcp", platform::joinPath(folder, "relief.lcp"));
        desk::runScript(desk, platform::readWholeFile("steps.txt"), print);
        takeCrossSection();
        drawInThreeDimensions(platform::replaceExtension(desk.session.tables.byName("Height")->path(), ".grd"));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "make-pictures: %s\n", error.what());
        return 1;
    }
}
