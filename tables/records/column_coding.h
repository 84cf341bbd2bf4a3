#pragma once

#include <cstdint>
#include <string>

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
    bool writesUtf8 = false;
};

/// A text of the file in the set of the values.
std::string textFromFile(std::string_view text, const TextSets& sets);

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
