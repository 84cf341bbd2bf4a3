/*
 * Reads a file line by line through a buffer of 64 KiB and treats a Ctrl-Z as the end of the text.
 * readLine() takes from the buffer and calls refill() when it is used up, so a line may span
 * several fills.
 */
#include "platform/file.h"

namespace platform {
namespace {

constexpr std::size_t bufferSize = 64 * 1024;
constexpr char endOfText = '\x1A';

}  // namespace

TextFile::TextFile(std::string_view path) : file_(path, OpenMode::Read) {}

bool TextFile::readLine(std::string& line) {
    line.clear();
    bool found = false;
    while (next_ < buffer_.size() || refill()) {
        found = true;
        const std::size_t lineEnd = buffer_.find('\n', next_);
        // Without a line feed the count is huge, and append() takes just what is left.
        line.append(buffer_, next_, lineEnd - next_);
        next_ = lineEnd == std::string::npos ? buffer_.size() : lineEnd + 1;
        if (lineEnd != std::string::npos) break;
    }
    // Done after the loop, since "\r" and "\n" may fall into different fills.
    if (line.ends_with('\r')) line.pop_back();
    return found;
}

void TextFile::seek(std::uint64_t offset) {
    buffer_.clear();
    next_ = 0;
    file_.seek(offset);
}

bool TextFile::refill() {
    const std::uint64_t start = file_.position();
    buffer_.resize(bufferSize);
    buffer_.resize(file_.readSome(buffer_.data(), bufferSize));
    // The position stays on a Ctrl-Z, so every later refill finds nothing.
    if (const std::size_t end = buffer_.find(endOfText); end != std::string::npos) buffer_.resize(end);
    file_.seek(start + buffer_.size());
    next_ = 0;
    return !buffer_.empty();
}

}  // namespace platform
