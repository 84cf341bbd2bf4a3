#include "ui/frame/forms/start_folder.h"

#include <QDir>

#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/frame/session/session.h"

namespace gridman {

std::string startFolder(const std::string& file) {
    preferDataDirectory();
    // A session begins in the user's home folder.
    const bool hasNoBetter =
        !file.empty() && platform::isSameFile(LastOutputDirectory, platform::ui::toUtf8(QDir::homePath()));
    return hasNoBetter ? platform::folderOf(file) : LastOutputDirectory;
}

}  // namespace gridman
