#include "platform/agreed_loss.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "platform/file_stamp.h"
#include "platform/path.h"

namespace platform {
namespace {

std::mutex agreedMutex;
std::vector<FileStamp> agreed;

}  // namespace

void agreeToLose(const std::string& path) {
    if (!fileExists(path) || isAgreedLoss(path)) return;
    const std::scoped_lock lock(agreedMutex);
    agreed.push_back(FileStamp::of(path));
}

bool isAgreedLoss(const std::string& path) {
    const std::scoped_lock lock(agreedMutex);
    return std::ranges::find(agreed, FileStamp::of(path)) != agreed.end();
}

}  // namespace platform
