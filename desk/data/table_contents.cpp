#include "desk/data/table_contents.h"

#include <algorithm>
#include <cmath>

#include "desk/data/host_error.h"
#include "platform/text.h"
#include "tables/marked_text.h"

namespace desk {

using tabrix::TableValue;

Column::Column(const ColumnDefinition& definition, tabrix::CharsetId charset)
    : Column(tabrix::makeFieldInfo(tabrix::Utf8ToCharsetText(definition.name, charset).value_or(definition.name),
                                   definition.type, definition.width, definition.decimals),
             charset) {}

std::string Column::name() const {
    return toUtf8(platform::fieldText(field_.name));
}

void Column::append(const TableValue& value) {
    if (holdsNumbers()) {
        numbers_.push_back(tabrix::IsIntegerKind(value.kind) ? static_cast<double>(value.integer) : value.real);
    } else if (holdsTexts()) {
        texts_.push_back(value.text);
    } else {
        others_.push_back(value);
    }
}

void Column::appendText(std::string_view text) {
    const bool isText = type() == FieldType::Char;
    const std::string stored = isText ? tabrix::textForTable(text, charset_) : std::string(text);
    // One that stays in UTF-8 is cut once it is written.
    const bool isCut = isText && !tabrix::markedUtf8(stored);
    TableValue value;
    tabrix::MakeValueFromText(stored, type(), isCut ? field_.width : 0,
                              type() == FieldType::Decimal ? field_.decimals : -1, value);
    append(value);
}

TableValue Column::value(int row) const {
    if (holdsTexts()) return {.kind = type(), .text = texts_[row - 1]};
    if (!holdsNumbers()) return others_[row - 1];
    const double number = numbers_[row - 1];
    if (!tabrix::IsIntegerKind(type())) return TableValue::ofReal(number, type());
    return number == tabrix::numericNull ? TableValue::ofReal(number)
                                         : TableValue::ofInteger(std::llround(number), type());
}

std::string Column::text(int row) const {
    return toUtf8(tabrix::ValueToText(value(row), type() == FieldType::Decimal ? field_.decimals : -1));
}

std::string Column::toUtf8(std::string_view bytes) const {
    const auto marked = tabrix::markedUtf8(bytes);
    return marked ? std::string(*marked) : tabrix::CharsetTextToUtf8(bytes, charset_).value_or(std::string(bytes));
}

void TableContents::addColumn(const ColumnDefinition& definition) {
    Column added(definition, charset);
    for (const Column& column : columns) {
        if (platform::equalsNoCase(column.name(), added.name())) {
            throw HostError("There is already a column " + inQuotes(added.name()) + ".");
        }
    }
    for (int row = 1; row <= rowCount(); ++row) appendUnfilled(added);
    columns.push_back(std::move(added));
}

int TableContents::addRow(const std::vector<std::string>& texts, const geo::MapObject& object) {
    if (texts.size() > columns.size()) throw HostError("The row has more values than the table has columns.");
    for (std::size_t index = 0; index < columns.size(); ++index) {
        index < texts.size() ? columns[index].appendText(texts[index]) : appendUnfilled(columns[index]);
    }
    deleted.push_back(false);
    if (objects) objects->set(rowCount(), object);
    return rowCount();
}

bool TableContents::addRowsOf(const TableContents& earlier, int first) {
    const auto isSame = [](const Column& a, const Column& b) {
        return a.name() == b.name() && a.type() == b.type() && a.field().width == b.field().width &&
               a.field().decimals == b.field().decimals;
    };
    const auto [other, itsOwn] = std::ranges::mismatch(earlier.columns, columns, isSame);
    if (other != earlier.columns.end() || charset != earlier.charset) return false;
    if (objects.has_value() != earlier.objects.has_value()) return false;
    if (objects && !geo::AreCoordSysIdentical(objects->system(), earlier.objects->system())) return false;

    for (int row = first; row <= earlier.rowCount(); ++row) {
        for (std::size_t column = 0; column < columns.size(); ++column) {
            const bool isKnown = column < earlier.columns.size();
            isKnown ? columns[column].append(earlier.columns[column].value(row)) : appendUnfilled(columns[column]);
        }
        deleted.push_back(earlier.deleted[row - 1]);
        if (objects) objects->set(rowCount(), earlier.objects->object(row));
    }
    return true;
}

void TableContents::appendUnfilled(Column& column) const {
    const bool canLack = tabrix::IsIntegerKind(column.type()) ? canLackIntegers : tabrix::IsNumericKind(column.type());
    canLack ? column.appendMissing() : column.appendText("");
}

}  // namespace desk
