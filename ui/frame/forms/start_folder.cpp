#include "ui/frame/forms/start_folder.h"

#include "platform/path.h"
#include "platform/ui/last_choice.h"
#include "ui/frame/session/session.h"

namespace gridman {

std::string startFolder(const std::string& file) {
    return file.empty() || hasChosenDirectory() ? LastOutputDirectory : platform::folderOf(file);
}

std::string folderToReadFrom(const std::string& file) {
    // Where the host opens tables it keeps the folder in the same setting as we do.
    const std::string last = platform::ui::lastChoice(platform::ui::folderChoice);
    return last != LastOutputDirectory && platform::folderExists(last) ? last : startFolder(file);
}

}  // namespace gridman
