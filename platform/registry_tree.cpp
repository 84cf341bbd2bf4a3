/*
 * Turns settings text into a tree and back, and finds, makes and removes keys. The tree is one
 * flat map from full paths to values, sorted without case; its levels exist only as the "\" in the
 * paths. make adds the keys above a path as well, which subkeys needs to list direct children.
 * parse goes line by line, makes a key for each line in brackets and puts the values that follow
 * into it. text writes the same form, quoted so that each value stays on one line.
 */
#include "platform/registry_tree.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "platform/numbers.h"
#include "platform/text.h"

namespace platform {
namespace {

constexpr std::string_view firstLine = "Lumatra settings 1";
constexpr std::string_view lastLine = "end";

std::string hexOf(std::string_view bytes) {
    std::string hex;
    // The cast keeps a negative char from growing to eight digits: the byte E4 gives "e4", not
    // "ffffffe4".
    for (const char byte : bytes) hex += formatted("%02x", std::uint8_t(byte));
    return hex;
}

std::optional<std::string> bytesOfHex(std::string_view hex) {
    if (hex.size() % 2 != 0) return std::nullopt;
    std::string bytes;
    for (const char* pair = hex.data(); pair != hex.data() + hex.size(); pair += 2) {
        std::uint8_t byte = 0;
        // from_chars stops at the first character that is no hex digit, so "4g" ends one short and
        // is refused.
        if (std::from_chars(pair, pair + 2, byte, 16).ptr != pair + 2) return std::nullopt;
        bytes += char(byte);
    }
    return bytes;
}

std::string quoted(std::string_view text) {
    std::string result = "\"";
    for (const char c : text) {
        // A line break becomes "%0a", since parse takes each line by itself. The unsigned compare
        // lets bytes from 80 hex up through as they are.
        if (c == '"' || c == '%' || std::uint8_t(c) < ' ')
            result += '%' + hexOf({&c, 1});
        else
            result += c;
    }
    return result + '"';
}

std::optional<std::string> unquoted(std::string_view text) {
    // The second quote must be the last character. A lone quote fails too, as there is no second
    // one to find.
    if (!text.starts_with('"') || text.find('"', 1) != text.size() - 1) return std::nullopt;
    std::string result;
    for (std::size_t at = 1; at + 1 < text.size(); ++at) {
        if (text[at] != '%') {
            result += text[at];
            continue;
        }
        // A "%" too close to the end takes in the closing quote or too few characters, and
        // bytesOfHex refuses both.
        const auto byte = bytesOfHex(text.substr(at + 1, 2));
        if (!byte) return std::nullopt;
        result += *byte;
        at += 2;
    }
    return result;
}

std::string entryText(const RegistryTree::Entry& entry) {
    if (entry.type == RegType::Number) return "number " + std::to_string(get<std::int32_t>(entry.bytes.data()));
    return entry.type == RegType::Text ? "text " + quoted(entry.bytes) : "binary " + hexOf(entry.bytes);
}

std::optional<RegistryTree::Entry> parseEntry(std::string_view text) {
    const std::string_view kind = text.substr(0, text.find(' '));
    const std::string_view value = trimmed(text.substr(kind.size()));
    // A number beyond 32 bits, such as 3000000000, is refused rather than wrapped.
    if (const auto number = parseInteger(value); kind == "number" && number && *number == std::int32_t(*number)) {
        std::string bytes(sizeof(std::int32_t), '\0');
        put<std::int32_t>(bytes.data(), std::int32_t(*number));
        return {{RegType::Number, bytes}};
    }
    if (const auto bytes = unquoted(value); kind == "text" && bytes) return {{RegType::Text, *bytes}};
    // Nothing behind "binary" is an empty value, not a failure.
    if (const auto bytes = bytesOfHex(value); kind == "binary" && bytes) return {{RegType::Binary, *bytes}};
    return std::nullopt;
}

bool parseValueLine(std::string_view line, RegistryTree::Entries& entries) {
    // A quote inside a name is written as "%22", so the second quote ends the name. Without one,
    // npos + 1 gives 0, and unquoted refuses the empty name.
    const std::size_t behindName = line.find('"', 1) + 1;
    const auto name = unquoted(line.substr(0, behindName));
    const std::string_view rest = trimmed(line.substr(behindName));
    const auto entry = rest.starts_with('=') ? parseEntry(trimmed(rest.substr(1))) : std::nullopt;
    if (name && entry) entries[*name] = *entry;
    return name && entry;
}

/// The part of `path` below `parent`; empty when it doesn't lie below.
std::string_view below(std::string_view path, std::string_view parent) {
    if (parent.empty()) return path;
    // The test for "\" keeps "Software2" from counting as below "Software".
    const bool inside = path.size() > parent.size() && path[parent.size()] == '\\' && startsWithNoCase(path, parent);
    return inside ? path.substr(parent.size() + 1) : std::string_view();
}

}  // namespace

// Names that differ only in ASCII case are one entry: setting "dec" overwrites "DEC", and the
// spelling that came first stays.
bool RegistryTree::NameOrder::operator()(std::string_view a, std::string_view b) const {
    return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(),
                                        [](char x, char y) { return lowerAscii(x) < lowerAscii(y); });
}

