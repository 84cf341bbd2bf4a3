#include "ui/manager/content_search.h"

#include <algorithm>

#include "platform/file.h"
#include "platform/text.h"

namespace gridman {
namespace {

constexpr std::size_t blockSize = 30000;

/// The first and the last byte of `bytes` count only as the neighbours of a find.
bool holds(std::string_view bytes, std::string_view text, TextPlace place) {
    using namespace std::string_view_literals;
    const auto isOneOf = [](char c, std::string_view set) { return set.find(c) != std::string_view::npos; };
    for (std::size_t at = bytes.find(text, 1); at != std::string_view::npos; at = bytes.find(text, at + 1)) {
        if (at + text.size() >= bytes.size()) break;
        const bool mayBegin = place == sst_Normal || place == sst_Suffix || isOneOf(bytes[at - 1], " \0"sv);
        const bool mayEnd = place == sst_Normal || place == sst_Prefix || isOneOf(bytes[at + text.size()], " ,.\0"sv);
        if (mayBegin && mayEnd) return true;
    }
    return false;
}

}  // namespace

bool ContentSearch::accepts(const std::string& path) const {
    const auto folded = [this](std::string_view text) {
        return CaseSense ? std::string(text) : platform::upperAscii(text);
    };
    std::vector<std::string> missing;
    std::size_t longest = 0;
    for (const std::string& text : SearchStrings) {
        missing.push_back(folded(text));
        longest = std::max(longest, text.size());
    }
    const auto isFound = [&] { return SearchType == st_And ? missing.empty() : missing.size() < SearchStrings.size(); };

    platform::File file(path, platform::OpenMode::Read);
    std::string block(blockSize, '\0');
    std::string bytes(1, '\0');
    for (bool isLast = false; !isLast && !isFound();) {
        const std::size_t size = file.readSome(block.data(), blockSize);
        isLast = size < blockSize;
        bytes += folded({block.data(), size});
        if (isLast) bytes += '\0';
        std::erase_if(missing, [&](const std::string& text) {
            if (OnBeforeBufferScan) OnBeforeBufferScan();
            const bool isHeld = holds(bytes, text, SearchStringType);
            if (OnAfterBufferScan) OnAfterBufferScan();
            return isHeld;
        });
        // What a find that reaches into the next block needs of this one, with the byte before it.
        bytes.erase(0, bytes.size() - std::min(bytes.size(), longest + 1));
    }
    return isFound() != (SearchType == st_Not);
}

}  // namespace gridman
