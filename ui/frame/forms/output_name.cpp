#include "ui/frame/forms/output_name.h"

#include <QLineEdit>
#include <algorithm>
#include <cctype>
#include <climits>
#include <vector>

#include "gridfile/format/grid_place.h"
#include "platform/agreed_loss.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "tables/files/strangers.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

OutputCheck refuse(OutputCheck reason, const char* message, const std::string& file = {}) {
    notice(message, platform::ui::toQt(file));
    return reason;
}

/// The host would not be told a control character, and would open another file.
bool hasIllegalCharacter(const std::string& path) {
    return platform::fileNameOf(path).find_first_of(R"(\*?"<>|)") != std::string::npos ||
           std::ranges::any_of(path, [](unsigned char c) { return std::iscntrl(c) != 0; });
}

/// " wells .tab" is meant as "wells.tab", and has to be asked about as that.
std::string withoutStrayBlanks(const std::string& path) {
    const platform::PathParts parts = platform::splitPath(path);
    return parts.folder + std::string(platform::trimmed(parts.stem)) + std::string(platform::trimmed(parts.extension));
}

std::vector<std::string> gridFilesOf(const std::string& tablePath) {
    return {platform::replaceExtension(tablePath, ".grd"), platform::replaceExtension(tablePath, ".grc")};
}

/// The files that would be replaced or removed.
std::vector<std::string> filesAtStake(const std::string& path, TableOf table) {
    const bool isTable = platform::hasExtension(path, ".tab");
    if (isTable && table == TableOf::Grid) return gridfile::filesInPlaceOfGrid(path);
    std::vector<std::string> files = isTable ? tabrix::strangersBeside(path) : std::vector<std::string>();
    files.insert(files.begin(), platform::resolvePath(path));
    if (platform::hasExtension(path, ".drp"))
        files.push_back(platform::resolvePath(platform::replaceExtension(path, ".bmp")));
    std::erase_if(files, [](const std::string& file) { return !platform::fileExists(file); });
    return files;
}

/// Records hold the paths of tables in fields of fixed size, and a file waits beside its place under a longer name.
bool isTooLong(const std::string& path) {
    constexpr std::size_t longestName = NAME_MAX - std::string_view(".~new").size();
    const std::size_t room = platform::hasExtension(path, ".tab") ? gridfile::pathBufferSize : PATH_MAX;
    return path.size() >= room || platform::fileNameOf(path).size() > longestName;
}

bool belongsToOpenGrid(const std::string& path) {
    const auto owns = [&path](const GridHeader* grid) {
        return namesSameFile(path, grid->gridPath) || namesSameFile(path, grid->tablePath);
    };
    return std::ranges::any_of(openGrids().all(), owns) || std::ranges::any_of(gateGrids(), owns);
}

/// Asks about all the files at once. Tools replace a stranger's file only when this was done.
bool mayReplace(const std::vector<std::string>& files) {
    if (files.empty()) return true;
    QStringList names;
    for (const std::string& file : files) names << platform::ui::toQt(file);
    if (!ask("Do you want to overwrite the existing File? ", names.join('\n'))) return false;
    std::ranges::for_each(files, platform::agreeToLose);
    return true;
}

constexpr const char* tableFilter = "Kestova Tables (*.tab)|*.tab";

std::optional<std::string> askForName(const std::string& proposed, const QString& title, const QString& filter,
                                      const std::string& extension) {
    const std::string folder = platform::folderOf(proposed);
    const std::optional<std::string> chosen = platform::ui::chooseFileToSave({
        .title = TranslateText(title),
        .filter = TranslateText(filter),
        .defaultExtension = extension,
        .folder = platform::folderExists(folder) ? folder : LastOutputDirectory,
        .name = platform::fileNameOf(proposed),
    });
    if (!chosen) return {};
    rememberDirectoryOf(*chosen);
    return platform::replaceExtension(*chosen, "." + extension);
}

}  // namespace

OutputCheck CheckOutputFileName(std::string& name, std::string_view extension, TableOf table) {
    name = withoutStrayBlanks(name);
    platform::settleFiles(name);
    if (platform::splitPath(name).stem.empty()) return refuse(OutputCheck::NoName, "No output filename");
    if (hasIllegalCharacter(name)) return refuse(OutputCheck::IllegalCharacter, "Illegal character in filename");
    const std::string folder = platform::folderOf(name);
    if (folder.empty() || !platform::folderExists(platform::resolvePath(folder))) {
        return refuse(OutputCheck::NoDirectory, "Output directory does not exist", folder);
    }
    rememberDirectoryOf(name);
    if (extension.starts_with('.')) extension.remove_prefix(1);
    if (!extension.empty()) name = platform::replaceExtension(name, std::string(".").append(extension));

    if (isTooLong(name)) {
        return refuse(OutputCheck::TooLong, "The path is too long. Please choose a shorter name or another folder.",
                      name);
    }

    const bool isOfOpenGrid = belongsToOpenGrid(name) || (platform::hasExtension(name, ".tab") &&
                                                          std::ranges::any_of(gridFilesOf(name), belongsToOpenGrid));
    if (findHostTable(name) || isOfOpenGrid) {
        return refuse(OutputCheck::InUse, "A table using that filename is already open", name);
    }
    return mayReplace(filesAtStake(name, table)) ? OutputCheck::Usable : OutputCheck::NotToBeOverwritten;
}

void ChooseOutputTableName(QLineEdit* edit, const QString& title) {
    chooseOutputName(edit, title, tableFilter, "tab");
}

void chooseOutputName(QLineEdit* edit, const QString& title, const QString& filter, const std::string& extension) {
    const std::optional<std::string> chosen = askForName(platform::ui::toUtf8(edit->text()), title, filter, extension);
    if (chosen) edit->setText(platform::ui::toQt(*chosen));
}

std::optional<std::string> chooseOutputTable(const std::string& proposed, const QString& title, TableOf table) {
    std::optional<std::string> name = proposed;
    do {
        name = askForName(*name, title, tableFilter, "tab");
    } while (name && CheckOutputFileName(*name, "tab", table) != OutputCheck::Usable);
    return name;
}

}  // namespace gridman
