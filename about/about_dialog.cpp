/*
 * Builds the about box and runs it until the user closes it. The members read the API's version
 * and make the buttons first; then the constructor arranges them and ties them to the help topics,
 * the system information and closing. The box lives on the stack of luAboutDialog, so each call
 * reads the version afresh.
 */
#include <QLabel>
#include <QPushButton>

#include "about/banner.h"
#include "about/luGui.h"
#include "about/product_support.h"
#include "about/product_version.h"
#include "platform/ui/app.h"
#include "platform/ui/form.h"
#include "platform/ui/layout.h"

namespace about {
namespace {

using namespace platform::ui;

class CLUAboutDlg : public Form {
public:
    CLUAboutDlg() : Form("About Lumatra") {
        layOut();
        bind(SupportButton, [] { ShowHelpTopic(supportTopic); });
        bind(SystemButton, showSystemInformation);
        bind(NoticeButton, [] { ShowHelpTopic(noticeTopic); });
        bindOk(CloseButton);
        CloseButton->setFocus();
    }

private:
    void layOut() {
        auto* banner = new Banner;
        banner->setMinimumSize(500, 200);
        // The build is added only when the version text had one: "Version 3.5, build 31" with it,
        // plain "Version 0.0" while the API isn't loaded.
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

    // Initialised before the constructor's body runs, because layOut reads the version and places
    // the buttons.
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
