#include "ui/analysis/terrain/line_of_sight.h"

#include <QTemporaryDir>
#include <stdexcept>

#include "platform/file.h"
#include "platform/ini_file.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/ui/app.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/host/host_window.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/recent_tables.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toUtf8;

/// It outlives the tool's windows, since the host keeps the tables open. Its name begins like those of all temporary
/// files, by which the desk knows tables that are lost unless the user saves them.
std::string privateFolder() {
    static std::optional<QTemporaryDir> folder;
    if (!folder || !folder->isValid() || !platform::folderExists(toUtf8(folder->path()))) {
        folder.emplace(platform::ui::toQt(platform::tempFolder() + "~lu-XXXXXX"));
    }
    if (!folder->isValid()) throw std::runtime_error("No folder can be made in " + platform::tempFolder());
    return toUtf8(folder->path()) + '/';
}

void importTable(const std::string& path) {
    platform::HostSession session(HostDispatch);
    session.hideProgressBars();
    HostDispatch.run("Import " + platform::hostText(path));
    session.restore();
}

/// 0 where the grid has no value.
double groundAt(const GridHeader& grid, const QPointF& place) {
    gridfile::PointStatus found{};
    double value = 0;
    const char* unit = nullptr;
    LastEngineResult = EngineBindings.luGetGridValue(place.x(), place.y(), &grid, &found, &value, &unit);
    return LastEngineResult == 0 && found == gridfile::PointStatus::Value ? value : 0;
}

}  // namespace

std::optional<SightAnswer> solveLineOfSight(GridHeader& grid, const SightQuestion& question) {
    const double fromX = question.from.place.x();
    const double fromY = question.from.place.y();
    const double toX = question.to.place.x();
    const double toY = question.to.place.y();
    std::int32_t isVisible = 0;
    std::int32_t count = question.sampleCount;
    SightAnswer answer;
    answer.profile.resize(spatial::maxProfileSamples);
    const LuErrorCode status = EngineBindings.luInterVisibility(
        &grid, question.resultsFile.c_str(), question.lineFile.c_str(), &fromX, &fromY, &question.from.height, &toX,
        &toY, &question.to.height, &question.curvature, grid.surface->zUnits, &isVisible, &answer.obstructionHeight,
        &answer.toChange, &answer.fromChange, &count, answer.profile.data());
    if (!succeeded(status)) return {};
    answer.isVisible = isVisible != 0;
    answer.profile.resize(count);
    return answer;
}

std::string NumberedTables::nextFile() {
    const std::string stem = privateFolder() + stem_;
    while (platform::fileExists(stem + std::to_string(number_) + ".tab")) ++number_;
    return stem + std::to_string(number_) + ".kvf";
}

void showSightTables(const SightQuestion& question) {
    if (!question.lineFile.empty()) {
        importTable(question.lineFile);
        addToFrontMap(HostTable::newest());
        changeTopLayer("Arrows On");
    }
    if (!question.resultsFile.empty()) {
        importTable(question.resultsFile);
        browseFindings(HostTable::newest());
    }
}

std::string writeStartWorkspace(const GridHeader& grid, const SightEnd& from, const SightEnd& to) {
    platform::IniFile workspace;
    const auto setPoint = [&](const std::string& name, const SightEnd& end) {
        constexpr int digits = 15;
        const double level = groundAt(grid, end.place) + end.height;
        workspace.setText("SceneProperties", name + 'X', platform::formatGeneral(end.place.x(), digits));
        workspace.setText("SceneProperties", name + 'Y', platform::formatGeneral(end.place.y(), digits));
        workspace.setText("SceneProperties", name + 'Z', platform::formatGeneral(level, digits));
    };
    workspace.setText("Terrascope Workspace", "Version", "1.0");
    setPoint("ViewToPoint", to);
    setPoint("ViewFromPoint", from);
    workspace.setText("Grid0", "GridFileName", platform::absolutePath(grid.gridPath));
    workspace.setInteger("Grid0", "SkirtHeight", 0);
    workspace.setInteger("Grid0", "ExaggerationMode", 1);

    platform::makeFolders(dataDirectory());
    std::string path = dataDirectory() + "luTsStart.tsw";
    workspace.write(path);
    return path;
}

}  // namespace gridman
