// Lotus 1-2-3 files: WKS and WK1 with one sheet, WK3 with several.
#include <algorithm>
#include <cmath>
#include <map>

#include "platform/text.h"
#include "tables/records/sheets/lotus_numbers.h"
#include "tables/records/sheets/worksheet.h"
#include "tables/table_error.h"
#include "tables/text/charset.h"

namespace tabrix {
namespace {

constexpr int bofRecord = 0;
constexpr int eofRecord = 1;

namespace wk1 {
enum RecordType {
    Range = 6,
    Window = 7,
    Width = 8,
    Name = 11,
    Integer = 13,
    Number,
    Label,
    Formula,
    String = 51,
    Name2 = 71
};
}
namespace wk3 {
enum RecordType {
    Password = 2,
    Window = 5,
    Layout,
    Widths,
    Name = 9,
    Formats = 19,
    Label = 22,
    Number,
    SmallNumber,
    Formula,
    String
};
}

constexpr std::size_t nameSize = 16;
constexpr int numberLength = 10;
constexpr int smallNumberLength = 6;

/// The order of the cells counts: a whole number below a date makes Char, a real one Float.
FieldType mergedType(FieldType field, FieldType cell) {
    using enum FieldType;
    if (field == Empty || field == cell) return cell;
    if (field == Char || cell == Char || cell == Date) return Char;
    if (cell == Smallint) return field == Date ? Char : field;
    return field == Float ? Float : cell;
}

TableValue LotusSerialToDate(double serial) {
    const bool isDay = serial >= 0 && serial < lastSerialDay + 1;
    const std::optional<DateParts> date = isDay ? dateOfSerialDay(static_cast<std::int32_t>(serial)) : std::nullopt;
    return date ? TableValue::ofDate(*date) : TableValue();
}

/// The value of a WK1 formula that is the date function over three constants; none for any other formula.
std::optional<TableValue> dateOfFormula(const SheetRecord& formula) {
    constexpr std::size_t start = 15;
    constexpr int constant = 5;
    constexpr int dateFunctionAndEnd = 0x0336;
    if (formula.size() != start + 11 || formula.word(start + 9) != dateFunctionAndEnd) return std::nullopt;
    int parts[3] = {};
    for (std::size_t part = 0; part < std::size(parts); ++part) {
        if (formula.byte(start + 3 * part) != constant) return std::nullopt;
        parts[part] = formula.get<std::int16_t>(start + 3 * part + 1);
    }
    const std::optional<DateParts> date = MakeDate(parts[0] + 1900, parts[1], parts[2]);
    return date ? TableValue::ofDate(*date) : TableValue();
}

class LotusWorksheet : public Worksheet {
public:
    LotusWorksheet(std::string_view bytes, const std::string& path) : bytes_(bytes), path_(path) {
        SheetRecord record(bytes_, 0);
        readBof(record);
        record = record.next();
        require(!isWk3_ || record.type() != wk3::Password, error::worksheetProtected, path_);
        for (; record.type() != eofRecord; record = record.next()) isWk3_ ? noteWk3(record) : noteWk1(record);
        if (area_) return;
        area_ = Block();
        for (const SheetCell& cell : sheets_[0].cells) area_->range.include(cell.address);
    }

    CellRange resolveRange(std::string_view text) override {
        const std::string subject = text.empty() ? entireWorksheet() : std::string(text);
        const std::optional<Block> block = text.empty() ? belowTitleRows() : ResolveWksRange(subject);
        require(block.has_value(), error::unknownRange, subject);
        const CellRange& range = block->range;
        require(range.sheet == block->lastSheet, error::rangeOverSheets, subject);
        require(!range.isEmpty() && range.columnCount() <= maxColumns, error::rangeTooWide, subject);
        return range;
    }

    std::vector<SheetCell> selectSheet(int sheet) override {
        selected_ = std::move(sheets_[sheet]);
        require(selected_.formatsFit, error::tooManyCellFormats, path_);
        return std::move(selected_.cells);
    }

    TableValue cellValue(const SheetCell& cell) const override {
        const SheetRecord record(bytes_, cell.offset);
        TableValue value = isWk3_ ? wk3Value(record) : wk1Value(record);
        if (!IsNumericKind(value.kind) || formatOf(cell).type != FieldType::Date) return value;
        return LotusSerialToDate(value.kind == FieldType::Float ? value.real : static_cast<double>(value.integer));
    }

    FieldRecord blankField(int column) const override {
        const auto own = selected_.widths.find(column);
        return {.name = columnLetters(column),
                .width = own != selected_.widths.end() ? own->second : selected_.defaultWidth};
    }

