// The metadata stand in the table's file and are read and changed there: the tools write to it too.
#include "desk/language/statements.h"
#include "platform/text.h"

namespace desk {
namespace {

using gridfile::MetadataEntry;
using platform::CodePage;

std::vector<MetadataEntry> entriesOf(std::string_view tableText) {
    std::vector<MetadataEntry> entries;
    for (const std::string_view line : gridfile::metadataLines(tableText)) {
        if (const auto entry = gridfile::parseMetadataLine(line)) entries.push_back(*entry);
    }
    return entries;
}

bool liesBelow(const std::string& key, const std::string& parent) {
    return platform::startsWithNoCase(key, parent.ends_with('\\') ? parent : parent + '\\');
}

std::string takeStoredText(Parser& parser) {
    std::string text = CodePage::ansi().fromUtf8(parser.expression().text());
    if (text.find_first_of("\r\n") != std::string::npos) throw HostError("Metadata cannot hold the end of a line.");
    return text;
}

std::string takeKey(Parser& parser) {
    std::string key = takeStoredText(parser);
    if (!key.starts_with('\\')) throw HostError("The key of metadata must begin with a backslash.");
    return key;
}

void beginWalk(Parser& parser, const std::vector<MetadataEntry>& entries) {
    const std::string root = takeKey(parser);
    parser.accept("Hierarchical");
    parser.expect("Into ID");
    Value& variable = parser.variable();
    auto& walks = parser.session.metadataWalks;
    const int id = walks.empty() ? 1 : walks.rbegin()->first + 1;
    std::ranges::copy_if(entries, std::back_inserter(walks[id]),
                         [&](const MetadataEntry& entry) { return liesBelow(entry.key, root); });
    variable = id;
}

void setKey(const std::string& key, const std::string& value, std::vector<MetadataEntry>& entries) {
    const auto hasKey = [&](const MetadataEntry& entry) { return platform::equalsNoCase(entry.key, key); };
    const auto found = std::ranges::find_if(entries, hasKey);
    (found == entries.end() ? entries.emplace_back(MetadataEntry{key, {}}) : *found).value = value;
}

void dropKey(const std::string& key, std::vector<MetadataEntry>& entries) {
    const auto hasKey = [&](const MetadataEntry& entry) { return platform::equalsNoCase(entry.key, key); };
    if (std::erase_if(entries, hasKey) == 0) throw HostError("There is no key " + CodePage::ansi().toUtf8(key) + ".");
}

/// Names of files stand there in UTF-8, whatever the letters of the table are.
std::string shownValue(const std::string& stored) {
    return platform::isUtf8(stored) ? stored : CodePage::ansi().toUtf8(stored);
}

void metadataTable(Parser& parser) {
    const TableRef table = parser.table();
    if (parser.accept("SetTraverse")) return beginWalk(parser, entriesOf(gridfile::readTableText(table->path())));

    if (!table->raster()) throw HostError("Only the metadata of raster tables can be changed.");
    const bool sets = parser.accept("SetKey");
    if (!sets) parser.expect("DropKey");
    const std::string key = takeKey(parser);
    if (sets) parser.expect("To");
    const std::string value = sets ? takeStoredText(parser) : "";
    gridfile::editTableText(table->path(), [&](const std::string& text) {
        std::vector<MetadataEntry> entries = entriesOf(text);
        sets ? setKey(key, value, entries) : dropKey(key, entries);
        return gridfile::withMetadata(text, entries);
    });
}

void metadataTraverse(Parser& parser) {
    auto& walks = parser.session.metadataWalks;
    const auto walk = walks.find(parser.expression().integer());
    if (walk == walks.end()) throw HostError("No such walk over metadata has been begun.");
    if (parser.accept("Destroy")) {
        walks.erase(walk);
        return;
    }
    parser.expect("Next Into Key");
    Value& key = parser.variable();
    parser.expect("Into Value");
    Value& value = parser.variable();

    MetadataEntry next;
    if (!walk->second.empty()) {
        next = std::move(walk->second.front());
        walk->second.pop_front();
    }
    key = CodePage::ansi().toUtf8(next.key);  // by which it can be changed
    value = shownValue(next.value);
}

constexpr Statement statements[] = {{"Metadata Table", metadataTable}, {"Metadata Traverse", metadataTraverse}};

}  // namespace

std::span<const Statement> metadataStatements() {
    return statements;
}

}  // namespace desk
