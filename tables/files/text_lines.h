#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/files/file_id.h"
#include "tables/text/charset.h"

namespace tabrix LU_DOOR {

/// Reads an open file as lines of any length that end in LF, CR or CR LF. A Ctrl-Z that is the file's last byte is
/// no part of its text. Reading fails with 386.
class LineReader {
public:
    /// Lines are converted from the file's set to `wanted`.
    LineReader(const FileId& file, CharsetId charset, CharsetId wanted = CurrentCharset())
        : file_(file), charset_(charset), wanted_(wanted) {}

    /// The next line without its end; false behind the last.
    bool ReadFileLine(std::string& line);
    /// False while no double quote was met: then no line needs a search for one.
    bool hasMetQuote() const { return hasMetQuote_; }

    /// The offset of the next line; behind the last, where the text ends.
    std::int64_t position() const { return bufferStart_ + static_cast<std::int64_t>(next_); }
    /// Moves to an offset and forgets what was read ahead, which the file may no longer hold. Who needs only so many
    /// bytes from there may say so: no more are read at first.
    void seek(std::int64_t offset, std::int64_t bytesNeeded = mostBytesAhead);

private:
    static constexpr std::int64_t mostBytesAhead = 64 * 1024;

    bool hasBytes() { return next_ < buffer_.size() || readAhead(); }
    bool readAhead();

    const FileId& file_;
    CharsetId charset_;
    CharsetId wanted_;
    std::string buffer_;
    std::int64_t bufferStart_ = 0;
    std::size_t next_ = 0;
    std::int64_t bytesAhead_ = mostBytesAhead;
    bool hasMetQuote_ = false;
};

/// Writes texts into an open file in its character set, each line feed as that set's line end.
class LineWriter {
public:
    LineWriter(FileId& file, std::int64_t offset, CharsetId charset, CharsetId given = CurrentCharset())
        : file_(file), position_(offset), charset_(charset), given_(given) {}

    /// Writes the text at once, in one write. After a failure (881) the position is where it was.
    void WriteFileText(std::string_view text);
    std::int64_t position() const { return position_; }

private:
    FileId& file_;
    std::int64_t position_;
    CharsetId charset_;
    CharsetId given_;
};

}  // namespace tabrix
