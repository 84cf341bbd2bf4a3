// The columns of native tables: numbers, dates and times are binary inside character columns.

#include <algorithm>
#include <array>

#include "tables/records/record_driver.h"

namespace tabrix {
namespace {

// A field type whose value is stored as raw bytes in a character column of exactly this width.
struct BinaryColumn {
    FieldType type;
    int width;
    ColumnCoding coding;
};

// Used in both directions: for the columns of a new file and for recognising those of an existing
// one. Each type may occur only once, since the search stops at the first.
constexpr std::array<BinaryColumn, 7> binaryColumns{{
    {FieldType::Smallint, 2, ColumnCoding::Int16},
    {FieldType::Integer, 4, ColumnCoding::Int32},
    {FieldType::LargeInt, 8, ColumnCoding::Int64},
    {FieldType::Float, 8, ColumnCoding::Double},
    {FieldType::Date, 4, ColumnCoding::DateBytes},
    {FieldType::Time, 4, ColumnCoding::Milliseconds},
    {FieldType::DateTime, 8, ColumnCoding::DateAndMilliseconds},
}};

const BinaryColumn* binaryColumnOf(FieldType type) {
    const auto* found = std::ranges::find(binaryColumns, type, &BinaryColumn::type);
    return found != binaryColumns.end() ? found : nullptr;
}

NativeFieldDesc descriptorOf(const FieldRecord& field) {
    const std::string name(CutText(field.name, NativeDataFile::maxNameLength));
    if (const BinaryColumn* binary = binaryColumnOf(field.type)) return {name, 'C', binary->width};
    switch (field.type) {
        case FieldType::Char: return {name, 'C', field.width};
        case FieldType::Decimal: return {name, 'N', field.width, field.decimals};
        case FieldType::Logical: return {name, 'L', 1};
        // No column has this type, so storedLength gives 0 and canCreate refuses the table. A memo
        // field ends here.
        default: return {name, '\0'};
    }
}

// Nothing is returned when column and field don't fit, and opening then fails.
std::optional<ColumnCoding> codingOf(const NativeFieldDesc& descriptor, FieldType type) {
    if (descriptor.type == 'C') {
        if (type == FieldType::Char) return ColumnCoding::ZeroPaddedText;
        const BinaryColumn* binary = binaryColumnOf(type);
        // The width is the only check on a binary column: an Integer field fits a character column
        // of 4 bytes, but not one of 8.
        if (binary != nullptr && binary->width == descriptor.length) return binary->coding;
    }
    // A Float field is read as digits from a numeric column, but as binary from a character
    // column.
    if (descriptor.type == 'N' && (type == FieldType::Decimal || type == FieldType::Float))
        return ColumnCoding::DecimalText;
    if (descriptor.type == 'L' && type == FieldType::Logical) return ColumnCoding::LogicalByte;
    // Lets a table with a memo column open, though its rows are refused when they are fetched.
    if (descriptor.type == 'M' && type == FieldType::Memo) return ColumnCoding::Unsupported;
    return std::nullopt;
}

class NativeDriver : public RecordDriver {
public:
    using RecordDriver::RecordDriver;

    /// The file doesn't tell its fields' types, so there is nothing to describe.
    void describe(FieldList&) override {
        if (data().type != TableDataType::Native) refuse(error::dataAccessFailed);
    }

private:
    std::vector<NativeFieldDesc> descriptorsFor(const FieldList& fields) const override {
        std::vector<NativeFieldDesc> planned(fields.size());
        std::ranges::transform(fields, planned.begin(), descriptorOf);
        return planned;
    }

    std::optional<ColumnCoding> attach(const NativeFieldDesc& descriptor, FieldRecord& field) const override {
        const auto coding = codingOf(descriptor, field.type);
        // The field's type stays as the caller gave it; only the width comes from the file.
        if (coding) field.width = descriptor.length;
        return coding;
    }
};

}  // namespace

std::unique_ptr<TableDriver> MakeNativeDriver(TableData& data) {
    return std::make_unique<NativeDriver>(data);
}

}  // namespace tabrix
