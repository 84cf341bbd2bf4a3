// Excel files as a bare stream of BIFF records, from BIFF2 to BIFF8. One that lies in a compound document is not one.
#include <algorithm>
#include <map>

#include "tables/records/sheets/biff_names.h"
#include "tables/records/sheets/biff_numbers.h"
#include "tables/records/sheets/worksheet.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

/// A digit in a name is the first level that has the record under this number.
enum RecordType {
    Dimensions2 = 0x0000,
    Integer2 = 0x0002,
    Number2 = 0x0003,
    Label2 = 0x0004,
    BoolErr2 = 0x0005,
    Formula2 = 0x0006,  ///< and again from BIFF5 on
    String2 = 0x0007,
    Bof2 = 0x0009,
    Eof = 0x000A,
    RefMode = 0x000F,
    Format2 = 0x001E,
    Array2 = 0x0021,
    DateMode = 0x0022,
    FilePass = 0x002F,
    TableOp2 = 0x0036,
    CodePage = 0x0042,
    BoundSheet = 0x0085,
    MulRk = 0x00BD,
    RString = 0x00D6,
    Xf5 = 0x00E0,
    Sst = 0x00FC,
    LabelSst = 0x00FD,
    Dimensions3 = 0x0200,
    Number3 = 0x0203,
    Label3 = 0x0204,
    BoolErr3 = 0x0205,
    Formula3 = 0x0206,
    String3 = 0x0207,
    Bof3 = 0x0209,
    Array3 = 0x0221,
    TableOp3 = 0x0236,
    Xf3 = 0x0243,
    Rk = 0x027E,
    Formula4 = 0x0406,
    Bof4 = 0x0409,
    Format4 = 0x041E,
    Xf4 = 0x0443,
    SharedFormula = 0x04BC,
    Bof5 = 0x0809,
};

constexpr int sheetRows = 65536;
constexpr int sheetColumns = 256;
constexpr int biff8TableVersion = 450;
constexpr std::size_t mulRkItemSize = 6;

bool isAmong(int type, std::initializer_list<RecordType> types) {
    return std::ranges::find(types, type) != types.end();
}

bool isBof(int type) {
    return isAmong(type, {Bof2, Bof3, Bof4, Bof5});
}

bool isSingleCell(int type) {
    return isAmong(type, {Rk, Number3, LabelSst, Integer2, Number2, Label2, BoolErr2, Formula2, RString, Label3,
                          BoolErr3, Formula3, Formula4});
}

BiffLevel levelOf(const SheetRecord& bof) {
    constexpr int worksheet = 0x10;
    constexpr int globals = 0x05;
    const auto is = [&](RecordType type, std::size_t size, int content) {
        return bof.type() == type && bof.size() == size && bof.word(2) == content;
    };
    if (is(Bof2, 4, worksheet) && bof.word(0) > 1) return BiffLevel::Biff2;
    if (is(Bof3, 6, worksheet) && bof.word(0) == 0) return BiffLevel::Biff3;
    if (is(Bof4, 6, worksheet) && bof.word(0) == 0) return BiffLevel::Biff4;
    if (is(Bof5, 8, globals) && bof.word(0) == 0x0500) return BiffLevel::Biff5;
    if (is(Bof5, 16, globals) && bof.word(0) == 0x0600) return BiffLevel::Biff8;
    throw DamagedWorksheet();
}

/// The order of the cells counts: a number below a date makes Float, a date below a number Char.
FieldType mergedType(FieldType field, FieldType cell) {
    using enum FieldType;
    if (cell == Empty || cell == field) return field;
    if (field == Empty) return cell;
    if (field != Char && (cell == Float || (cell == Integer && field == Float))) return Float;
    return IsMomentKind(field) && IsMomentKind(cell) ? DateTime : Char;
}

int displayLength(const TableValue& value) {
    switch (value.kind) {
        case FieldType::Integer:
        case FieldType::Time: return 11;
        case FieldType::Date:
        case FieldType::Float: return 10;
        case FieldType::Logical: return 1;
        case FieldType::DateTime: return 22;
        default: return static_cast<int>(value.text.size());
    }
}

