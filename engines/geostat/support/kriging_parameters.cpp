/*
 * Works out default kriging settings from the data: the mean of the values present, and a search
 * radius from the extent, which comes ready from a point set or is measured from a table's
 * columns.
 */
#include "engines/geostat/support/kriging_parameters.h"

#include <algorithm>
#include <span>

#include "engines/geostat/support/series.h"

namespace geostat {
namespace {

// The base takes 23 words (6 single, 12 in pairs, 5 trend flags) and initFromData the last, so a
// new field changes the record callers fill.
static_assert(sizeof(KrigControl) == 24 * sizeof(std::int32_t));

void setDataDefaults(KrigParm& parm, double width, double height, std::span<const float> values, float valueNull) {
    double sum = 0;
    double count = 0;
    for (const float value : values) {
        if (value == valueNull) continue;
        sum += value;
        ++count;
    }
    parm.mean.fill(count > 0 ? static_cast<float>(sum / count) : 0);
    parm.searchRadius.fill(static_cast<float>((width + height) / 4));
}

}  // namespace

void KrigParm::Init(const T_point_data& points) {
    setDataDefaults(*this, points.xmax - points.xmin, points.ymax - points.ymin, points.values, points.valueNull);
}

void SetKrigControl(KrigControl& control, const TTable& table) {
    KrigControl defaults;
    // The assignment at the end replaces the whole record, so the caller's trend terms are carried
    // over first.
    defaults.trendTerms = control.trendTerms;
    const std::size_t count = std::max(table.count, 0);
    const std::span<const double> x(table.x, count);
    const std::span<const double> y(table.y, count);
    setDataDefaults(defaults, ArrayMax(x) - ArrayMin(x), ArrayMax(y) - ArrayMin(y), {table.z, count}, table.valueNull);
    control = defaults;
}

}  // namespace geostat
