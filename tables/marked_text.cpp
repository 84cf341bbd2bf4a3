#include "tables/marked_text.h"

#include "platform/code_page.h"

namespace tabrix {
namespace {

/// The escape sequence with which a text changes to UTF-8 by ISO 2022. Files don't hold it, unlike byte order marks.
constexpr std::string_view mark = "\x1B%G";

}  // namespace

std::string textForTable(std::string_view utf8, CharsetId charset) {
    if (auto text = Utf8ToCharsetText(utf8, charset)) return *std::move(text);
    // Bytes that nobody can read stay as they are.
    return (platform::isUtf8(utf8) ? std::string(mark) : std::string()).append(utf8);
}

std::optional<std::string_view> markedUtf8(std::string_view text) {
    if (!text.starts_with(mark) || !platform::isUtf8(text)) return std::nullopt;
    return text.substr(mark.size());
}

}  // namespace tabrix
