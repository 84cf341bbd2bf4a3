#include "tables/files/text_lines.h"

#include <algorithm>

#include "tables/reading_watch.h"

namespace tabrix {
namespace {

constexpr std::size_t bufferBytes = std::size_t{64} * 1024;
constexpr char controlZ = '\x1A';

/// A line is searched in pieces, so that the search for a line end that the file doesn't use stays short.
constexpr std::size_t pieceBytes = 256;

/// Up to the first LF or CR, or all of the text.
std::size_t lineLength(std::string_view text) {
    text = text.substr(0, text.find('\n'));
    return std::min(text.find('\r'), text.size());
}

}  // namespace

void LineReader::seek(std::int64_t offset) {
    buffer_.clear();
    bufferStart_ = offset;
    next_ = 0;
}

bool LineReader::hasBytes() {
    if (next_ < buffer_.size()) return true;
    seek(position());
    // One byte more than is kept tells whether the last byte kept is the file's last.
    buffer_.resize(bufferBytes + 1);
    const std::int64_t got = ReadAt(file_, bufferStart_, buffer_.data(), buffer_.size());
    failed_ = got < 0 || !ReadingWatch::goesOnAfter(got);
    buffer_.resize(failed_ ? 0 : static_cast<std::size_t>(got));
    if (buffer_.size() > bufferBytes || buffer_.ends_with(controlZ)) buffer_.pop_back();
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
    return !failed_;
}

bool LineWriter::WriteFileText(std::string_view text) {
    std::string bytes;
    for (const char byte : ConvertStringCharset(text, given_, charset_)) {
        bytes += byte == '\n' ? GetCharsetLineEnd(charset_) : std::string_view(&byte, 1);
    }
    if (!WriteAt(file_, position_, bytes.data(), bytes.size())) return false;
    position_ += std::ssize(bytes);
    return true;
}

}  // namespace tabrix
