// The columns of dBASE tables, where every value is text.

#include <algorithm>
#include <array>

#include "platform/text.h"
#include "tables/records/dbf_letters.h"
#include "tables/records/record_driver.h"
#include "tables/table_error.h"
#include "tables/values/field_limits.h"

namespace tabrix {
namespace {

struct DbfColumn {
    FieldType type;
    ColumnCoding coding;
    char letter;
    int width;  ///< 0 where the field decides.
    int decimals = 0;
};

constexpr std::array<DbfColumn, 10> dbfColumns{{
    {FieldType::Char, ColumnCoding::BlankPaddedText, 'C', 0},
    {FieldType::Decimal, ColumnCoding::DecimalText, 'N', 0},
    {FieldType::Float, ColumnCoding::DecimalText, 'N', 19, 9},
    {FieldType::Smallint, ColumnCoding::IntegerText, 'N', 6},
    {FieldType::Integer, ColumnCoding::IntegerText, 'N', 11},
    {FieldType::LargeInt, ColumnCoding::IntegerText, 'N', 20},
    {FieldType::Logical, ColumnCoding::LogicalText, 'L', 1},
    {FieldType::Date, ColumnCoding::DateText, 'D', 8},
    {FieldType::Time, ColumnCoding::TimeText, 'C', 9},
    {FieldType::DateTime, ColumnCoding::DateTimeText, 'C', 17},
}};

DbfColumn dbfColumnOf(FieldType type) {
    const auto* found = std::ranges::find(dbfColumns, type, &DbfColumn::type);
    return found != dbfColumns.end() ? *found : DbfColumn{type, ColumnCoding::Unsupported, '\0', 0};
}

bool isMemo(const NativeFieldDesc& descriptor) {
    return descriptor.type == 'M' || descriptor.type == 'P';
}

bool isNumeric(const NativeFieldDesc& descriptor) {
    return descriptor.type == 'N' || descriptor.type == 'F';
}

bool isCapital(char c) {
    return c >= 'A' && c <= 'Z';
}

std::string MakeDbfFieldName(std::string_view fieldName) {
    std::string name = platform::upperAscii(fieldName.substr(0, NativeDataFile::maxNameLength));
    bool secondByte = false;
    for (char& c : name) {
        const bool kept = !secondByte && (isCapital(c) || platform::isDigit(c));
        secondByte = !secondByte && IsDbcsLeadByte(c);
        if (!kept) c = '_';
    }
    if (name.empty() || !isCapital(name.front())) name.replace(0, 1, "A");
    return name;
}

std::string unusedName(const std::string& wanted, const std::vector<NativeFieldDesc>& earlier) {
    std::string name = wanted;
    for (int n = 2; std::ranges::find(earlier, name, &NativeFieldDesc::name) != earlier.end(); ++n) {
        const std::string number = std::to_string(n);
        name = wanted.substr(0, NativeDataFile::maxNameLength - number.size()) + number;
    }
    return name;
}

/// Whether two Decimals are the same once both are cut to what a definition can state.
bool isSameDecimal(const FieldRecord& field, int width, int decimals) {
    const int statedWidth = std::min(width, maxDecimalWidth);
    const int mostDecimals = std::max(statedWidth - 2, 0);
    return std::min(field.width, maxDecimalWidth) == statedWidth &&
           std::min(field.decimals, mostDecimals) == std::min(decimals, mostDecimals);
}

class DbfDriver : public RecordDriver {
public:
    using RecordDriver::RecordDriver;

    void describe(FieldList& fields) override {
        readHeader();
        fields.clear();
        TextSets sets{DataCharset(data().options), valueCharset()};
        noteUtf8(sets);
        for (const NativeFieldDesc& descriptor : descriptors()) {
            if (isMemo(descriptor)) continue;
            fields.push_back(fieldOf(descriptor, sets));
        }
    }

    bool hasMemoFields() const override { return std::ranges::any_of(descriptors(), isMemo); }

private:
    bool isShapeFile() const {
        const auto* options = std::get_if<DbfOptions>(&data().options);
        return options != nullptr && options->shapeFile;
    }

