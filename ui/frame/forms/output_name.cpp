#include "ui/frame/forms/output_name.h"

#include <QLineEdit>
#include <algorithm>
#include <cctype>
#include <vector>

#include "platform/file_set.h"
#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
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

/// A table may stand for a grid, whose file is then replaced with it; so is the picture of a drape.
std::vector<std::string> filesAtStake(const std::string& path) {
    if (platform::hasExtension(path, ".drp")) return {path, platform::replaceExtension(path, ".bmp")};
    if (!platform::hasExtension(path, ".tab")) return {path};
    return {path, platform::replaceExtension(path, ".grd"), platform::replaceExtension(path, ".grc")};
}

bool belongsToOpenGrid(const std::string& path) {
    const auto owns = [&path](const GridHeader* grid) {
        return namesSameFile(path, grid->gridPath) || namesSameFile(path, grid->tablePath);
    };
    return std::ranges::any_of(openGrids().all(), owns) || std::ranges::any_of(gateGrids(), owns);
}

bool exists(const std::string& path) {
    return platform::fileExists(platform::resolvePath(path));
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

OutputCheck CheckOutputFileName(std::string& name, std::string_view extension) {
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

    const std::vector<std::string> files = filesAtStake(name);
    if (findHostTable(name) || std::ranges::any_of(files, belongsToOpenGrid)) {
        return refuse(OutputCheck::InUse, "A table using that filename is already open", name);
    }
    const auto older = std::ranges::find_if(files, exists);
    const bool mayWrite =
        older == files.end() || ask("Do you want to overwrite the existing File? ", platform::ui::toQt(*older));
    return mayWrite ? OutputCheck::Usable : OutputCheck::NotToBeOverwritten;
}

void ChooseOutputTableName(QLineEdit* edit, const QString& title) {
    chooseOutputName(edit, title, tableFilter, "tab");
}

void chooseOutputName(QLineEdit* edit, const QString& title, const QString& filter, const std::string& extension) {
    const std::optional<std::string> chosen = askForName(platform::ui::toUtf8(edit->text()), title, filter, extension);
    if (chosen) edit->setText(platform::ui::toQt(*chosen));
}

std::optional<std::string> chooseOutputTable(const std::string& proposed, const QString& title) {
    std::optional<std::string> name = proposed;
    do {
        name = askForName(*name, title, tableFilter, "tab");
    } while (name && CheckOutputFileName(*name, "tab") != OutputCheck::Usable);
    return name;
}

}  // namespace gridman