    void mergeCell(FieldRecord& field, const SheetCell& cell, const TableValue& value) const override {
        const LotusFormat format = formatOf(cell);
        FieldType type = format.type == FieldType::Char && !isWk3_ ? FieldType::Float : format.type;
        if (value.kind == FieldType::Char || value.kind == FieldType::Date) type = value.kind;
        if (value.kind == FieldType::Smallint && !isWk3_) type = value.kind;

        const bool isSmall = SheetRecord(bytes_, cell.offset).type() == (isWk3_ ? +wk3::SmallNumber : +wk1::Integer);
        const int lengthAsNumber = isSmall && type != FieldType::Date ? smallNumberLength : numberLength;
        const int length = value.kind == FieldType::Char ? static_cast<int>(value.text.size()) : lengthAsNumber;
        field.type = mergedType(field.type, type);
        field.width = std::max(field.width, length);
        if (type != FieldType::Decimal) return;
        field.decimals = std::max(field.decimals, format.decimals);
        // A definition keeps no more decimals than the width has room for.
        field.width = std::max(field.width, field.decimals + 2);
    }

private:
    /// A range, which in a WK3 file may reach over several sheets.
    struct Block {
        CellRange range;
        int lastSheet = 0;
    };

    struct Sheet {
        std::vector<SheetCell> cells;
        int defaultWidth = 0;
        std::map<int, int> widths;
        SheetFormats formats;
        bool formatsFit = true;
    };

    void readBof(const SheetRecord& bof) {
        const int version = bof.word(0);
        const bool isWk1 = bof.size() == 2 && (version == 0x0404 || version == 0x0406);
        isWk3_ = bof.size() == 26 && (version == 0x1000 || version == 0x1002);
        if (bof.type() != bofRecord || !(isWk1 || isWk3_)) throw DamagedWorksheet();
        if (!isWk3_) return;
        area_ = blockAt(bof, 4);
        lmbcsGroup_ = bof.byte(16);
    }

    CellAddress addressAt(const SheetRecord& record, std::size_t at) const {
        return isWk3_ ? CellAddress{record.word(at), record.byte(at + 3)}
                      : CellAddress{record.word(at + 2), record.word(at)};
    }

    Block blockAt(const SheetRecord& record, std::size_t at) const {
        const auto sheetAt = [&](std::size_t corner) { return isWk3_ ? record.byte(corner + 2) : 0; };
        const CellRange range{sheetAt(at), addressAt(record, at), addressAt(record, at + 4)};
        // The first column -1 marks an empty worksheet, and a name that has lost its cells.
        return range.first.column == 0xFFFF ? Block() : Block{range, sheetAt(at + 4)};
    }

    void noteCell(const SheetRecord& record) {
        const SheetCell cell{addressAt(record, isWk3_ ? 0 : 1), static_cast<std::uint32_t>(record.offset())};
        sheets_[isWk3_ ? record.byte(2) : 0].cells.push_back(cell);
    }

    void noteName(const SheetRecord& record, std::size_t at) {
        names_.emplace_back(textOf(record.bytes(at, nameSize)), blockAt(record, at + nameSize));
    }

    void noteWk1(const SheetRecord& record) {
        switch (record.type()) {
            case wk1::Range: area_ = blockAt(record, 0); break;
            case wk1::Window:
                sheets_[0].defaultWidth = record.word(6);
                titleRows_ = record.word(18);
                break;
            case wk1::Width: sheets_[0].widths[record.word(0)] = record.byte(2); break;
            case wk1::Name:
            case wk1::Name2: noteName(record, 0); break;
            case wk1::Integer:
            case wk1::Number:
            case wk1::Label:
            case wk1::Formula:
            case wk1::String: noteCell(record); break;
            default: break;
        }
    }

    void noteWk3(const SheetRecord& record) {
        switch (record.type()) {
            case wk3::Window:
                if (record.size() >= 16 && record.byte(0) == area_->range.sheet) titleRows_ = record.word(14);
                break;
            case wk3::Layout: sheets_[record.byte(0)].defaultWidth = record.byte(4); break;
            case wk3::Widths:
                for (std::size_t at = 4; at + 1 < record.size(); at += 2) {
                    sheets_[record.byte(0)].widths[record.byte(at)] = record.byte(at + 1);
                }
                break;
            case wk3::Name: noteName(record, 2); break;
            case wk3::Formats: {
                Sheet& sheet = sheets_[record.byte(0)];
                sheet.formatsFit = sheet.formatsFit && sheet.formats.add(record);
                break;
            }
            case wk3::Label:
            case wk3::Number:
            case wk3::SmallNumber:
            case wk3::Formula:
            case wk3::String: noteCell(record); break;
            default: break;
        }
    }

