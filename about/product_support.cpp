/*
 * Finds the help and the system information tool through settings under the machine's registry
 * root, and opens them. The help functions choose a folder, hand file and topic to openHelp and
 * return its answer. The tool is searched for, checked to exist and then started, with a message
 * to the user where a step fails.
 */
#include "about/product_support.h"

#include <optional>

#include "about/product_version.h"
#include "platform/path.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "platform/ui/app.h"

namespace about {
namespace {

using namespace platform::ui;

const std::string productKey = R"(software\Kestova\Kestova\lumatra)";

std::string machineSetting(const std::string& keyName, const char* name) {
    // A missing key and a missing value both come back as empty text, so callers test for empty
    // only.
    const auto key = platform::RegKey::open(platform::RegRoot::Machine, keyName);
    return key ? key->text(name).value_or("") : "";
}

void warn(const char* text) {
    messageBox({.text = text, .kind = MessageKind::Warning});
}

std::optional<std::string> findSystemInformationTool() {
    std::string path = machineSetting(R"(Software\Microsoft\Shared Tools\MSInfo)", "Path");
    if (path.empty()) {
        const std::string folder = machineSetting(R"(Software\Microsoft\Shared Tools Location)", "MSInfo");
        if (folder.empty()) {
            messageBox({.text = "System Information not found"});
            // The caller still adds its own warning, so the user sees two messages in this case.
            return {};
        }
        // The folder is joined as it stands, so the setting must end in a separator.
        path = folder + "MSInfo32.exe";
    }
    path = platform::resolvePath(path);
    return platform::fileExists(path) ? std::optional(path) : std::nullopt;
}

}  // namespace

bool ShowHelpTopic(int topic) {
    const std::string folder = machineSetting(productKey + '\\' + ProductVersion::ofLoadedApi().digits, "PATH");
    return openHelp((folder.empty() ? platform::applicationFolder() : folder) + "lu.chm", topic);
}

bool ShowDialogHelp(int topic) {
    const std::string file = machineSetting(productKey, "HELP");
    const std::string folder = machineSetting(productKey, "HELPDIR");
    if (file.empty() || folder.empty()) return ShowHelpTopic(topic);
    return openHelp(platform::programFolder() + folder + '/' + file, topic);
}

void showSystemInformation() {
    const std::optional<std::string> tool = findSystemInformationTool();
    if (!tool) return warn(R"("MsInfo32.exe" cannot be found !)");
    if (!platform::startProgram(*tool)) warn(R"(Error Executing "MsInfo32.exe" !)");
}

}  // namespace about
