#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "tables/records/column_coding.h"
#include "tables/records/native_data_file.h"
#include "tables/records/table_driver.h"

namespace tabrix {

/// The driver for rows in a `NativeDataFile`. Native and dBASE tables differ only in the columns of their fields.
class RecordDriver : public TableDriver {
public:
    using TableDriver::TableDriver;

    void requireCreatable(const FieldList& fields) const override;
    void create(FieldList& fields) override;
    void open(FieldList& fields) override;
    bool takesFields(FieldList fields) override { return attachAll(fields); }

    void begin(AccessMode mode) override;
    void commit() override { file_->commit(); }
    void end() override { std::exchange(file_, nullptr)->close(); }

    RowRead read(std::int32_t row, FieldList& fields) override;
    RowRead readValue(std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value) override;
    bool lacksNumber(std::int32_t row, const FieldList&, std::size_t field) override;
    void insert(const FieldList& fields) override;
    void update(std::int32_t row, const FieldList& fields) override;

protected:
    /// The columns of a new file; a field that can't have one gets a type that no file accepts.
    virtual std::vector<NativeFieldDesc> descriptorsFor(const FieldList& fields) const = 0;
    /// Whether a column is one of the table's fields.
    virtual bool isShown(const NativeFieldDesc&) const { return true; }
    /// How a column holds this field, which takes the column's width; none when the two don't go together.
    virtual std::optional<ColumnCoding> attach(const NativeFieldDesc& descriptor, FieldRecord& field) const = 0;

    /// Notes how the file's texts may be in UTF-8, which no definition can say.
    virtual void noteUtf8(TextSets&) {}

    /// The file's columns as they were at the opening.
    const std::vector<NativeFieldDesc>& descriptors() const { return descriptors_; }
    void readHeader();

private:
    std::vector<NativeFieldDesc> plannedDescriptors(FieldList& fields) const;
    bool attachAll(FieldList& fields);
    const char* fetch(std::int32_t row);
    void encode(const FieldList& fields, bool isNew);
    TextSets textSets() const {
        TextSets sets = callerSets_;
        if (data().textsInOwnCharset) sets.values = sets.file;
        return sets;
    }

    std::vector<NativeFieldDesc> descriptors_;
    std::vector<Column> columns_;
    bool hasMemoField_ = false;
    TextSets callerSets_{CharsetId::Neutral, CharsetId::Neutral};
    std::unique_ptr<NativeDataFile> file_;
    std::string emptyRecord_;  ///< Live, and with nothing in the columns that the table doesn't show
    std::string record_;
};

std::unique_ptr<TableDriver> MakeNativeDriver(TableData& data);
std::unique_ptr<TableDriver> MakeDbfDriver(TableData& data);

}  // namespace tabrix
