// The sample tables. Both are invented, and the same on every machine.
#pragma once

#include <cmath>
#include <cstdint>
#include <random>
#include <span>
#include <string>

#include "tables/Tabrix.h"

namespace samples {

/// 20,000 heights of a landscape with a lake, a ridge and a plain, in a transverse Mercator projection.
void writeLandscape(const std::string& path);
/// 400 measurements of temperature and noise in a town, in longitude and latitude.
void writeTown(const std::string& path);

/// Numbers from 0 up to 1. The standard's distributions differ between libraries, its engines don't.
class Chance {
public:
    explicit Chance(std::uint32_t seed) : engine_(seed) {}
    double operator()() { return static_cast<double>(engine_()) / 0x1p32; }

private:
    std::mt19937 engine_;
};

/// 1 at distance 0, falling to a third at distance `width`.
inline double bell(double distance, double width) {
    return std::exp(-(distance / width) * (distance / width));
}

inline double roundedTo(double value, double stepsPerUnit) {
    return std::round(value * stepsPerUnit) / stepsPerUnit;
}

/// The colour of the values up to `limit`.
struct Band {
    double limit;
    std::uint32_t colour;
};

/// A dot in the colour of its value's band; the last band takes all that is above.
inline tabrix::TbxlObject dot(tabrix::TbxlPoint place, double value, std::span<const Band> bands, std::int16_t size) {
    constexpr std::int16_t circle = 34;
    while (bands.size() > 1 && value > bands.front().limit) bands = bands.subspan(1);
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Point;
    object.point = {place, {.vector = {circle, bands.front().colour, size}}};
    return object;
}

inline tabrix::TbxlCoordSys coordSysOf(const char* clause) {
    tabrix::TbxlCoordSys system;
    tabrix::checkResult(tabrix::TbxlParseCoordSys(clause, &system));
    return system;
}

}  // namespace samples
