#include "tables/values/date_time.h"

#include <array>
#include <chrono>
#include <ctime>
#include <limits>

namespace tabrix {
namespace {

constexpr std::chrono::sys_days dayZero = std::chrono::year(0) / std::chrono::March / 1;
constexpr std::chrono::sys_days lastDay = std::chrono::year::max() / std::chrono::December / 31;
constexpr std::int64_t packedTimeRange = 1'000'000'000;

int compareUnlessEmpty(bool aEmpty, bool bEmpty, std::int64_t a, std::int64_t b) {
    if (aEmpty || bEmpty) return aEmpty == bEmpty ? 0 : unordered;
    return (a > b) - (a < b);
}

}  // namespace

bool IsLeapYear(int year) {
    return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
}

int DaysInMonth(int month, bool leapYear) {
    constexpr std::array lengths{31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    if (month < 1 || month > 12) return 0;
    return month == 2 && leapYear ? 29 : lengths[month - 1];
}

std::optional<DateParts> MakeDate(int year, int month, int day) {
    if (year < 0 || year > std::numeric_limits<std::int16_t>::max()) return std::nullopt;
    if (day < 1 || day > DaysInMonth(month, IsLeapYear(year))) return std::nullopt;
    return DateParts{static_cast<std::int16_t>(year), static_cast<std::uint8_t>(month), static_cast<std::uint8_t>(day)};
}

std::optional<TimeParts> MakeTime(int hour, int minute, int second, int milliseconds) {
    const auto below = [](int n, int limit) { return n >= 0 && n < limit; };
    if (!below(hour, 24) || !below(minute, 60) || !below(second, 60) || !below(milliseconds, 1000)) return std::nullopt;
    return TimeParts{static_cast<std::int8_t>(hour), static_cast<std::uint8_t>(minute),
                     static_cast<std::uint8_t>(second), static_cast<std::uint16_t>(milliseconds)};
}

std::int32_t DayNumberFromDate(DateParts date) {
    if (date.isEmpty() || date.year < 0) return -1;
    const std::chrono::sys_days day = std::chrono::year(date.year) / date.month / date.day;
    return static_cast<std::int32_t>((day - dayZero).count());
}

std::optional<DateParts> DateFromDayNumber(std::int32_t dayNumber) {
    const std::chrono::sys_days day = dayZero + std::chrono::days(dayNumber);
    if (dayNumber <= 0 || day > lastDay) return std::nullopt;
    const std::chrono::year_month_day date(day);
    return MakeDate(static_cast<int>(date.year()), static_cast<int>(static_cast<unsigned>(date.month())),
                    static_cast<int>(static_cast<unsigned>(date.day())));
}

std::optional<DateParts> AddDaysToDate(std::int32_t days, DateParts date) {
    std::int32_t dayNumber = 0;
    if (date.isEmpty() || __builtin_add_overflow(days, DayNumberFromDate(date), &dayNumber)) return std::nullopt;
    return DateFromDayNumber(dayNumber);
}

std::int32_t PackDate(DateParts date) {
    return date.year * 10000 + date.month * 100 + date.day;
}

std::optional<DateParts> DateFromPacked(std::int64_t packed) {
    if (packed == 0) return DateParts{};
    if (packed < 0 || packed > std::numeric_limits<std::int32_t>::max()) return std::nullopt;
    const auto digits = static_cast<int>(packed);
    return MakeDate(digits / 10000, digits / 100 % 100, digits % 100);
}

std::int32_t PackTime(TimeParts time) {
    if (time.isNull()) return -1;
    return (time.hour * 10000 + time.minute * 100 + time.second) * 1000 + time.milliseconds;
}

std::optional<TimeParts> TimeFromPacked(std::int64_t packed) {
    if (packed < 0) return TimeParts{};
    if (packed >= packedTimeRange) return std::nullopt;
    const auto digits = static_cast<int>(packed);
    return MakeTime(digits / 10'000'000, digits / 100'000 % 100, digits / 1000 % 100, digits % 1000);
}

std::int32_t TimeToMilliseconds(TimeParts time) {
    if (time.isNull()) return -1;
    return (time.hour * 3600 + time.minute * 60 + time.second) * 1000 + time.milliseconds;
}

std::optional<TimeParts> TimeFromMilliseconds(std::int32_t milliseconds) {
    if (milliseconds < 0) return TimeParts{};
    const int seconds = milliseconds / 1000;
    return MakeTime(seconds / 3600, seconds / 60 % 60, seconds % 60, milliseconds % 1000);
}

std::int64_t PackDateTime(DateTimeParts moment) {
    return moment.isNull() ? -1 : PackDate(moment.date) * packedTimeRange + PackTime(moment.time);
}

std::optional<DateTimeParts> DateTimeFromPacked(std::int64_t packed) {
    if (packed <= 0) return DateTimeParts{};
    const auto date = DateFromPacked(packed / packedTimeRange);
    const auto time = TimeFromPacked(packed % packedTimeRange);
    if (!date || !time) return std::nullopt;
    return date->isEmpty() ? DateTimeParts{} : DateTimeParts{*date, *time};
}

int CompareDates(DateParts a, DateParts b) {
    return compareUnlessEmpty(a.isEmpty(), b.isEmpty(), PackDate(a), PackDate(b));
}

int CompareTimes(TimeParts a, TimeParts b) {
    return compareUnlessEmpty(a.isNull(), b.isNull(), PackTime(a), PackTime(b));
}

int CompareDateTimes(DateTimeParts a, DateTimeParts b) {
    return compareUnlessEmpty(a.isNull(), b.isNull(), PackDateTime(a), PackDateTime(b));
}

DateTimeParts GetCurrentDateTime() {
    constexpr DateTimeParts noClock{{3001, 1, 1}, midnight};
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    if (localtime_r(&now, &local) == nullptr) return noClock;
    return {MakeDate(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday).value_or(noClock.date),
            MakeTime(local.tm_hour, local.tm_min, local.tm_sec, 0).value_or(noClock.time)};
}

DateParts GetTodayDate() {
    return GetCurrentDateTime().date;
}

}  // namespace tabrix
