#include <QLabel>
#include <QPushButton>
#include <optional>

#include "about/banner.h"
#include "about/luGui.h"
#include "about/product_version.h"
#include "platform/path.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "platform/ui/app.h"
#include "platform/ui/form.h"
#include "platform/ui/layout.h"

namespace about {
namespace {

using namespace platform::ui;

constexpr int supportTopic = 5137;
constexpr int noticeTopic = 9473;

std::string machineSetting(const std::string& keyName, const char* name) {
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
            return {};
        }
        path = folder + "MSInfo32.exe";
    }
    path = platform::resolvePath(path);
    return platform::fileExists(path) ? std::optional(path) : std::nullopt;
}

void showSystemInformation() {
    const std::optional<std::string> tool = findSystemInformationTool();
    if (!tool) return warn(R"("MsInfo32.exe" cannot be found !)");
    if (!platform::startProgram(*tool)) warn(R"(Error Executing "MsInfo32.exe" !)");
}

class CLUAboutDlg : public Form {
public:
    CLUAboutDlg() : Form("About Lumatra") {
        layOut();
        bind(SupportButton, [this] { showTopic(supportTopic); });
        bind(SystemButton, showSystemInformation);
        bind(NoticeButton, [this] { showTopic(noticeTopic); });
        bindOk(CloseButton);
        CloseButton->setFocus();
    }

private:
    void layOut() {
        auto* banner = new Banner;
        banner->setMinimumSize(500, 200);
        auto* versionLine = control<QLabel>(
            "VersionLine", toQt(version_.line() + (version_.build.empty() ? "" : ", build " + version_.build)));
        QFont bold = versionLine->font();
        bold.setBold(true);
        versionLine->setFont(bold);
        versionLine->setTextInteractionFlags(Qt::TextSelectableByMouse);
        setContent(column({
            grow(banner),
            row({versionLine, stretch(), new QLabel(purpose)}),
            buttonRow({CloseButton}, {SupportButton, SystemButton, NoticeButton}),
        }));
    }

    void showTopic(int topic) const {
        const std::string folder = machineSetting(R"(software\Kestova\Kestova\lumatra\)" + version_.digits, "PATH");
        if (!folder.empty()) openHelp(folder + "LU.chm", topic);
    }

    const ProductVersion version_ = ProductVersion::ofLoadedApi();
    QPushButton* SupportButton = control<QPushButton>("SupportButton", "&Technical support");
    QPushButton* SystemButton = control<QPushButton>("SystemButton", "&System information");
    QPushButton* NoticeButton = control<QPushButton>("NoticeButton", "&Notice");
    QPushButton* CloseButton = control<QPushButton>("CloseButton", "Close");
};

}  // namespace

void luAboutDialog(std::int32_t parent) {
    CLUAboutDlg().showModal(windowOfToken(parent));
}

}  // namespace about
