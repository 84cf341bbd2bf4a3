#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "platform/file.h"
#include "tables/definition/file_layout.h"
#include "tables/definition/metadata.h"
#include "tables/definition/versions.h"
#include "tables/geo/systems/coordsys_context.h"
#include "tables/records/table_data.h"

namespace tabrix LU_DOOR {

/// Where native data comes from, when it is the copy of something else.
enum class DataOrigin : std::uint8_t { Own, Linked, Wfs, Query };

/// What the Type clause of a definition says.
struct TypeClause {
    TableDataType type = TableDataType::Native;
    TypeOptions options = NativeOptions{};
    DataOrigin origin = DataOrigin::Own;
    std::optional<geo::CoordSysContext> shapeCoordSys{};

    bool isShapeFile() const;
    /// Whether it is a shape file, a web service or in the universal format, none of which can be changed from here.
    bool isForeign() const;
};

/// The contents of a .TAB file that defines a table. Its texts stay in its own character set.
struct TableDefinition {
    CharsetId charset = CurrentCharset();
    TableVersions versions;
    std::string description;
    std::string dataFile;  ///< As the File clause names it; empty when the table's own name finds it.
    TypeClause data;
    FieldList fields;
    FileLayout fileLayout;  ///< Of a registered data file.
    /// "ReadOnly" stands in the file, and not just to keep older programs away from writable metadata.
    bool readOnly = false;
    MetadataTree metadata{charset};

    bool isChangeable() const { return !readOnly && !data.isForeign() && versions.isChangeable(); }
};

class ViewCollector;

/// Reads the table that the file defines; throws `TableError` for any other file. With `view`, the file must define a
/// view instead, whose parts go there.
TableDefinition ReadDefinition(const std::string& tabPath, ViewCollector* view = nullptr);

/// The whole text of the file. Its versions are raised to what the fields need.
std::string definitionText(const TableDefinition& definition);

/// The definition's text in a file that is yet to be committed.
platform::NewFile newDefinitionFile(const TableDefinition& definition, const std::string& tabPath,
                                    platform::Naming naming);

/// Replaces the file in one step, in which the `outdated` files go and a `companion` comes; after a failure (754,
/// or 825 for a read-only file) all is as it was.
void WriteTableDefinition(const TableDefinition& definition, const std::string& tabPath,
                          std::span<const std::string> outdated = {}, std::optional<platform::NewFile> companion = {});

/// The file that the definition names, or that its own name finds. It need not exist.
std::string namedDataPath(const TableDefinition& definition, const std::string& tabPath);
/// The table's data file, which need not exist.
///
/// Whoever copies or renames a text with its table leaves the older name in the table. So a file that is called like
/// the table goes before a named one in the same folder that is missing, that has a table of its own name, or that
/// hasn't the time that the table got from its data. It never does where the table was given a file of another name.
std::string dataPathOf(const TableDefinition& definition, const std::string& tabPath);
/// The definition at `tabPath` when it is that of a table with its rows in this file.
std::optional<TableDefinition> definitionOfRowsIn(const std::string& dataPath, const std::string& tabPath);
/// Gives the definition the File clause that leads from `tabPath` to `dataPath`, if one is needed.
void setDataPath(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

}  // namespace tabrix
