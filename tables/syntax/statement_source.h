#pragma once

#include <cstddef>
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "tables/text/charset.h"

namespace tabrix {

/// Ctrl-Z, with which old programs end a text.
inline constexpr char endOfText = 26;

/// The whole of a file of statements. Throws for what is no regular file or is too large to be one.
std::string readStatementFile(const std::string& path);

/// Takes the first line off `text` and returns it without its line end, which is CR LF, LF or CR.
std::string_view takeLine(std::string_view& text);

/// The lines of a file of statements and of the files it includes, with the names defined in them.
class StatementSource {
public:
    StatementSource(std::string_view text, const std::string& path, CharsetId charset);

    /// The next line that holds statements; nothing at the end.
    std::optional<std::string_view> nextLine();
    /// What is unread of the current file.
    std::string_view rest() const { return files_.empty() ? std::string_view() : files_.back().rest; }

    /// Goes on in the file `name`, found beside the current file or the program.
    void include(std::string_view name);

    /// Defines a name that stands for a text; false when it is defined already.
    bool define(std::string_view name, std::string_view replacement);
    const std::string* replacementOf(std::string_view name) const;

private:
    struct IncludeFrame {
        std::string path;
        std::string_view rest;
    };

    CharsetId charset_;
    std::vector<IncludeFrame> files_;  ///< The current file is the last.
    std::deque<std::string> includedTexts_;
    std::size_t includedBytes_ = 0;
    std::unordered_map<std::string, std::string> defines_;  ///< By upper-case name.
};

}  // namespace tabrix
