#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tables/definition/definition.h"
#include "tables/geo/store/table_objects.h"
#include "tables/records/field_indexes.h"
#include "tables/table_state.h"
#include "tables/values/field_info.h"

namespace tabrix LU_DOOR {

/// One open table: its definition, its rows with their indexes, and its objects. Access to the data begins at the open
/// and lasts until the close. Everything here reports failures by throwing `TableError`.
struct TableObject {
    TableObject(FileId tabFile, TableDefinition read);

    const std::string& path() const { return file.path(); }
    FieldList& fields() { return definition.fields; }
    const FieldList& fields() const { return definition.fields; }
    /// The character set in which callers give and get field names and the texts of rows.
    CharsetId exchangeCharset() const { return data.textsInOwnCharset ? DataCharset(data.options) : CurrentCharset(); }
    std::string fieldName(const FieldRecord& field) const {
        return ConvertStringCharset(field.name, definition.charset, exchangeCharset());
    }
    void endKeySearches() { searchBegun.clear(); }

    FileId file;  ///< The claim on the .TAB, which keeps a table from being opened twice.
    TableDefinition definition;
    std::string dataPath;
    TableState state;           ///< As it was before the table was opened.
    std::int64_t dataTime = 0;  ///< When the data that the definition knows was changed last.
    AccessMode mode = AccessMode::Read;
    TableData data;
    FieldIndexes indexes;
    geo::TableObjects objects;
    std::vector<bool> searchBegun;  ///< For each field, whether a search may go on; empty when none may.
};

/// The table's fields as callers get them.
std::vector<TbxlFieldInfo> fieldInfoOf(const TableObject& table);

/// Opens a table. One that may not be changed opens for reading, whatever the mode.
std::unique_ptr<TableObject> OpenTable(const std::string& tabPath, AccessMode mode);

/// Writes what is pending and lets go of all files, also when that fails.
void CloseTable(std::unique_ptr<TableObject> table);

/// Writes the table's .TAB again, with its metadata as it is now.
void SaveTableDefinition(TableObject& table);

/// Gives a field (from 0) an index unless it has one, and saves the definition. Fails as `CreateFieldIndex` does.
void indexField(TableObject& table, std::size_t field);

}  // namespace tabrix
