#pragma once

#include <initializer_list>
#include <memory>
#include <span>
#include <string>

#include "platform/file_set.h"
#include "tables/open_table.h"

namespace tabrix LU_DOOR {

class WorkTable;

/// A table being made. Every row is checked, and a failure throws `TableError`. The table grows beside its place
/// under another name; unless it is finished or kept, the writer's end deletes it and an older table stays as it was.
/// From its start it has a claim on the place: what others save there meanwhile stays, and `finish` is refused.
///
///     RowWriter writer(path, {{makeFieldInfo("Class", FieldType::Char, 40), makeFieldInfo("Area", FieldType::Float)},
///                             coordSys});
///     writer.add({name, area}, &region);
///     writer.finish();
class RowWriter {
public:
    RowWriter(const std::string& path, const TableLayout& layout);
    RowWriter(const RowWriter&) = delete;
    RowWriter& operator=(const RowWriter&) = delete;
    ~RowWriter();

    /// Appends a row and returns its number. Texts are given as they are, without quotes.
    int add(std::span<const Cell> cells, const TbxlObject* object = nullptr);
    int add(std::initializer_list<Cell> cells, const TbxlObject* object = nullptr);
    /// Appends a row given as a row text.
    int addText(const std::string& rowText, const TbxlObject* object = nullptr);

    /// Sets a metadata value, which `finish` saves.
    void setMetadata(const std::string& key, const std::string& value);

    /// Takes over the metadata of a table in the same character set.
    void addMetadata(const MetadataTree& metadata);

    /// Sets the table's description, given in its character set; `finish` saves it.
    void setDescription(const std::string& description);

    /// The table itself, for whatever else it needs before it is finished.
    Table& table() { return table_; }

    /// Does all of `finish` that a full disk can make fail.
    void complete();
    /// Saves the metadata and closes the table, which now takes its name.
    void finish();
    /// The same, but it is left to `files` to give the table its name, together with whatever belongs to it.
    void finishInto(platform::FileSet& files);
    /// Lets the table stay with the rows it has, even when `finish` is never reached.
    void keep() { kept_ = true; }

private:
    friend class TableRewrite;
    RowWriter(std::unique_ptr<WorkTable> work, const TableLayout& layout);

    LibraryUse library_;
    std::unique_ptr<WorkTable> work_;
    Table table_;
    bool metadataChanged_ = false;
    bool complete_ = false;
    bool kept_ = false;
};

}  // namespace tabrix
