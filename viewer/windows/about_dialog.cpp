#include "viewer/windows/about_dialog.h"

#include <QPushButton>

#include "about/banner.h"
#include "about/product_support.h"
#include "about/product_version.h"
#include "platform/module.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace viewer {

using namespace platform::ui;

CTSAboutDlg::CTSAboutDlg() : Form("About this Kestova Product") {
    auto* banner = new about::Banner;
    banner->setName("Terrascope");
    banner->setMinimumSize(500, 200);
    auto* title = control<QLabel>("ProductTitle", "Lumatra Terrascope");
    title->setFont(QFont("Arial", 12, QFont::Bold));
    auto* version = new QLabel(toQt(about::ProductVersion(platform::productVersion).line()));
    auto* support = control<QPushButton>("SupportButton", "&Tech Support");
    auto* system = control<QPushButton>("SystemButton", "&System Info");
    auto* copyright = control<QPushButton>("CopyrightButton", "Copy&right");
    auto* close = control<QPushButton>("CloseButton", "&Close");
    setContent(column({
        grow(banner),
        row({title, stretch(), version}),
        hint("Terrascope is part of Lumatra and may be used under the same terms."),
        buttonRow({close}, {support, system, copyright}),
    }));

    bind(support, [] { about::ShowHelpTopic(about::supportTopic); });
    bind(system, about::showSystemInformation);
    bind(copyright, [] { about::ShowHelpTopic(about::noticeTopic); });
    bindOk(close);
    close->setFocus();
}

}  // namespace viewer
