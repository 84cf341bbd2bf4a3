#include <algorithm>

#include "samples/samples.h"
#include "tables/row_writer.h"

namespace samples {
namespace {

constexpr int pointCount = 20'000;
constexpr double lakeLevel = 212;

constexpr Band bands[] = {{lakeLevel, 0x3C8DD0}, {245, 0x4FA865}, {275, 0x7DBB62}, {330, 0xB4C761}, {420, 0xDDBE5C},
                          {540, 0xCF924A},       {680, 0xA9663F}, {820, 0x7F4F3C}, {1000, 0x594744}};

/// Waves of ever shorter length in changing directions, between about -1 and 1.
double roughness(double x, double y) {
    constexpr double goldenAngle = 2.399963;
    double sum = 0;
    for (int wave = 0; wave < 12; ++wave) {
        const double frequency = 1.3 * std::pow(1.25, wave);
        const double along = x * std::cos(wave * goldenAngle) + y * std::sin(wave * goldenAngle);
        sum += std::sin(frequency * along + 1.7 * wave) / frequency;
    }
    return sum / 2;
}

/// In metres, at so many kilometres from the south-west corner.
double heightAt(double x, double y) {
    const double rough = roughness(x, y);
    const double plain = 232 + 5 * y + 1.5 * (widthKm - x) + 9 * rough;
    const double crest = 5.2 + 0.27 * x + 0.45 * std::sin(0.8 * x);
    const double ridge = 560 * bell(y - crest, 1.35) * bell(x - 4.6, 5.5) * (1 + 0.3 * rough);
    const double basin = 95 * bell(std::hypot((x - 7.6) / 1.7, y - 3.1 - 0.15 * (x - 7.6)) + 0.35 * rough, 1.35);
    return std::max(plain + ridge - basin, lakeLevel);
}

}  // namespace

void writeLandscape(const std::string& path) {
    using tabrix::FieldType;
    using tabrix::makeFieldInfo;
    tabrix::RowWriter table(path,
                            {{makeFieldInfo("Height", FieldType::Float), makeFieldInfo("Cover", FieldType::Char, 8)},
                             coordSysOf(landscapeClause)});
    Chance chance(1);
    for (int row = 0; row < pointCount; ++row) {
        const double x = widthKm * chance();
        const double y = heightKm * chance();
        const double height = roundedTo(heightAt(x, y), 10);
        const char* cover = height <= lakeLevel ? "Lake" : height < 320 ? "Field" : height < 680 ? "Forest" : "Rock";
        const tabrix::TbxlObject point = dot(landscapePlace(x, y), height, bands, 5);
        table.add({height, cover}, &point);
    }
    table.finish();
}

}  // namespace samples
