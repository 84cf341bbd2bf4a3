#include "tables/records/sheets/text_snapshot.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "platform/file.h"
#include "platform/file_stamp.h"
#include "platform/path.h"

namespace tabrix {
namespace {

thread_local const TextSnapshot* current = nullptr;

}  // namespace

TextSnapshot::TextSnapshot(const std::string& path)
    : path_(path),
      length_(static_cast<std::int64_t>(platform::FileStamp::of(path).size)),
      ends_(endsNow()),
      outer_(std::exchange(current, this)) {}

TextSnapshot::~TextSnapshot() {
    current = outer_;
}

bool TextSnapshot::isKept() const {
    return endsNow() == ends_;
}

std::int64_t TextSnapshot::endOf(const std::string& path) {
    const TextSnapshot* snapshot = current;
    while (snapshot && !platform::isSameFile(snapshot->path_, path)) snapshot = snapshot->outer_;
    return snapshot ? snapshot->length_ : std::numeric_limits<std::int64_t>::max();
}

/// What stands now where the text began and ended.
std::string TextSnapshot::endsNow() const {
    constexpr std::int64_t compared = 4096;
    const std::int64_t size = std::min(length_, compared);
    std::string ends(2 * size, '\0');
    try {
        const platform::File file(path_, platform::OpenMode::Read);
        file.readAt(0, ends.data(), size);
        file.readAt(length_ - size, &ends[size], size);
        return ends;
    } catch (const platform::FileError&) {
        return {};  // cut short meanwhile
    }
}

}  // namespace tabrix