    Block areaOn(int sheet) const { return {{sheet, area_->range.first, area_->range.last}, sheet}; }

    Block belowTitleRows() const {
        Block block = areaOn(area_->range.sheet);
        block.range.first.row = titleRows_;
        return block;
    }

    std::optional<Block> ResolveWksRange(const std::string& text) const {
        const int firstSheet = area_->range.sheet;
        for (int sheet = firstSheet; sheet <= area_->lastSheet; ++sheet) {
            const std::string letters = firstSheet < area_->lastSheet ? ' ' + columnLetters(sheet) : "";
            if (EqualTextNoCase(text, entireWorksheet() + letters)) return areaOn(sheet);
        }
        for (const auto& [name, block] : names_) {
            if (EqualTextNoCase(text, name)) return block;
        }
        return blockOfAddress(text);
    }

    std::optional<Block> blockOfAddress(std::string_view text) const {
        const auto takeSheet = [&](int otherwise) {
            const char letter = text.size() > 1 && text[1] == ':' ? platform::upperAscii(text[0]) : '\0';
            if (!isWk3_ || letter < 'A' || letter > 'C') return otherwise;
            text.remove_prefix(2);
            return letter - 'A';
        };
        const int firstSheet = takeSheet(area_->range.sheet);
        const std::optional<CellAddress> first = ParseCellAddress(text);
        const bool hasSecond = takeRangeSign(text);
        const int lastSheet = hasSecond ? takeSheet(firstSheet) : firstSheet;
        const std::optional<CellAddress> last = hasSecond ? ParseCellAddress(text) : first;
        if (!first || !last || !text.empty()) return std::nullopt;
        return Block{{firstSheet, *first, *last}, lastSheet};
    }

    LotusFormat formatOf(const SheetCell& cell) const {
        return isWk3_ ? selected_.formats.at(cell.address) : LotusFormat(SheetRecord(bytes_, cell.offset).byte(0));
    }

    std::string textOf(std::string_view bytes) const {
        if (isWk3_) return ConvertLmbcsText(lmbcsGroup_, bytes);
        return ConvertStringCharset(bytes.substr(0, bytes.find('\0')), CharsetId::Lics, CurrentCharset());
    }

    /// A label begins with the sign of its alignment.
    TableValue textFrom(const SheetRecord& record, std::size_t at, bool isLabel) const {
        const std::string_view bytes = record.bytesFrom(at);
        return TableValue::ofText(textOf(isLabel && !bytes.empty() && bytes[0] != '\0' ? bytes.substr(1) : bytes));
    }

    TableValue wk1Value(const SheetRecord& record) const {
        constexpr std::size_t at = 5;
        if (record.type() == wk1::Integer)
            return TableValue::ofInteger(record.get<std::int16_t>(at), FieldType::Smallint);
        if (record.type() == wk1::Label || record.type() == wk1::String) {
            return textFrom(record, at, record.type() == wk1::Label);
        }
        if (record.type() == wk1::Formula) {
            if (const std::optional<TableValue> date = dateOfFormula(record)) return *date;
            if (record.next().type() == wk1::String) return textFrom(record.next(), at, false);
        }
        const auto number = record.get<double>(at);
        return std::isfinite(number) ? TableValue::ofReal(number) : TableValue();
    }

    TableValue wk3Value(const SheetRecord& record) const {
        constexpr std::size_t at = 4;
        if (record.type() == wk3::SmallNumber) return decodeSmallNumber(record.get<std::int16_t>(at));
        if (record.type() == wk3::Label || record.type() == wk3::String) {
            return textFrom(record, at, record.type() == wk3::Label);
        }
        if (record.type() == wk3::Formula && record.next().type() == wk3::String)
            return textFrom(record.next(), at, false);
        const std::optional<double> number = decodeExtended(record.bytes(at, 10));
        return number ? TableValue::ofReal(*number) : TableValue();
    }

    std::string_view bytes_;
    std::string path_;
    bool isWk3_ = false;
    int lmbcsGroup_ = 0;
    std::optional<Block> area_;
    int titleRows_ = 0;
    std::vector<std::pair<std::string, Block>> names_;
    std::map<int, Sheet> sheets_;
    Sheet selected_;
};

}  // namespace

std::unique_ptr<Worksheet> OpenLotusFile(std::string_view bytes, const std::string& path) {
    return std::make_unique<LotusWorksheet>(bytes, path);
}

}  // namespace tabrix
