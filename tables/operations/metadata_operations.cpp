// A table's metadata. It stays in the definition's character set; callers see it in the current one.
#include <utility>

#include "tables/errors/export_frame.h"
#include "tables/operations.h"
#include "tables/table/table_slots.h"

namespace tabrix {
namespace {

/// Tables of this version had it for the sake of their metadata alone.
constexpr int firstMetadataVersion = 290;
constexpr int firstVersion = 100;

/// Callbacks may copy what they get into buffers of this size.
constexpr std::size_t entryTextSize = 240;

std::string stored(const TableObject& table, const char* text) {
    require(text != nullptr, error::badArgument);
    return ConvertStringCharset(text, CurrentCharset(), table.definition.charset);
}

std::string shown(const TableObject& table, std::string_view text) {
    return ConvertStringCharset(text, table.definition.charset, CurrentCharset());
}

}  // namespace

TbxlFlag TbxlGetMetadataValue(TbxlHandle handle, const char* key, char* value, int valueSize) {
    return runExport(false, [&] {
        const TableObject& table = tableOf(handle);
        require(value && valueSize > 0, error::badArgument);
        const std::string text = shown(table, table.definition.metadata.text(stored(table, key)));
        CopyStringBounded(value, text, valueSize);
        return !text.empty();
    });
}

TbxlFlag TbxlSetMetadataValue(TbxlHandle handle, const char* key, const char* value) {
    return runExport(false, [&] {
        TableObject& table = changeableTableOf(handle);
        MetadataTree& metadata = table.definition.metadata;
        const bool wasEmpty = metadata.empty();
        if (metadata.isReadOnly() || !metadata.setText(stored(table, key), stored(table, value))) return false;
        if (wasEmpty) metadata.set(readOnlyKey, "FALSE");
        return true;
    });
}

TbxlFlag TbxlDeleteMetadataKey(TbxlHandle handle, const char* key) {
    return runStep([&] {
        TableObject& table = changeableTableOf(handle);
        TableDefinition& definition = table.definition;
        MetadataTree& metadata = definition.metadata;
        const std::string storedKey = stored(table, key);
        // Without that key the others could never be changed again.
        const bool locksOthers = EqualTextNoCase(storedKey, readOnlyKey) && metadata.root().children.size() > 1;
        require(!locksOthers && metadata.remove(storedKey), error::badMetadataKey, key);
        if (metadata.empty() && definition.versions.edit == firstMetadataVersion) {
            definition.versions = TableVersions::all(firstVersion);
        }
    });
}

TbxlFlag TbxlEnumMetadata(TbxlHandle handle, const char* key, void (*callback)(const char* key, const char* value)) {
    // The entries are copied first, as the callback may change the metadata or close the table.
    std::vector<std::pair<std::string, std::string>> entries;
    const bool found = runStep([&] {
        const TableObject& table = tableOf(handle);
        require(callback != nullptr, error::badArgument);
        const MetadataNode* node = table.definition.metadata.find(stored(table, key));
        require(node && !node->children.empty(), error::badMetadataKey, key);
        for (const MetadataNode& child : node->children) {
            entries.emplace_back(CutText(shown(table, child.name), entryTextSize - 1),
                                 CutText(shown(table, child.text()), entryTextSize - 1));
        }
    });
    return found && runStep([&] {
               for (const auto& [name, value] : entries) callback(name.c_str(), value.c_str());
           });
}

TbxlFlag TbxlSaveMetadata(TbxlHandle handle) {
    return runStep([&] { SaveTableDefinition(changeableTableOf(handle)); });
}

}  // namespace tabrix
