/*
 * Remembers which files may be lost and which names were chosen for new files, with one mutex for
 * both lists. An agreed file is known by its FileStamp alone, while a chosen name is kept under
 * its full path with the stamp and mark of that moment.
 */
#include "platform/agreed_loss.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/file_stamp.h"
#include "platform/path.h"

namespace platform {
namespace {

std::mutex agreedMutex;
std::vector<FileStamp> agreed;
std::map<std::string, std::pair<FileStamp, std::string>> chosen;

std::string fullNameOf(const std::string& path) {
    return absolutePath(resolvePath(path));
}

}  // namespace

void agreeToLose(const std::string& path) {
    // isAgreedLoss() locks the same mutex, which isn't recursive, so it has to be asked before the
    // lock is taken.
    if (!fileExists(path) || isAgreedLoss(path)) return;
    const std::scoped_lock lock(agreedMutex);
    agreed.push_back(FileStamp::of(path));
}

bool isAgreedLoss(const std::string& path) {
    const std::scoped_lock lock(agreedMutex);
    return std::ranges::find(agreed, FileStamp::of(path)) != agreed.end();
}

void noteChosenName(const std::string& path, const std::string& mark) {
    const std::string name = fullNameOf(path);
    const std::scoped_lock lock(agreedMutex);
    chosen[name] = {FileStamp::of(name), mark};
}

bool isTakenSinceChosen(const std::string& path, const std::string& mark) {
    const std::string name = fullNameOf(path);
    const std::scoped_lock lock(agreedMutex);
    // extract() removes the note, whatever the answer will be.
    const auto noted = chosen.extract(name);
    if (noted.empty() || !fileExists(name)) return false;
    const auto& [stamp, markThen] = noted.mapped();
    // A changed stamp is forgiven only when both marks are equal and not empty.
    return stamp != FileStamp::of(name) && (mark.empty() || mark != markThen);
}

}  // namespace platform
