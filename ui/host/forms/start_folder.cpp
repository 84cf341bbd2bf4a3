#include "ui/host/forms/start_folder.h"

#include "platform/path.h"
#include "ui/host/session/session.h"

namespace gridman {

std::string startFolder(const std::string& file) {
    preferDataDirectory();
    const bool hasNoBetter = LastOutputDirectory == ApplicationDirectory && !file.empty();
    return hasNoBetter ? platform::folderOf(file) : LastOutputDirectory;
}

}  // namespace gridman
