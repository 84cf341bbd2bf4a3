#include "tables/marked_text.h"

#include "platform/code_page.h"

namespace tabrix {
namespace {

/// The byte order mark, with which no text begins in any other set.
constexpr std::string_view mark = "\xEF\xBB\xBF";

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
