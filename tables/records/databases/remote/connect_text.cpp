#include "tables/records/databases/remote/connect_text.h"

#include <algorithm>

#include "platform/text.h"

namespace tabrix {
namespace {

constexpr std::size_t npos = std::string_view::npos;
constexpr std::string_view droppedKeys[] = {"PWD", "UPWD", "PASSWORD", "DLG", "SCROLL"};

/// Of the quotes or braces that the text begins with; 0 when it begins with none, or they are never closed. A quote
/// further on, as in a name like O'Neill, opens nothing: it would hide a password behind it.
std::size_t quotedLength(std::string_view text) {
    if (text.find_first_of("\"'`{") != 0) return 0;
    const char closing = text.front() == '{' ? '}' : text.front();
    std::size_t end = 0;
    do {
        end = text.find(closing, end + 1);
        if (end == npos) return 0;
    } while (++end < text.size() && text[end] == closing);
    return end;
}

/// Takes the text up to one of the signs off the front, and leaves that sign.
std::string_view takePiece(std::string_view& text, std::string_view signs) {
    text = platform::trimmed(text);
    const std::string_view piece = text.substr(0, text.find_first_of(signs, quotedLength(text)));
    text.remove_prefix(piece.size());
    return platform::trimmed(piece);
}

}  // namespace

std::string normalisedConnectText(std::string_view text) {
    std::string normalised;
    while (!text.empty()) {
        const std::string_view key = takePiece(text, "=;");
        if (text.starts_with('=')) text.remove_prefix(1);
        const std::string_view value = takePiece(text, ";");
        if (!text.empty()) text.remove_prefix(1);

        const auto isKey = [&](std::string_view dropped) { return platform::equalsNoCase(key, dropped); };
        if (key.empty() || std::ranges::any_of(droppedKeys, isKey)) continue;
        normalised.append(normalised.empty() ? "" : ";").append(key).append("=").append(value);
    }
    return normalised;
}

}  // namespace tabrix
