#include "viewer/windows/bmp_tab_dialog.h"

#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"

namespace viewer {
namespace {

using namespace platform;
using namespace platform::ui;

std::string proposedName(const std::string& documentPath) {
    for (const char* extension : {".bmp", ".tab", ".grd"}) {
        if (hasExtension(documentPath, extension)) return splitPath(documentPath).stem + ".bmp";
    }
    return fileNameOf(documentPath) + ".bmp";
}

bool mayWrite(const std::string& path) {
    const std::string picture = replaceExtension(path, ".bmp");
    const std::string table = replaceExtension(path, ".tab");
    if (!fileExists(resolvePath(picture)) && !fileExists(resolvePath(table))) return true;
    const std::string question =
        formatInserts("%1 or %2 exists; replace it/them?", {fileNameOf(picture), fileNameOf(table)});
    return messageBox({.text = toQt(question),
                       .caption = "Confirm File Replace",
                       .kind = MessageKind::Confirmation,
                       .buttons = {MessageButton::Yes, MessageButton::No},
                       .defaultButton = MessageButton::No,
                       .cancelButton = MessageButton::No}) == ModalResult::Yes;
}

}  // namespace

CBmpTabDlg::CBmpTabDlg(const std::string& documentPath, const std::string& folder, QWidget* parent)
    : QFileDialog(parent, {}, toQt(folder), "BMP Files (*.bmp)") {
    setOptions(DontUseNativeDialog | DontConfirmOverwrite);  // the desktop's own cannot be kept open
    setAcceptMode(AcceptSave);
    setDefaultSuffix("bmp");
    if (!documentPath.empty()) selectFile(toQt(proposedName(documentPath)));
}

std::string CBmpTabDlg::GetPathName() const {
    return toUtf8(selectedFiles().value(0));
}

void CBmpTabDlg::done(int result) {
    if (result != Accepted || mayWrite(GetPathName())) QFileDialog::done(result);
}

}  // namespace viewer
