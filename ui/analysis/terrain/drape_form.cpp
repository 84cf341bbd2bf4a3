#include "ui/analysis/terrain/drape_form.h"

#include <QScopeGuard>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "gridfile/format/drape_file.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/host/host_window.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using gridfile::CellEdges;
using platform::hostNumber;
using platform::hostText;
using platform::ui::toQt;

constexpr int helpTopic = 6465;
constexpr int widestPicture = 30000;
constexpr double pixelsPerInch = 96;

double metresBetween(double x1, double y1, double x2, double y2) {
    return groundDistance({x1, y1}, {x2, y2}, "m");
}

/// How a map shows the cells of a grid.
struct Frame {
    double centreX;
    double centreY;
    double eastWest;  ///< in metres, through the centre
    double northSouth;
    double heightPerWidth;
};

/// The host must be measuring in the grid's system.
Frame frameOf(const GridHeader& grid) {
    const CellEdges edges = CellEdges::of(grid.lattice());
    const double x = edges.west + edges.width() / 2;
    const double y = edges.south + edges.height() / 2;
    Frame frame{x, y, metresBetween(edges.west, y, edges.east, y), 0, edges.height() / edges.width()};
    if (grid.coordinateUnit() != gridfile::GridUnitCode::Degrees) {
        frame.northSouth = metresBetween(x, edges.south, x, edges.north);
        return frame;
    }

    // A map draws degrees of longitude as much shorter as they are on the ground at its centre.
    constexpr double halfCircle = 180;
    const double metresPerDegree = metresBetween(x, 0, x, 1);
    frame.heightPerWidth /= std::cos(y * std::numbers::pi / halfCircle);
    frame.northSouth = metresPerDegree * edges.height();
    // The distance between edges so far apart would be measured round the back of the earth.
    if (edges.width() >= halfCircle) frame.eastWest = frame.northSouth / frame.heightPerWidth;
    return frame;
}

/// The map gets the frame's shape, 5 inches on its longer side, and shows just the frame.
void showOn(const HostWindow& map, const Frame& frame) {
    constexpr double longerSide = 5;
    const bool isWide = frame.heightPerWidth <= 1;
    map.resize(isWide ? QSizeF(longerSide, longerSide * frame.heightPerWidth)
                      : QSizeF(longerSide / frame.heightPerWidth, longerSide));
    map.setScale(longerSide, isWide ? frame.eastWest : frame.northSouth, "m");
    HostDispatch.run("Set Map Center (" + hostNumber(frame.centreX) + ", " + hostNumber(frame.centreY) + ")");
    HostDispatch.run("Set Map Zoom " + hostNumber(frame.eastWest) + R"( Units "m")");
}

/// False after a message.
bool saveFrontMap(const std::string& path, int pixelsWide, double heightPerWidth) try {
    const double inches = pixelsWide / pixelsPerInch;
    const platform::ui::WaitCursor waiting;
    HostDispatch.run("Save Window FrontWindow() As " + hostText(path) + R"( Type "BMP" Width )" + hostNumber(inches) +
                     R"( Units "in" Height )" + hostNumber(inches * heightPerWidth) + R"( Units "in")");
    return true;
} catch (const platform::DispatchError& error) {
    const QString text = TranslateText("Error creating drape image.") + "\n(" + toQt(error.what()) + ")";
    ShowLuMessage({.text = text, .tellsFailure = true});
    return false;
}

/// Saves the map's picture of the grid's cells. False after a message.
bool savePicture(const HostWindow& map, const GridHeader& grid, const std::string& path, int pixelsWide) {
    map.setBorrowed(true);
    const auto giveBack = qScopeGuard([&map] { map.setBorrowed(false); });
    HostDispatch.run("Set Map " + platform::hostCoordSys(grid.coordSys));
    useCoordSys(grid.coordSys);
    const Frame frame = frameOf(grid);
    showOn(map, frame);
    return saveFrontMap(path, pixelsWide, frame.heightPerWidth);
}

/// Asks until the user has a name that may be written, with the picture beside it, or gives up.
std::optional<std::string> chooseDrapeName(const GridHeader& grid) {
    std::optional<std::string> path = platform::replaceExtension(grid.tablePath, ".drp");
    do {
        path = platform::ui::chooseFileToSave({.title = TranslateText("Save Drape File As"),
                                               .filter = TranslateText("Drape Files (*.drp)|*.drp"),
                                               .defaultExtension = "drp",
                                               .folder = platform::folderOf(*path),
                                               .name = platform::fileNameOf(*path)});
    } while (path && CheckOutputFileName(*path, "drp") != OutputCheck::Usable);
    return path;
}

void makeDrape(const GridHeader& grid, int pixelsWide) {
    const std::optional<HostWindow> map = HostWindow::inFront();
    if (!map || !map->isMap()) return notice("The window you selected is not a Map Window.");
    const std::optional<int> table = findRasterTable(grid);
    if (!table || !map->shows(HostTable(*table).filePath())) {
        return notice("The selected grid is not a Layer in this Map Window.");
    }
    const std::optional<std::string> path = chooseDrapeName(grid);
    if (!path) return;

    // Ready before the host replaces an older picture, so that the two files cannot part on a full disk.
    const std::string bitmap = platform::resolvePath(platform::replaceExtension(*path, ".bmp"));
    platform::NewFile drape(*path);
    drape.write(gridfile::DrapeFile::forLattice(platform::fileNameOf(bitmap), grid.coordSys, grid.lattice()).text());
    drape.complete();

    if (!savePicture(*map, grid, bitmap, pixelsWide)) return;
    drape.commit();
    notice("Drape File Created.");
}

}  // namespace

TdrapeResolution::TdrapeResolution() : ToolForm("Drape File Resolution", helpTopic) {
    constexpr int mostCharacters = 14;
    DoubleEdit1->setIntegerMode(true);
    DoubleEdit1->setMaxLength(mostCharacters);
    DoubleEdit1->setValue(1000);
    DoubleEdit1->setMinimum(0, dMinLessThanEqualTo);
    DoubleEdit1->setMaximum(widestPicture);
    DoubleEdit1->OnMinVoid = [this] { DoubleEdit1MinVoid(); };
    DoubleEdit1->OnMaxVoid = [] {
        plainNotice(TranslateText("Resolution must not be greater than") + QString(" %1.").arg(widestPicture));
    };
    FillGridComboBox(ComboBox2, GridKinds::Continuous);

    setContent(column({
        fields({{"&Grid:", ComboBox2}}),
        row({fields({{"Enter desired &width of drape file in pixels:", DoubleEdit1}})}),
        hint("The map in front is saved as a picture of the grid's area, which the 3-D viewer can lay over the grid."),
        buttonRow({Button1, Button2}),
    }));
    on(ComboBox2, &QComboBox::currentIndexChanged, [this] { ComboBox2Change(); });
    bindOk(Button1);
    bindCancel(Button2);
    ComboBox2Change();
}

void TdrapeResolution::FormShow() {
    ComboBox2->setFocus();
}

void TdrapeResolution::ComboBox2Change() {
    Button1->setEnabled(grid() != nullptr);
}

void TdrapeResolution::DoubleEdit1MinVoid() {
    notice("Resolution must be greater than 0.");
}

LU_EXPORT void callMakeDrape() {
    runEntry({}, [] {
        chooseHostTool();
        TdrapeResolution form;
        if (form.showModal() == ModalResult::Ok && form.grid()) makeDrape(*form.grid(), form.DoubleEdit1->IntValue());
    });
}

}  // namespace gridman
