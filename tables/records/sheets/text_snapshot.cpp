#include "tables/records/sheets/text_snapshot.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "platform/file.h"
#include "platform/file_stamp.h"

namespace tabrix {
namespace {

thread_local std::int64_t currentEnd = std::numeric_limits<std::int64_t>::max();

}  // namespace

TextSnapshot::TextSnapshot(const std::string& path)
    : path_(path),
      length_(static_cast<std::int64_t>(platform::FileStamp::of(path).size)),
      ends_(endsNow()),
      outerEnd_(std::exchange(currentEnd, length_)) {}

TextSnapshot::~TextSnapshot() {
    currentEnd = outerEnd_;
}

bool TextSnapshot::isKept() const {
    return endsNow() == ends_;
}

std::int64_t TextSnapshot::end() {
    return currentEnd;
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
