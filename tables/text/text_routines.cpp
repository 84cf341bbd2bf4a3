#include "tables/text/text_routines.h"

#include <algorithm>

#include "tables/text/charset.h"

namespace tabrix {
namespace {

constexpr char quote = '"';

}  // namespace

std::string QuoteText(std::string_view text) {
    std::string quoted;
    AppendQuotedText(quoted, text);
    return quoted;
}

void AppendQuotedText(std::string& out, std::string_view text) {
    out += quote;
    for (auto at = text.find(quote); at != std::string_view::npos; at = text.find(quote)) {
        out += text.substr(0, at + 1);
        out += quote;
        text.remove_prefix(at + 1);
    }
    out += text;
    out += quote;
}

std::string UnquoteText(std::string_view text) {
    if (!text.starts_with(quote)) return std::string(text);
    std::string plain;
    for (std::size_t at = 1; at < text.size(); ++at) {
        if (text[at] == quote) {
            ++at;
            if (at == text.size() || text[at] != quote) break;
        }
        plain += text[at];
    }
    return plain;
}

void CopyStringBounded(char* target, std::string_view source, std::size_t size) {
    if (size == 0) return;
    const std::string_view kept = CutText(source, size - 1);
    std::fill(std::copy(kept.begin(), kept.end(), target), target + size, '\0');
}

}  // namespace tabrix