bool RegistryTree::parse(std::string_view text) {
    const std::vector<std::string_view> lines = split(trimmed(text), '\n');
    bool sound = trimmed(lines.front()) == firstLine && trimmed(lines.back()) == lastLine;
    Entries* key = nullptr;
    // The last line is left out even when it isn't the closing one: a cut value may still look like a value.
    for (std::size_t index = 1; index + 1 < lines.size(); ++index) {
        const std::string_view line = trimmed(lines[index]);
        if (line.empty()) continue;
        if (key && line.starts_with('"')) {
            // parseValueLine stands first, so that it still takes in values once sound is false.
            sound = parseValueLine(line, *key) && sound;
            continue;
        }
        const bool isKey = line.starts_with('[') && line.ends_with(']');
        const auto path = isKey ? unquoted(line.substr(1, line.size() - 2)) : std::nullopt;
        // After a key line that can't be read, the values below it are refused rather than added
        // to the key before.
        key = path ? &make(*path) : nullptr;
        sound = sound && key;
    }
    return sound;
}

std::string RegistryTree::text() const {
    std::string text = std::string(firstLine) + "\n";
    for (const auto& [path, entries] : keys_) {
        // A key that only leads to others follows from them.
        if (entries.empty() && (path.empty() || !subkeys(path).empty())) continue;
        text += "\n[" + quoted(path) + "]\n";
        for (const auto& [name, entry] : entries) text += quoted(name) + " = " + entryText(entry) + "\n";
    }
    return text + "\n" + std::string(lastLine) + "\n";
}

const RegistryTree::Entries* RegistryTree::find(std::string_view path) const {
    const auto key = keys_.find(path);
    return key == keys_.end() ? nullptr : &key->second;
}

RegistryTree::Entries& RegistryTree::make(std::string_view path) {
    // For "A\B\C" this adds "A" and "A\B"; those already there keep their values.
    for (std::size_t end = path.find('\\'); end != std::string_view::npos; end = path.find('\\', end + 1))
        keys_.try_emplace(std::string(path.substr(0, end)));
    return keys_[std::string(path)];
}

void RegistryTree::remove(std::string_view path) {
    // Every path counts as below the root, so going on would empty the whole tree.
    if (path.empty()) return;
    std::erase_if(keys_,
                  [&](const auto& key) { return equalsNoCase(key.first, path) || !below(key.first, path).empty(); });
}

std::vector<std::string> RegistryTree::subkeys(std::string_view path) const {
    std::vector<std::string> names;
    // Paths with the same beginning stand together in this order, "Software2" among those for
    // "Software". The loop therefore passes over what below rejects instead of stopping there.
    for (auto key = keys_.upper_bound(path); key != keys_.end() && startsWithNoCase(key->first, path); ++key) {
        const std::string_view name = below(key->first, path);
        if (!name.empty() && name.find('\\') == std::string_view::npos) names.emplace_back(name);
    }
    return names;
}

}  // namespace platform
