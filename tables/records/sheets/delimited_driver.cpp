// Tables whose rows are the lines of a text file. Rows are read in any order and appended, but never rewritten.
#include <algorithm>
#include <utility>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/errors/error_list.h"
#include "tables/records/column_coding.h"
#include "tables/records/sheets/delimited_line.h"
#include "tables/records/sheets/numbered_lines.h"
#include "tables/records/table_driver.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"
#include "tables/values/field_limits.h"

namespace tabrix {
namespace {

constexpr std::size_t maxColumns = 250;
/// Lines of any length are read, but other programs take longer ones than this for several.
constexpr std::size_t maxWrittenLine = 4094;

bool allowsColumns(std::size_t count) {
    if (count > maxColumns) PushError(error::tooManyFields, std::to_string(maxColumns));
    return count <= maxColumns;
}

/// Each type holds all texts that those before it do.
FieldType widerType(FieldType a, FieldType b) {
    using enum FieldType;
    constexpr FieldType order[] = {Empty, Smallint, Integer, Float, Char};
    return *std::max(std::ranges::find(order, a), std::ranges::find(order, b));
}

bool canBeText(FieldType type) {
    return type != FieldType::Empty && type != FieldType::HostOnly && type != FieldType::Memo;
}

/// Whether a text such as "1.234" is a thousand for those who write decimals behind a comma.
bool mayBeGrouped(std::string_view text) {
    const std::size_t first = std::min(text.find_first_not_of(" +-0"), text.size());
    const std::size_t point = text.find('.', first);
    return point != text.npos && point > first && point <= first + 3 && text.size() == point + 4;
}

/// What stands in the numbers of a column, as far as its type depends on it.
struct ColumnSigns {
    bool hasDecimalComma = false;
    bool hasDecimalPoint = false;
    bool mayHaveThousands = false;
};

/// The type of a column's text, in which a comma may be the decimal sign if it doesn't part the columns. Codes such as
/// "007,5" stay texts.
FieldType guessType(std::string_view text, char delimiter, ColumnSigns& signs) {
    if (delimiter == ',') return GuessFieldTypeOfText(text);
    const std::size_t first = std::min(text.find_first_not_of(" +-"), text.size());
    const bool isCode = text.size() > first + 1 && text[first] == '0' && platform::isDigit(text[first + 1]);
    const bool hasComma = !isCode && text.find(',') != text.npos && numberOfCell(text);
    signs.hasDecimalComma = signs.hasDecimalComma || hasComma;
    if (text.find('.') != text.npos) (mayBeGrouped(text) ? signs.mayHaveThousands : signs.hasDecimalPoint) = true;
    return hasComma ? FieldType::Float : GuessFieldTypeOfText(text);
}

/// The column without its quotes; `aside` holds it when it had any.
std::string_view unquoted(std::string_view column, std::string& aside) {
    if (!column.starts_with('"')) return column;
    aside = UnquoteText(column);
    return aside;
}

class DelimitedDriver : public TableDriver {
public:
    explicit DelimitedDriver(TableData& data)
        : TableDriver(data),
          options_(std::get<DelimitedOptions>(data.options)),
          lines_(data.file, options_.charset, options_.delimiter) {}

    bool canCreate(const FieldList& fields) const override {
        return allowsColumns(fields.size()) && !fields.empty() &&
               std::ranges::all_of(fields, canBeText, &FieldRecord::type) && titleLine(fields).size() <= maxWrittenLine;
    }

    bool create(FieldList& fields) override {
        if (!OpenFileId(data().file, AccessMode::Create)) return false;
        const bool written = lines_.CountDelimitedLines() && (!options_.titles || lines_.append(titleLine(fields)));
        created_ = CloseFileId(data().file) && written;
        if (!created_) DeleteFileById(data().file);
        return created_;
    }

    /// Comma-delimited data is only made and described; its definition then calls it plain delimited text.
    bool open(FieldList&) override { return (isPlain() || created_) && OpenDelimitedAccess(AccessMode::Read) && end(); }

    bool describe(FieldList& fields) override {
        if (!OpenDelimitedAccess(AccessMode::Read)) return false;
        const bool described = ScanDelimitedColumns(fields);
        return end() && described;
    }

    bool begin(AccessMode mode) override { return isPlain() && OpenDelimitedAccess(mode); }
    bool commit() override { return !std::exchange(appended_, false) || SyncFileId(data().file); }

    bool end() override {
        const bool written = commit();
        return CloseFileId(data().file) && written;
    }

    RowRead read(std::int32_t row, FieldList& fields) override {
        const std::string* line = lines_.SeekDelimitedLine(row - 1 + titleLines());
        if (line == nullptr) return RowRead::Failed;
        DelimitedLine columns = split(TrimTrailingBlanks(*line));
        rowRead_ = row;
        noNumbers_.clear();
        for (FieldRecord& field : fields) {
            if (const auto number = field.type == FieldType::Float ? columns.takePlainNumber() : std::nullopt) {
                field.value.kind = FieldType::Float;
                field.value.real = *number;
                continue;
            }
            if (!canBeText(field.type)) return RowRead::Failed;
            const std::string_view column = TrimTrailingBlanks(columns.NextDelimitedToken().value_or(""));
            const std::string_view content = unquoted(column, aside_);
            if (!makeValueFromCell(content, field.type, field.decimals, field.value))
                noNumbers_.push_back(&field - fields.data());
            if (field.type != FieldType::Char) continue;
            std::string& text = field.value.text;
            ConvertStringInPlace(text, options_.charset, valueCharset());
            if (field.width > 0) text.resize(CutText(text, field.width, valueCharset()).size());
        }
        return RowRead::Read;
    }

