// Makes the help's pictures anew from the sample tables:  make-pictures FOLDER
//
// The folder is that of this file. Its steps.txt does at the desk what the tutorial does, and saves the maps. The cross
// section that it leaves open, the 3-D view and the desk as desk.txt arranges it are taken here.
#include <QApplication>
#include <QDir>
#include <QPainter>
#include <cstdio>

#include "desk/data/host_error.h"
#include "desk/first_colours.h"
#include "desk/samples.h"
#include "desk/script.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/look.h"
#include "viewer/files/grid_reader.h"
#include "viewer/rendering/scene_renderer.h"
#include "viewer/rendering/scene_setup.h"
#include "viewer/scene/camera.h"
#include "viewer/windows/bitmap_context.h"

namespace {

using desk::HostError;

void print(const std::string& line) {
    std::puts(line.c_str());
}

// QImage takes the format from the name's ending. The names are relative, so the pictures land in
// the folder that main() made current.
void save(const QImage& picture, const QString& name) {
    if (!picture.save(name)) throw HostError("Cannot write " + platform::ui::toUtf8(name));
}

// Relies on steps.txt having left the window open, and finds it by its title among all top-level
// windows.
void takeCrossSection() {
    constexpr QSize size{640, 300};
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->windowTitle() != "Cross Section") continue;
        auto* graph = window->findChild<QWidget*>("VkGraph1");
        // The graph gets its size before it is grabbed, so the picture doesn't depend on the size
        // the window happened to have.
        graph->resize(size);
        return save(graph->grab().toImage(), "section.png");
    }
    throw HostError("The cross section is not open.");
}

/// The desk with the grid and the roads, and the Grid Manager in a corner.
void takeDesk(desk::Desk& desk) {
    constexpr QSize size{1280, 800};
    constexpr QPoint corner{24, 60};
    // The loop walks over a copy of the list, so closing a map can't disturb it.
    for (const desk::DocumentRef& map : std::vector(desk.session.windows.all())) desk.session.windows.close(map);
    desk::runScript(desk, platform::readWholeFile("desk.txt"), print);
    desk.window.resize(size);
    desk.window.show();
    // Lets the pending layout and paint events run before the window is grabbed.
    QCoreApplication::processEvents();
    QPixmap picture = desk.window.grab();
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->windowTitle() != "Grid Manager") continue;
        // The Grid Manager is a window of its own and is missing from the desk's picture, so it is
        // painted in at the lower right. One of 300 by 200 would begin at x = 1280 - 300 - 24 =
        // 956 and y = 800 - 200 - 60 = 540.
        const QRect place({size.width() - window->width() - corner.x(), size.height() - window->height() - corner.y()},
                          window->size());
        QPainter painter(&picture);
        // Fills one pixel more on every side; what the window's picture leaves uncovered is its
        // border.
        painter.fillRect(place.adjusted(-1, -1, 1, 1), platform::ui::colours::border);
        painter.drawPixmap(place, window->grab());
    }
    save(picture.toImage(), "desk.png");
}

void drawInThreeDimensions(const std::string& gridPath) {
    constexpr QSize size{640, 360};
    viewer::Scene scene;
    platform::Progress progress;
    viewer::LoadGrid(scene, platform::File(gridPath, platform::OpenMode::Read), std::equal_to(), progress);
    // at() throws if the file brought no grid, which makes the plain indexing below valid.
    scene.Grids.at(0)->ExaggerationMode = viewer::HeightScale::True;
    scene.Grids[0]->HeightExaggeration = 2;
    scene.Grids[0]->SkirtHeight = 0.1;
    scene.Properties.BackgroundColor = {1, 1, 1, 1};
    scene.Properties.LightSpecular = {};
    // The view is laid out for the same size as the bitmap below, so the proportions agree.
    viewer::InitViewLayout(scene, size.width(), size.height());
    viewer::ResetView(scene);
    viewer::orbit(scene, -15, -3, 0.37);

    viewer::BitmapContext context;
    // OpenGL calls need a current context, so this comes before the scene is set up and rendered.
    if (!context.makeCurrent(size)) throw HostError("There is no OpenGL.");
    viewer::SetupScene(scene, size.width(), size.height());
    viewer::SceneRenderer().RenderScene(scene, viewer::Detail::Full);
    QImage picture;
    context.copyTo(picture);
    save(picture, "view.jpg");
}

}  // namespace

int main(int count, char** arguments) {
    // Making the folder current lets all the plain file names here, of scripts and pictures alike,
    // refer to it. A wrong call ends with 2, a failure later on with 1.
    if (count != 2 || !QDir::setCurrent(arguments[1])) {
        std::fputs("Usage: make-pictures FOLDER\n", stderr);
        return 2;
    }
    try {
        desk::bringFirstColours();
        desk::Desk desk;
        desk::runScript(desk, "Start Lumatra", print);
        desk::openSamples(desk);
        // Where the colour tool looks for profiles.
        const std::string folder = platform::folderOf(desk.session.tables.byName("landscape")->path());
        // Has to be in place before steps.txt runs.
        platform::copyFile("relief.lcp", platform::joinPath(folder, "relief.lcp"));
        desk::runScript(desk, platform::readWholeFile("steps.txt"), print);
        // The order matters: steps.txt opens the cross section, and takeDesk() comes last because
        // it closes all maps.
        takeCrossSection();
        // The grid is expected beside the table Height, under the same name with the ending .grd.
        drawInThreeDimensions(platform::replaceExtension(desk.session.tables.byName("Height")->path(), ".grd"));
        takeDesk(desk);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "make-pictures: %s\n", error.what());
        return 1;
    }
}
