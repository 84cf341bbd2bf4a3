#include "tables/definition/metadata.h"

#include <algorithm>

#include "tables/table_error.h"

namespace tabrix {
namespace {

/// A piece ends with the character that takes its length, quotes counted twice, beyond this.
constexpr std::size_t pieceLimit = 236;

bool isUsableName(std::string_view name) {
    const bool continues =
        name.size() > 1 && name[0] == '+' && name.find_first_not_of("0123456789", 1) == std::string_view::npos;
    return !name.empty() && !continues;
}

std::string cutIntoPieces(std::string_view value, CharsetId charset) {
    std::string pieces;
    std::size_t written = 0;
    while (!value.empty()) {
        if (written > pieceLimit) {
            pieces += '\n';
            written = 0;
        }
        const std::string_view character = value.substr(0, characterLength(value, charset));
        pieces += character;
        written += character == "\"" ? 2 : character.size();
        value.remove_prefix(character.size());
    }
    return pieces;
}

}  // namespace

std::string MetadataNode::text() const {
    std::string joined = value;
    std::erase(joined, '\n');
    return joined;
}

/// No names for the root and for what is no key. The second byte of a double-byte character may look like a backslash.
std::vector<std::string_view> MetadataTree::namesOf(std::string_view key) const {
    if (!key.starts_with('\\') || key.size() > maxMetadataKeyLength) return {};
    std::vector<std::string_view> names;
    std::size_t start = 1;
    for (std::size_t at = 1; at < key.size(); at += characterLength(key.substr(at), charset_)) {
        if (key[at] != '\\') continue;
        names.push_back(key.substr(start, at - start));
        start = at + 1;
    }
    names.push_back(key.substr(start));
    if (!std::ranges::all_of(names, isUsableName)) names.clear();
    return names;
}

MetadataNode* MetadataTree::follow(std::span<const std::string_view> names) {
    MetadataNode* node = &root_;
    for (const std::string_view name : names) {
        const auto place = node->places.find(StringToUpper(name, charset_));
        if (place == node->places.end()) return nullptr;
        node = &node->children[place->second];
    }
    return node;
}

MetadataNode& MetadataTree::makeChild(MetadataNode& parent, std::string_view name) {
    const auto [place, isNew] = parent.places.emplace(StringToUpper(name, charset_), parent.children.size());
    if (isNew) parent.children.emplace_back().name = name;
    return parent.children[place->second];
}

const MetadataNode* MetadataTree::find(std::string_view key) const {
    const std::vector<std::string_view> names = namesOf(key);
    if (names.empty() && key != "\\") return nullptr;
    return const_cast<MetadataTree*>(this)->follow(names);
}

std::string MetadataTree::text(std::string_view key) const {
    const MetadataNode* node = find(key);
    return node ? node->text() : std::string();
}

bool MetadataTree::set(std::string_view key, std::string_view value) {
    const std::vector<std::string_view> names = namesOf(key);
    if (names.empty()) return false;
    MetadataNode* node = &root_;
    for (const std::string_view name : names) node = &makeChild(*node, name);
    node->value = value;
    return true;
}

bool MetadataTree::append(std::string_view key, std::string_view piece) {
    const std::vector<std::string_view> names = namesOf(key);
    MetadataNode* node = names.empty() ? nullptr : follow(names);
    if (!node) return false;
    if (!node->value.empty() && !node->value.ends_with('\n')) node->value += '\n';
    node->value += piece;
    return true;
}

bool MetadataTree::setText(std::string_view key, std::string_view value) {
    if (EqualTextNoCase(key, readOnlyKey, charset_)) return false;
    const bool fitsLines =
        key.find_first_of("\"\r\n") == std::string_view::npos && value.find_first_of("\r\n") == std::string_view::npos;
    require(fitsLines && set(key, cutIntoPieces(value, charset_)), error::badMetadataText, key);
    return true;
}

bool MetadataTree::remove(std::string_view key) {
    const std::vector<std::string_view> names = namesOf(key);
    if (names.empty() || !follow(names)) return false;

    MetadataNode& parent = *follow(std::span(names).first(names.size() - 1));
    const std::size_t removed = parent.places.extract(StringToUpper(names.back(), charset_)).mapped();
    parent.children.erase(parent.children.begin() + static_cast<std::ptrdiff_t>(removed));
    for (auto& [name, place] : parent.places) {
        if (place > removed) --place;
    }
    return true;
}

void MetadataTree::merge(const MetadataTree& other) {
    mergeNode(root_, other.root_);
}

void MetadataTree::mergeNode(MetadataNode& target, const MetadataNode& source) {
    if (target.value.empty()) target.value = source.value;
    for (const MetadataNode& child : source.children) mergeNode(makeChild(target, child.name), child);
}

bool MetadataTree::isReadOnly() const {
    return !empty() && !EqualTextNoCase(text(readOnlyKey), "FALSE", charset_);
}

bool MetadataTree::isSet(std::string_view flagKey) const {
    const std::string value = text(flagKey);
    return !value.empty() && !EqualTextNoCase(value, "FALSE", charset_);
}

}  // namespace tabrix
