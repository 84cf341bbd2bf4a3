#include "ui/frame/forms/start_folder.h"

#include "platform/path.h"
#include "ui/frame/session/session.h"

namespace gridman {

std::string startFolder(const std::string& file) {
    return file.empty() || hasChosenDirectory() ? LastOutputDirectory : platform::folderOf(file);
}

}  // namespace gridman