class BiffWorkbook : public Worksheet {
public:
    BiffWorkbook(std::string_view bytes, const std::string& path) : bytes_(bytes), path_(path) { ScanWorkbook(); }

    CellRange resolveRange(std::string_view text) override {
        const std::string subject = text.empty() ? entireWorksheet() : std::string(text);
        const std::optional<CellRange> range = ResolveXlsRange(subject);
        require(range && findSheet(range->sheet), error::unknownRange, subject);
        require(!range->isEmpty(), error::emptyRange, subject);
        require(range->columnCount() <= maxColumns, error::rangeTooWide, subject);
        return *range;
    }

    std::string textOfRange(const CellRange& range) const override {
        return (range.sheet == sheets_.front().number ? "" : findSheet(range.sheet)->name + '!') + addressText(range);
    }

    std::vector<SheetCell> selectSheet(int sheet) override {
        return std::move(streams_.at(findSheet(sheet)->offset).cells);
    }

    TableValue cellValue(const SheetCell& cell) const override {
        const SheetRecord record(bytes_, cell.offset);
        const bool isOldest = record.type() < Formula2 || (record.type() == Formula2 && level() == BiffLevel::Biff2);
        // The oldest cells have three bytes of attributes where later ones have the number of their format.
        const std::size_t at = isOldest ? 7 : 6;
        const auto number = [&](double x) { return numberIn(isOldest ? -1 : record.word(4), x); };
        switch (record.type()) {
            case Integer2: return TableValue::ofInteger(record.word(at), FieldType::Integer);
            case Number2:
            case Number3: return number(record.get<double>(at));
            case Rk: return number(decodeRk(record.get<std::uint32_t>(at)));
            case MulRk: {
                const std::size_t item = 4 + mulRkItemSize * (cell.address.column - record.word(2));
                return numberIn(record.word(item), decodeRk(record.get<std::uint32_t>(item + 2)));
            }
            case Label2: return TableValue::ofText(texts_.read(record, at + 1, record.byte(at)));
            case Label3:
            case RString: return TableValue::ofText(texts_.read(record, at + 2, record.word(at)));
            case LabelSst: return sharedString(record.get<std::uint32_t>(at));
            case BoolErr2:
            case BoolErr3: return TableValue::ofLogical(record.byte(at + 1) == 0 && record.byte(at) != 0);
            default: return record.word(at + 6) == 0xFFFF ? otherResult(record, at) : number(record.get<double>(at));
        }
    }

    FieldRecord blankField(int column) const override {
        return {.name = r1c1_ ? "C" + std::to_string(column) : columnLetters(column)};
    }

    void mergeCell(FieldRecord& field, const SheetCell&, const TableValue& value) const override {
        field.type = mergedType(field.type, value.kind);
        field.width = std::max(field.width, displayLength(value));
    }

    int tableVersion() const override { return level() == BiffLevel::Biff8 ? biff8TableVersion : 0; }

private:
    /// The records from a BOF to its EOF.
    struct Stream {
        std::optional<CellRange> dimensions;
        std::vector<SheetCell> cells;
    };

    struct Sheet {
        std::string name;
        int number = 0;  ///< Charts and macro sheets count too.
        std::size_t offset = 0;
    };

    BiffLevel level() const { return texts_.level; }

    void ScanWorkbook() {
        texts_.level = levelOf({bytes_, 0});
        if (level() < BiffLevel::Biff5) sheets_.emplace_back();
        std::size_t offset = scanStream(0);
        // What follows the last sheet may be anything.
        const auto isAhead = [&](const Sheet& sheet) { return sheet.offset >= offset; };
        for (std::size_t waiting = 0; waiting < sheets_.size();) {
            if (isAhead(sheets_[waiting])) {
                offset = scanStream(offset);
            } else if (!streams_.contains(sheets_[waiting++].offset)) {
                throw DamagedWorksheet();
            }
        }
    }

