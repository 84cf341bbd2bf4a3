#include "tables/definition/metadata_block.h"

#include <optional>

#include "platform/text.h"
#include "tables/syntax/statement_source.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::string_view beginWord = "begin_metadata";
constexpr std::string_view endWord = "end_metadata";
constexpr std::string_view continuationMark = "\\+";
/// A value goes onto a line of its own when its key's line would reach this length.
constexpr std::size_t lineLimit = 256;
constexpr std::size_t linePunctuation = 7;

std::string_view takeFilledLine(std::string_view& text) {
    std::string_view line;
    while (line.empty() && !text.empty()) line = platform::trimmed(takeLine(text));
    return line;
}

/// Other writers leave the quotes in a value as they are, so only doubled ones count once.
std::string undoubleQuotes(std::string_view text) {
    std::string plain;
    for (std::size_t at = 0; at < text.size(); ++at) {
        plain += text[at];
        if (text.substr(at).starts_with("\"\"")) ++at;
    }
    return plain;
}

struct Entry {
    std::string_view key;
    std::string value;
};

/// Takes `"key" = "value"` off `line`; the value may stand on the next line of `text`.
std::optional<Entry> takeEntry(std::string_view& line, std::string_view& text) {
    const std::size_t keyEnd = line.find('"', 1);
    if (!line.starts_with('"') || keyEnd == std::string_view::npos) return std::nullopt;
    const std::string_view key = line.substr(1, keyEnd - 1);
    line = platform::trimmed(line.substr(keyEnd + 1));
    if (!line.starts_with('=')) return std::nullopt;

    line = platform::trimmed(line.substr(1));
    if (line.empty()) line = takeFilledLine(text);
    const std::size_t valueEnd = line.rfind('"');
    if (!line.starts_with('"') || valueEnd == 0) return std::nullopt;
    Entry entry{key, undoubleQuotes(line.substr(1, valueEnd - 1))};
    line = platform::trimmed(line.substr(valueEnd + 1));
    return entry;
}

bool continues(std::string_view key, std::string_view previousKey) {
    if (!key.starts_with(previousKey)) return false;
    const std::string_view mark = key.substr(previousKey.size());
    return mark.size() > continuationMark.size() && mark.starts_with(continuationMark) &&
           mark.find_first_not_of("0123456789", continuationMark.size()) == std::string_view::npos;
}

std::optional<MetadataTree> takeBlock(std::string_view& text, CharsetId charset) {
    MetadataTree tree(charset);
    std::string_view previousKey;
    while (!text.empty()) {
        std::string_view line = takeFilledLine(text);
        if (const std::optional<Entry> entry = takeEntry(line, text)) {
            if (continues(entry->key, previousKey)) {
                tree.append(previousKey, entry->value);
            } else {
                tree.set(entry->key, entry->value);
                previousKey = entry->key;
            }
        }
        if (platform::startsWithNoCase(line, endWord)) return tree;
    }
    return std::nullopt;
}

void writeNode(std::string& block, const MetadataNode& node, const std::string& parentKey) {
    const std::string key = parentKey + '\\' + node.name;
    std::string_view value = node.value;
    if (value == "SUSPEND_FALSE" && platform::equalsNoCase(key, readOnlyKey)) value = "FALSE";

    int number = 0;
    do {
        const std::string_view piece = takeLine(value);
        block += '"' + key;
        if (number > 0) block.append(continuationMark).append(std::to_string(number));
        block += !piece.empty() && key.size() + piece.size() + linePunctuation >= lineLimit ? "\" =\n" : "\" = ";
        block += QuoteText(piece) + '\n';
        ++number;
    } while (!value.empty());

    for (const MetadataNode& child : node.children) writeNode(block, child, key);
}

}  // namespace

MetadataTree ReadMetadataBlock(std::string_view text, CharsetId charset) {
    std::optional<MetadataTree> tree = takeBlock(text, charset);
    if (!tree) throw TableError(error::syntax, {}, endWord);
    while (!text.empty()) {
        if (!platform::startsWithNoCase(takeFilledLine(text), beginWord)) continue;
        if (const std::optional<MetadataTree> further = takeBlock(text, charset)) tree->merge(*further);
    }
    return std::move(*tree);
}

std::string WriteMetadataBlock(const MetadataTree& tree) {
    std::string block = std::string(beginWord) + '\n';
    for (const MetadataNode& child : tree.root().children) writeNode(block, child, "");
    return block.append(endWord) + '\n';
}

}  // namespace tabrix
