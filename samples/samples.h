// The sample tables. All are invented, and the same on every machine.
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
/// Four roads across that landscape, with a name and a speed limit.
void writeRoads(const std::string& path);
/// Twelve districts that cover it, with their population and households.
void writeDistricts(const std::string& path);
/// Six school areas that cover it too, across the districts' borders.
void writeSchoolAreas(const std::string& path);
/// Small regions whose cover is known, to teach a classifier with: lake, field, forest and rock.
void writeTeachingRegions(const std::string& path);
/// 400 measurements of temperature and noise in a town, in longitude and latitude.
void writeTown(const std::string& path);

inline constexpr const char* landscapeClause = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";
inline constexpr double widthKm = 12;
inline constexpr double heightKm = 9;

/// The place in the landscape so many kilometres from its south-west corner.
inline tabrix::TbxlPoint landscapePlace(double x, double y) {
    return {494'000 + 1000 * x, 5'420'000 + 1000 * y};
}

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
