#pragma once

#include <cstdint>
#include <string>

namespace tabrix {

/// A text as it is at some moment, to which another program may go on adding lines. While the snapshot lives, this
/// thread counts only the lines that the text had then, so that whatever is found out about them, one pass after the
/// other, is true of all.
class TextSnapshot {
public:
    explicit TextSnapshot(const std::string& path);
    TextSnapshot(const TextSnapshot&) = delete;
    TextSnapshot& operator=(const TextSnapshot&) = delete;
    ~TextSnapshot();

    /// Whether the file still begins with that text. Of a long one the first and the last bytes are compared.
    bool isKept() const;

    /// Up to where a text is to be counted: others may be read meanwhile, as while a progress window lives.
    static std::int64_t endOf(const std::string& path);

private:
    std::string endsNow() const;

    std::string path_;
    std::int64_t length_;
    std::string ends_;
    const TextSnapshot* outer_;
};

}  // namespace tabrix