    int shownDecimalWidth(const NativeFieldDesc& descriptor) const {
        const bool widened = isShapeFile() && descriptor.decimals > 0;
        return descriptor.length + (widened ? descriptor.decimals + 1 : 0);
    }

    FieldRecord fieldOf(const NativeFieldDesc& descriptor, const TextSets& sets) const {
        std::string name = descriptor.name;
        convertFromFile(name, sets);
        FieldRecord field{
            .name = StringToLower(name, valueCharset()), .width = descriptor.length, .decimals = descriptor.decimals};
        if (!field.name.empty()) field.name.front() = CharToUpper(field.name.front(), valueCharset());
        switch (descriptor.type) {
            case 'C': field.type = FieldType::Char; break;
            case 'D': field.type = FieldType::Date; break;
            case 'L': field.type = FieldType::Logical; break;
            case 'N':
            case 'F': {
                const bool tooWide = isShapeFile() && shownDecimalWidth(descriptor) > maxDecimalWidth;
                field.type = tooWide ? FieldType::Float : FieldType::Decimal;
                if (!tooWide) field.width = shownDecimalWidth(descriptor);
                break;
            }
            default: throw TableError(error::unknownColumnType, descriptor.name, data().file.name());
        }
        return field;
    }

    void noteUtf8(TextSets& sets) override {
        isInUtf8_.reset();
        if (sets.file != CharsetId::Neutral) sets.isInUtf8 = &askForUtf8_;
        // Under this set UTF-8 was often added to files that are not in it, and the other way round.
        sets.readsUtf8 = sets.file == CharsetId::WindowsLatin1;
    }

    std::vector<NativeFieldDesc> descriptorsFor(const FieldList& fields) const override {
        std::vector<NativeFieldDesc> planned;
        for (const FieldRecord& field : fields) {
            const DbfColumn column = dbfColumnOf(field.type);
            planned.push_back({unusedName(MakeDbfFieldName(field.name), planned), column.letter,
                               column.width != 0 ? column.width : field.width,
                               field.type == FieldType::Decimal ? field.decimals : column.decimals});
        }
        return planned;
    }

    bool isShown(const NativeFieldDesc& descriptor) const override { return !isMemo(descriptor); }

    bool goTogether(const NativeFieldDesc& descriptor, const FieldRecord& field) const {
        const DbfColumn usual = dbfColumnOf(field.type);
        if (descriptor.type == 'C') {
            if (field.type != FieldType::Char) return usual.letter != 'C' || usual.width == descriptor.length;
            return std::min(field.width, maxCharWidth) == std::min(descriptor.length, maxCharWidth);
        }
        if (!isNumeric(descriptor)) return usual.letter != '\0' && descriptor.type == usual.letter;
        if (field.type == FieldType::Decimal)
            return isSameDecimal(field, shownDecimalWidth(descriptor), descriptor.decimals);
        if (field.type == FieldType::Float && isShapeFile()) return true;
        return usual.letter == 'N' && usual.width == descriptor.length && usual.decimals == descriptor.decimals;
    }

    std::optional<ColumnCoding> attach(const NativeFieldDesc& descriptor, FieldRecord& field) const override {
        if (!goTogether(descriptor, field)) return std::nullopt;
        const bool isDecimal = field.type == FieldType::Decimal;
        field.width = isDecimal ? shownDecimalWidth(descriptor) : descriptor.length;
        // A character column knows of no decimals; taking its 0 would round the numbers in it.
        if (!isDecimal || isNumeric(descriptor)) field.decimals = descriptor.decimals;
        return dbfColumnOf(field.type).coding;
    }

    std::optional<bool> isInUtf8_;
    const std::function<bool()> askForUtf8_ = [this] {
        if (!isInUtf8_) isInUtf8_ = isDbfInUtf8(data().file);
        return *isInUtf8_;
    };
};

}  // namespace

std::unique_ptr<TableDriver> MakeDbfDriver(TableData& data) {
    return std::make_unique<DbfDriver>(data);
}

}  // namespace tabrix
