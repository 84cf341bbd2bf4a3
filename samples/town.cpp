#include "samples/town.h"

#include <numbers>

#include "platform/text.h"
#include "tables/row_writer.h"

namespace samples {
namespace {

using namespace town;

constexpr int stationCount = 400;
constexpr double radiusKm = 2.4;

constexpr Band bands[] = {{18, 0x4A86C5}, {19, 0x8DBFDC}, {20, 0xF3DC8C}, {21, 0xF09B55}, {30, 0xD2482F}};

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
