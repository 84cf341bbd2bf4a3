#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/text/charset.h"
#include "tables/values/table_value.h"

namespace tabrix LU_DOOR {

/// How the bytes of a column hold its value.
enum class ColumnCoding : std::uint8_t {
    Unsupported,
    BlankPaddedText,
    ZeroPaddedText,
    // Numbers, dates and times as text, for other dBASE readers.
    DecimalText,
    IntegerText,
    LogicalText,
    DateText,
    TimeText,
    DateTimeText,
    // Little-endian, in native files.
    Int16,
    Int32,
    Int64,
    Double,
    LogicalByte,
    DateBytes,
    Milliseconds,
    DateAndMilliseconds,
};

/// Where a field lies in a record, and in what form.
struct Column {
    ColumnCoding coding = ColumnCoding::Unsupported;
    FieldType type = FieldType::Empty;
    std::uint32_t offset = 0;
    std::uint32_t width = 0;
    int decimals = 0;
};

/// The character sets on the two sides of a column.
struct TextSets {
    CharsetId file;
    CharsetId values;
    /// Texts of the file that make sound UTF-8 are such, whatever its set.
    bool readsUtf8 = false;
    /// Whether the file's texts are in UTF-8, so that new ones are to be. It looks for the answer in the file, so only
    /// a text beyond ASCII is worth the question. Null where they never are.
    const std::function<bool()>* isInUtf8 = nullptr;
};

/// A text of a UTF-8 file, without a last character that its column had no room for. Empty when it isn't UTF-8.
std::string_view utf8In(std::string_view text);

/// Puts a text of the file into the set of the values.
void convertFromFile(std::string& text, const TextSets& sets);

/// Fills a value from its column of a record. Bytes that spell no value give the empty one.
void DecodeColumn(const Column& column, const char* record, const TextSets& sets, TableValue& value);

/// Whether a column that reads as 0 lacks its number.
bool HoldsNoNumber(const Column& column, const char* record);

/// Writes a value into its column, and nowhere else. False for a whole number, date or time that the column is too
/// narrow for. Fails when the value can't be converted into the column's type.
bool EncodeColumn(const Column& column, const TableValue& value, const TextSets& sets, bool trimText, char* record);

/// A number in exactly `width` characters. When it is too long, first the 0 before the point goes, then decimals; when
/// even the whole part is, the nearest number that fits stands in its place.
std::string FormatFixedDecimal(std::size_t width, int decimals, double value);

}  // namespace tabrix