    bool lacksNumber(std::int32_t row, const FieldList& fields, std::size_t field) override {
        FieldList aside;
        if (row != rowRead_ && read(row, aside = fields) != RowRead::Read) return false;
        return std::ranges::find(noNumbers_, field) != noNumbers_.end();
    }

    bool insert(const FieldList& fields) override {
        std::string line;
        for (const FieldRecord& field : fields) {
            if (&field != &fields.front()) line += options_.delimiter;
            line += columnText(field);
        }
        if (!writable_ || line.size() > maxWrittenLine || !lines_.append(line)) return false;
        appended_ = true;
        return true;
    }

private:
    bool isPlain() const { return data().type == TableDataType::Ascii; }
    int titleLines() const { return options_.titles ? 1 : 0; }
    DelimitedLine split(std::string_view line) const { return {line, options_.delimiter, options_.charset}; }

    bool OpenDelimitedAccess(AccessMode mode) {
        writable_ = mode != AccessMode::Read;
        rowRead_ = 0;
        if (!OpenFileId(data().file, writable_ ? AccessMode::Update : AccessMode::Read)) return false;
        if (!lines_.CountDelimitedLines() || lines_.count() < titleLines()) {
            CloseFileId(data().file);
            return false;
        }
        data().rowCount = lines_.count() - titleLines();
        return true;
    }

    std::string titleLine(const FieldList& fields) const {
        std::string line;
        for (const FieldRecord& field : fields) {
            if (!line.empty()) line += options_.delimiter;
            AppendQuotedText(line, ConvertStringCharset(field.name, valueCharset(), options_.charset));
        }
        return line;
    }

    std::string columnText(const FieldRecord& field) const {
        const TableValue& value = field.value;
        const bool isExact = value.kind == FieldType::Float && value.real != numericNull;
        std::string text = isExact ? platform::formatExact(value.real) : ValueToText(value, field.decimals);
        ConvertStringInPlace(text, valueCharset(), options_.charset);
        std::ranges::replace_if(text, [](char byte) { return byte == '\r' || byte == '\n'; }, ' ');
        // Between spaces an empty column would not be seen.
        const bool wouldSplit = text.empty() ? options_.delimiter == ' ' : text.find(options_.delimiter) != text.npos;
        return value.kind == FieldType::Char || wouldSplit ? QuoteText(text) : text;
    }

    bool ScanDelimitedColumns(FieldList& fields) {
        fields.assign(1, {});
        if (options_.titles && !readTitles(fields)) return false;
        signs_.assign(fields.size(), {});
        for (std::int32_t number = titleLines(); number < lines_.count(); ++number) {
            const std::string* line = lines_.SeekDelimitedLine(number);
            if (line == nullptr || !widenFields(fields, TrimTrailingBlanks(*line))) return false;
        }
        for (std::size_t index = 0; index < fields.size(); ++index) {
            FieldRecord& field = fields[index];
            if (field.name.empty()) field.name = "COL" + std::to_string(index + 1);
            if (hasUnclearPoints(signs_[index])) field.type = FieldType::Char;
            if (field.type == FieldType::Empty) field = {.name = field.name, .type = FieldType::Char};
            field.width = std::max(field.width, 1);
        }
        return true;
    }

    /// Whether a column's "1.234" may be a thousand, since its file writes decimals behind a comma. It is a text then:
    /// a number could be wrong by a factor of 1000.
    bool hasUnclearPoints(const ColumnSigns& signs) const {
        const bool hasCommasElsewhere = std::ranges::any_of(signs_, &ColumnSigns::hasDecimalComma);
        return signs.mayHaveThousands && (signs.hasDecimalComma || (hasCommasElsewhere && !signs.hasDecimalPoint));
    }

    bool readTitles(FieldList& fields) {
        const std::string* line = lines_.SeekDelimitedLine(0);
        if (line == nullptr) return false;
        DelimitedLine columns = split(options_.delimiter == ' ' ? TrimTrailingBlanks(*line) : *line);
        for (std::size_t index = 0; const auto column = columns.NextDelimitedToken(); ++index) {
            if (!allowsColumns(index + 1)) return false;
            fields.resize(index + 1);
            const std::string title = UnquoteText(TrimTrailingBlanks(*column));
            fields[index].name =
                MakeValidIdentifier(ConvertStringCharset(title, options_.charset, valueCharset()), valueCharset());
        }
        return true;
    }

    bool widenFields(FieldList& fields, std::string_view line) {
        DelimitedLine columns = split(line);
        for (std::size_t index = 0; const auto column = columns.NextDelimitedToken(); ++index) {
            if (index == fields.size()) {
                if (!allowsColumns(index + 1)) return false;
                fields.emplace_back();
                signs_.emplace_back();
            }
            FieldRecord& field = fields[index];
            if (field.type != FieldType::Char)
                field.type = widerType(field.type, guessType(*column, options_.delimiter, signs_[index]));
            const std::size_t width = std::min<std::size_t>(unquoted(*column, aside_).size(), maxCharWidth);
            field.width = std::max(field.width, static_cast<int>(width));
        }
        return true;
    }

    const DelimitedOptions options_;
    NumberedLines lines_;
    std::string aside_;
    std::vector<ColumnSigns> signs_;
    std::int32_t rowRead_ = 0;
    std::vector<std::size_t> noNumbers_;  ///< The numeric fields of that row in whose columns no number stands.
    bool created_ = false;
    bool writable_ = false;
    bool appended_ = false;
};

}  // namespace

std::unique_ptr<TableDriver> MakeDelimitedDriver(TableData& data) {
    return std::make_unique<DelimitedDriver>(data);
}

}  // namespace tabrix
