// Units of length, under the numbers that the host, its files and ours have for them.
#pragma once

#include <cstdint>

namespace platform {

/// 14-29 and 33-37 are units of area.
namespace unit {
inline constexpr std::int16_t mile = 0;
inline constexpr std::int16_t kilometre = 1;
inline constexpr std::int16_t inch = 2;
inline constexpr std::int16_t foot = 3;
inline constexpr std::int16_t yard = 4;
inline constexpr std::int16_t millimetre = 5;
inline constexpr std::int16_t centimetre = 6;
inline constexpr std::int16_t metre = 7;
inline constexpr std::int16_t surveyFoot = 8;
inline constexpr std::int16_t nauticalMile = 9;
inline constexpr std::int16_t twip = 10;
inline constexpr std::int16_t point = 11;
inline constexpr std::int16_t pica = 12;
inline constexpr std::int16_t degree = 13;
inline constexpr std::int16_t link = 30;
inline constexpr std::int16_t chain = 31;
inline constexpr std::int16_t rod = 32;
inline constexpr std::int16_t count = 38;
}  // namespace unit

/// The length of a unit in metres; 0 for a number that is no unit of length, such as that of the degree.
constexpr double metresIn(int unitNumber) {
    constexpr double inch = 0.0254;
    constexpr double surveyFoot = 1200.0 / 3937;
    switch (unitNumber) {
        case unit::mile: return 1609.344;
        case unit::kilometre: return 1000;
        case unit::inch: return inch;
        case unit::foot: return 0.3048;
        case unit::yard: return 0.9144;
        case unit::millimetre: return 0.001;
        case unit::centimetre: return 0.01;
        case unit::metre: return 1;
        case unit::surveyFoot: return surveyFoot;
        case unit::nauticalMile: return 1852;
        case unit::twip: return inch / 1440;
        case unit::point: return inch / 72;
        case unit::pica: return inch / 6;
        case unit::link: return 0.66 * surveyFoot;
        case unit::chain: return 66 * surveyFoot;
        case unit::rod: return 16.5 * surveyFoot;
        default: return 0;
    }
}

}  // namespace platform
