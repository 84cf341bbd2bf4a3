#pragma once

#include <cstdint>
#include <optional>

#include "platform/door.h"

// Dates of the Gregorian calendar, extended backwards, and times of day. Functions that can be given a number that is
// no date or time answer with an empty optional and leave the message to their caller.

namespace tabrix LU_DOOR {

struct DateParts {
    std::int16_t year = 0;
    std::uint8_t month = 0;
    std::uint8_t day = 0;

    bool isEmpty() const { return month == 0 || day == 0; }
    bool operator==(const DateParts&) const = default;
};

struct TimeParts {
    std::int8_t hour = -1;
    std::uint8_t minute = 0;
    std::uint8_t second = 0;
    std::uint16_t milliseconds = 0;

    bool isNull() const { return hour < 0; }
    bool operator==(const TimeParts&) const = default;
};

struct DateTimeParts {
    DateParts date;
    TimeParts time;

    bool isNull() const { return date.isEmpty() || time.isNull(); }
    bool operator==(const DateTimeParts&) const = default;
};

inline constexpr TimeParts midnight{.hour = 0};
inline constexpr std::int32_t millisecondsPerDay = 86'400'000;

/// What the comparisons answer beside -1, 0 and 1 when just one side is empty, or the two have no order.
inline constexpr int unordered = -2;

bool IsLeapYear(int year);
int DaysInMonth(int month, bool leapYear);
/// Makes a date; none unless that day exists.
std::optional<DateParts> MakeDate(int year, int month, int day);
std::optional<TimeParts> MakeTime(int hour, int minute, int second, int milliseconds);

/// Days since 1 March of the year 0; -1 for the empty date and negative years.
std::int32_t DayNumberFromDate(DateParts date);
/// The date of such a day number; none for 0 and below.
std::optional<DateParts> DateFromDayNumber(std::int32_t dayNumber);
std::optional<DateParts> AddDaysToDate(std::int32_t days, DateParts date);

/// The number yyyymmdd; 0 is the empty date.
std::int32_t PackDate(DateParts date);
std::optional<DateParts> DateFromPacked(std::int64_t packed);

/// The number HHMMSSmmm; -1, and on the way back every negative number, is the null time.
std::int32_t PackTime(TimeParts time);
std::optional<TimeParts> TimeFromPacked(std::int64_t packed);

/// Milliseconds since midnight; the null time as for `PackTime`.
std::int32_t TimeToMilliseconds(TimeParts time);
std::optional<TimeParts> TimeFromMilliseconds(std::int32_t milliseconds);

/// The number yyyymmddHHMMSSmmm; -1, and on the way back 0 and below, is null.
std::int64_t PackDateTime(DateTimeParts moment);
std::optional<DateTimeParts> DateTimeFromPacked(std::int64_t packed);

int CompareDates(DateParts a, DateParts b);
int CompareTimes(TimeParts a, TimeParts b);
int CompareDateTimes(DateTimeParts a, DateTimeParts b);

/// The present moment by the local clock, in whole seconds.
DateTimeParts GetCurrentDateTime();
DateParts GetTodayDate();

}  // namespace tabrix