    /// Gives the offset behind the stream. A chart on a sheet is a stream within it, whose numbers are no cells.
    std::size_t scanStream(std::size_t offset) {
        SheetRecord record(bytes_, offset);
        if (!isBof(record.type())) throw DamagedWorksheet();
        Stream& stream = streams_[offset];
        for (int depth = 1; depth > 0;) {
            record = record.next();
            if (isBof(record.type()) || record.type() == Eof) {
                depth += record.type() == Eof ? -1 : 1;
            } else if (depth == 1 && !noteSheetRecord(record, stream) && offset == 0) {
                noteWorkbookRecord(record);
            }
        }
        return record.end();
    }

    bool noteSheetRecord(const SheetRecord& record, Stream& stream) {
        const int type = record.type();
        if (isSingleCell(type) || type == MulRk) {
            const int count = type == MulRk ? (static_cast<int>(record.size()) - 6) / int{mulRkItemSize} : 1;
            const auto offset = static_cast<std::uint32_t>(record.offset());
            for (int i = 0; i < count; ++i) stream.cells.push_back({{record.word(0), record.word(2) + i}, offset});
        } else if (type == Dimensions2 || type == Dimensions3) {
            if (!stream.dimensions) stream.dimensions = dimensionsIn(record);
        } else if (type == RefMode) {
            r1c1_ = r1c1_ || record.word(0) == 0;
        } else {
            return false;
        }
        return true;
    }

    CellRange dimensionsIn(const SheetRecord& record) const {
        const bool hasLongRows = level() == BiffLevel::Biff8 && record.size() >= 12;
        const std::uint32_t firstRow = hasLongRows ? record.get<std::uint32_t>(0) : record.word(0);
        const std::uint32_t rowsEnd = hasLongRows ? record.get<std::uint32_t>(4) : record.word(2);
        if (std::max(firstRow, rowsEnd) > sheetRows) throw DamagedWorksheet();
        const std::size_t at = hasLongRows ? 8 : 4;
        return {.first = {static_cast<int>(firstRow), record.word(at)},
                .last = {static_cast<int>(rowsEnd) - 1, record.word(at + 2) - 1}};
    }

    void noteWorkbookRecord(const SheetRecord& record) {
        switch (record.type()) {
            case FilePass: throw TableError(error::worksheetProtected, path_);
            case DateMode: from1904_ = record.word(0) == 1; break;
            case CodePage: texts_.charset = charsetOfBook(record.word(0)).value_or(texts_.charset); break;
            case Sst: sharedStrings_ = readSharedStrings(record); break;
            case Format2:
            case Format4: addFormat(record); break;
            case Xf3:
            case Xf4: formatOfXf_.push_back(record.byte(1)); break;
            case Xf5: formatOfXf_.push_back(record.word(2)); break;
            case BoundSheet: addSheet(record); break;
            default: names_.note(record, texts_);
        }
    }

    void addFormat(const SheetRecord& record) {
        const std::size_t at = record.type() == Format2 ? 0 : 2;
        const std::string format = level() == BiffLevel::Biff8 ? texts_.read(record, at + 2, record.word(at))
                                                               : texts_.read(record, at + 1, record.byte(at));
        const int index = level() < BiffLevel::Biff5 ? static_cast<int>(formatKinds_.size()) : record.word(0);
        formatKinds_[index] = ClassifyNumberFormat(format);
    }

    void addSheet(const SheetRecord& record) {
        const int number = sheetRecords_++;
        if (level() < BiffLevel::Biff5 || record.byte(5) != 0) return;
        sheets_.push_back({texts_.read(record, 7, record.byte(6)), number, record.get<std::uint32_t>(0)});
    }

    const Sheet* findSheet(int number) const {
        const auto found = std::ranges::find(sheets_, number, &Sheet::number);
        return found == sheets_.end() ? nullptr : &*found;
    }

    /// None for a sheet that only has the formats of a whole row.
    std::optional<CellRange> usedArea(const Sheet& sheet) const {
        const Stream& stream = streams_.at(sheet.offset);
        CellRange area = stream.dimensions.value_or(CellRange());
        if (!stream.dimensions) {
            for (const SheetCell& cell : stream.cells) area.include(cell.address);
        }
        area.sheet = sheet.number;
        const bool isBlankRow = stream.cells.empty() && area.last == CellAddress{0, sheetColumns - 1};
        return isBlankRow ? std::nullopt : std::optional(area);
    }

