#include "tables/files/text_lines.h"

#include <algorithm>
#include <utility>

#include "tables/reading_watch.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr char controlZ = '\x1A';

/// A line is searched in pieces, so that the search for a line end that the file doesn't use stays short.
constexpr std::size_t pieceBytes = 256;

/// Up to the first LF or CR, or all of the text.
std::size_t lineLength(std::string_view text) {
    text = text.substr(0, text.find('\n'));
    return std::min(text.find('\r'), text.size());
}

}  // namespace

void LineReader::seek(std::int64_t offset, std::int64_t bytesNeeded) {
    bytesAhead_ = std::clamp<std::int64_t>(bytesNeeded, 1, mostBytesAhead);
    buffer_.clear();
    bufferStart_ = offset;
    next_ = 0;
}

bool LineReader::readAhead() {
    const auto kept = static_cast<std::size_t>(bytesAhead_);
    seek(position());
    // Without bytes until they are read. One more than is kept tells whether the last one kept is the file's last.
    std::string bytes = std::exchange(buffer_, {});
    bytes.resize(kept + 1);
    bytes.resize(ReadAt(file_, bufferStart_, bytes.data(), bytes.size()));
    if (!ReadingWatch::goesOnAfter(std::ssize(bytes))) file_.refuse(error::dataAccessFailed);
    if (bytes.size() > kept || bytes.ends_with(controlZ)) bytes.pop_back();
    buffer_ = std::move(bytes);
    hasMetQuote_ = hasMetQuote_ || buffer_.find('"') != std::string::npos;
    return !buffer_.empty();
}

bool LineReader::ReadFileLine(std::string& line) {
    line.clear();
    if (!hasBytes()) return false;
    do {
        const std::string_view unread = std::string_view(buffer_).substr(next_, pieceBytes);
        const std::size_t length = lineLength(unread);
        line += unread.substr(0, length);
        next_ += length;
        if (length < unread.size()) {
            if (buffer_[next_++] == '\r' && hasBytes() && buffer_[next_] == '\n') ++next_;
            break;
        }
    } while (hasBytes());
    ConvertStringInPlace(line, charset_, wanted_);
    return true;
}

void LineWriter::WriteFileText(std::string_view text) {
    std::string bytes;
    for (const char byte : ConvertStringCharset(text, given_, charset_)) {
        bytes += byte == '\n' ? GetCharsetLineEnd(charset_) : std::string_view(&byte, 1);
    }
    WriteAt(file_, position_, bytes.data(), bytes.size());
    position_ += std::ssize(bytes);
}

}  // namespace tabrix
