// Selection and kernel value for one place, as callers outside the library use them. One place does not repay an index.
#include <algorithm>
#include <span>

#include "engines/estimators/kernel/kernel_shapes.h"
#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/kernel/neighbour_field.h"

namespace kernel {
namespace {

constexpr int tooFewPoints = -1;

// Ties go to the lower point number, so the order never depends on how the sort treats equal
// distances.
bool isNearer(const NeighbourRecord& a, const NeighbourRecord& b) {
    return a.distance < b.distance || (a.distance == b.distance && a.pointNumber < b.pointNumber);
}

}  // namespace

int luSelectPoints(double x, double y, const double* xy, const float* z, unsigned pointCount, float* radius,
                   unsigned minPoints, unsigned maxPoints, int searchMode, NeighbourRecord* records) {
    const bool nearest = searchMode == NearestNeighbours;
    if (!xy || !z || !radius || !records || minPoints == 0 || (!nearest && searchMode != RadiusSearch)) {
        return tooFewPoints;
    }
    // With minPoints at least 1, this and the check of count below make sure that
    // records[maxPoints - 1] exists.
    if (nearest && (pointCount < maxPoints || maxPoints < minPoints)) return tooFewPoints;

    const geometry::Metric metric = metricOf(EarthDistances);
    const double limit = nearest ? geometry::anyDistance : distanceOfRadius(metric, *radius);
    unsigned count = 0;
    for (std::size_t point = 0; point < pointCount; ++point) {
        const double distance = metric.distance({x, y}, {xy[2 * point], xy[2 * point + 1]});
        // Each point within the limit is stored before any choice is made, so records needs room
        // for pointCount entries, not just maxPoints. The comparison is strict: a point exactly at
        // the radius is left out.
        if (distance < limit) records[count++] = {distance, 0, z[point], 1, static_cast<std::int32_t>(point)};
    }
    if (count < (nearest ? maxPoints : minPoints)) return tooFewPoints;
    if (!nearest) return static_cast<int>(count);

    // The maxPoints nearest are put in order first, then the others that lie as far as the last of
    // them move up behind. The result can therefore exceed maxPoints: with maxPoints 1 and two
    // points equally near, both are returned.
    std::partial_sort(records, records + maxPoints, records + count, isNearer);
    const double reach = geometry::asFarAs(records[maxPoints - 1].distance);
    NeighbourRecord* const end =
        std::partition(records + maxPoints, records + count,
                       [reach](const NeighbourRecord& record) { return record.distance <= reach; });
    // The tail must be sorted too, since the distance of the last record becomes the radius handed
    // back.
    std::sort(records + maxPoints, end, isNearer);
    *radius = static_cast<float>(end[-1].distance);
    return static_cast<int>(end - records);
}

float luKernelValue(int kernel, double bandwidth, double area, const NeighbourRecord* records, int count) {
    if (!isKernelShape(kernel) || !records || count <= 0) return noEstimate;
    KernelSum sum(static_cast<KernelShape>(kernel), bandwidth);
    for (const NeighbourRecord& record : std::span(records, static_cast<std::size_t>(count))) {
        sum.add(record.distance, record.value, record.bandwidthFactor);
    }
    return sum.hasValue() ? static_cast<float>(sum.sum() / (sum.count() * area)) : noEstimate;
}

}  // namespace kernel