    std::optional<CellRange> ResolveXlsRange(const std::string& text) {
        if (sheets_.empty()) return std::nullopt;
        const std::string entire = entireWorksheet();
        for (const Sheet& sheet : sheets_) {
            if (EqualTextNoCase(text, sheet.name) || EqualTextNoCase(text, entire + ' ' + sheet.name)) {
                return usedArea(sheet);
            }
        }
        if (EqualTextNoCase(text, entire)) return firstUsedArea();
        const std::optional<CellRange> named = names_.find(text, sheets_.front().number);
        return named ? named : rangeOfAddress(text);
    }

    CellRange firstUsedArea() const {
        for (const Sheet& sheet : sheets_) {
            const std::optional<CellRange> area = usedArea(sheet);
            if (area && !area->isEmpty()) return *area;
        }
        return {.sheet = sheets_.front().number};
    }

    std::optional<CellRange> rangeOfAddress(std::string_view text) const {
        auto sheet = sheets_.begin();
        if (const std::size_t mark = text.rfind('!'); mark != text.npos && text.find(':') != text.npos) {
            const std::string_view name = text.substr(0, mark);
            sheet = std::ranges::find_if(sheets_, [&](const Sheet& each) { return EqualTextNoCase(each.name, name); });
            text.remove_prefix(mark + 1);
        }
        const std::optional<CellAddress> first = ParseCellAddress(text);
        const std::optional<CellAddress> last = takeRangeSign(text) ? ParseCellAddress(text) : first;
        if (sheet == sheets_.end() || !first || !last || !text.empty()) return std::nullopt;
        return CellRange{sheet->number, *first, *last};
    }

    TableValue numberIn(int xf, double number) const {
        NumberFormatKind kind = NumberFormatKind::Plain;
        if (xf >= 0 && xf < std::ssize(formatOfXf_)) {
            const auto defined = formatKinds_.find(formatOfXf_[xf]);
            if (level() >= BiffLevel::Biff5) kind = builtInFormatKind(formatOfXf_[xf]);
            if (defined != formatKinds_.end()) kind = defined->second;
        }
        return formattedNumber(number, kind, from1904_);
    }

    TableValue sharedString(std::size_t index) const {
        if (index >= sharedStrings_.size()) throw DamagedWorksheet();
        return TableValue::ofText(sharedStrings_[index]);
    }

    /// The result of a formula that is no number. A text stands in a record of its own.
    TableValue otherResult(const SheetRecord& formula, std::size_t at) const {
        enum ResultKind { Text = 0, Truth = 1 };
        if (formula.byte(at) == Truth) return TableValue::ofLogical(formula.byte(at + 2) != 0);
        if (formula.byte(at) != Text) return {};
        SheetRecord record = formula.next();
        while (isAmong(record.type(), {SharedFormula, Array2, Array3, TableOp2, TableOp3})) record = record.next();
        if (record.type() == String2) return TableValue::ofText(texts_.read(record, 1, record.byte(0)));
        return record.type() == String3 ? TableValue::ofText(texts_.read(record, 2, record.word(0))) : TableValue();
    }

    std::string_view bytes_;
    std::string path_;
    BiffTextForm texts_;
    bool from1904_ = false;
    bool r1c1_ = false;
    std::map<std::size_t, Stream> streams_;  ///< By the offset of their BOF.
    std::vector<Sheet> sheets_;
    int sheetRecords_ = 0;
    std::map<int, NumberFormatKind> formatKinds_;
    std::vector<int> formatOfXf_;
    std::vector<std::string> sharedStrings_;
    BiffNames names_;
};

}  // namespace

std::unique_ptr<Worksheet> OpenBiffFile(std::string_view bytes, const std::string& path) {
    return std::make_unique<BiffWorkbook>(bytes, path);
}

}  // namespace tabrix
