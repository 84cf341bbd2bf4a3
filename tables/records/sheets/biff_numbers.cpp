#include "tables/records/sheets/biff_numbers.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/text.h"
#include "tables/records/sheets/worksheet.h"

namespace tabrix {
namespace {

constexpr std::size_t codeDigits = 5;

std::optional<DateTimeParts> ExcelSerialToDateTime(double serial, bool from1904) {
    if (serial < 0 || serial >= lastSerialDay + 1) return std::nullopt;
    auto day = static_cast<std::int32_t>(serial);
    const auto milliseconds = static_cast<std::int32_t>(std::lround((serial - day) * millisecondsPerDay));
    day += milliseconds / millisecondsPerDay;
    const auto date = from1904 ? AddDaysToDate(day, {1904, 1, 1}) : dateOfSerialDay(day);
    const auto time = TimeFromMilliseconds(milliseconds % millisecondsPerDay);
    if (!date || !time || date->year > 9999) return std::nullopt;
    return DateTimeParts{*date, *time};
}

std::string withLeadingZeros(double number) {
    std::size_t zeros = codeDigits - 1;
    for (double least = 1; zeros > 0 && (number < least || number > 10 * least - 1); least *= 10) --zeros;
    return std::string(zeros, '0') + FormatRealGeneral(number);
}

}  // namespace

NumberFormatKind ClassifyNumberFormat(std::string_view format) {
    bool date = false;
    bool time = false;
    for (std::size_t at = 0; at < format.size(); ++at) {
        const char sign = platform::lowerAscii(format[at]);
        if (sign == '"' || sign == '[') {
            at = std::min(format.find(sign == '[' ? ']' : '"', at + 1), format.size());
        } else if (sign == '\\') {
            ++at;
        } else if (sign == '0') {
            const std::size_t end = std::min(format.find_first_not_of('0', at), format.size());
            // Five zeros behind a point are decimals, as coordinates often have them.
            if (end - at == codeDigits && !format.substr(0, at).ends_with('.')) return NumberFormatKind::FiveDigits;
            at = end - 1;
        }
        date = date || sign == 'd' || sign == 'y';
        time = time || sign == 'h' || sign == 's';
    }
    if (date) return time ? NumberFormatKind::DateTime : NumberFormatKind::Date;
    return time ? NumberFormatKind::Time : NumberFormatKind::Plain;
}

NumberFormatKind builtInFormatKind(int index) {
    if (index >= 14 && index <= 17) return NumberFormatKind::Date;
    if (index >= 18 && index <= 21) return NumberFormatKind::Time;
    return index == 22 ? NumberFormatKind::DateTime : NumberFormatKind::Plain;
}

double decodeRk(std::uint32_t rk) {
    const bool isWhole = (rk & 2U) != 0;
    const double number =
        isWhole ? static_cast<std::int32_t>(rk) >> 2 : std::bit_cast<double>(std::uint64_t{rk & ~3U} << 32);
    return (rk & 1U) != 0 ? number / 100 : number;
}

TableValue formattedNumber(double number, NumberFormatKind kind, bool from1904) {
    if (!std::isfinite(number)) return {};
    if (kind == NumberFormatKind::Plain) return TableValue::ofReal(number);
    if (kind == NumberFormatKind::FiveDigits) return TableValue::ofText(withLeadingZeros(number));
    const std::optional<DateTimeParts> moment = ExcelSerialToDateTime(number, from1904);
    if (!moment) return {};
    if (kind == NumberFormatKind::Date) return TableValue::ofDate(moment->date);
    return kind == NumberFormatKind::Time ? TableValue::ofTime(moment->time) : TableValue::ofDateTime(*moment);
}

}  // namespace tabrix
