#include <numbers>

#include "platform/text.h"
#include "samples/samples.h"
#include "tables/access/row_writer.h"

namespace samples {
namespace {

constexpr int stationCount = 400;
constexpr tabrix::TbxlPoint centre{9.02, 48.955};
constexpr tabrix::TbxlPoint kilometresPerDegree{73.1, 111.2};
constexpr double radiusKm = 2.4;

constexpr Band bands[] = {{18, 0x4A86C5}, {19, 0x8DBFDC}, {20, 0xF3DC8C}, {21, 0xF09B55}, {30, 0xD2482F}};

// At so many kilometres east and north of the market square.

/// On a summer night: warm between the houses and at the works, cool in the park and along the river.
double temperatureAt(double x, double y) {
    return 17.6 + 4.2 * bell(std::hypot(x, y), 1.3) + 2.4 * bell(std::hypot(x - 1.5, y + 0.7), 0.5) -
           2 * bell(std::hypot(x + 0.7, y - 0.5), 0.4) - 0.9 * bell(y + 1 - 0.3 * std::sin(2 * x), 0.25);
}

/// Loud along the main road and the ring.
double noiseAt(double x, double y) {
    return 41 + 24 * std::max(bell(y - 0.4 * x, 0.22), 0.7 * bell(std::hypot(x, y) - 1.4, 0.18)) +
           7 * bell(std::hypot(x, y), 1);
}

}  // namespace

void writeTown(const std::string& path) {
    using tabrix::FieldType;
    using tabrix::makeFieldInfo;
    tabrix::RowWriter table(
        path, {{makeFieldInfo("Station", FieldType::Char, 8), makeFieldInfo("Temperature", FieldType::Float),
                makeFieldInfo("Noise", FieldType::Float)},
               coordSysOf("CoordSys Earth Projection 1, 104")});
    Chance chance(2);
    for (int station = 1; station <= stationCount; ++station) {
        // More stations stand in the middle than at the edge.
        const double distance = radiusKm * std::pow(chance(), 0.65);
        const double bearing = 2 * std::numbers::pi * chance();
        const double x = 1.25 * distance * std::sin(bearing);
        const double y = distance * std::cos(bearing);
        const double temperature = roundedTo(temperatureAt(x, y) + 0.3 * (chance() - 0.5), 10);
        const double noise = roundedTo(noiseAt(x, y) + 3 * (chance() - 0.5), 10);
        const tabrix::TbxlObject point =
            dot({centre.x + x / kilometresPerDegree.x, centre.y + y / kilometresPerDegree.y}, temperature, bands, 7);
        table.add({platform::formatted("S%03d", station), temperature, noise}, &point);
    }
    table.finish();
}

}  // namespace samples
