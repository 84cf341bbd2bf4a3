// Degrees to a transverse Mercator grid, without and with a seven-parameter datum shift: by PROJ alone, and through
// the library on one thread and on all.

#include <proj.h>

#include <memory>

#include "harness/workload.h"
#include "tables/geo/systems/coord_transform.h"
#include "tables/tests/sample_tables.h"

namespace tabrix::geo {
namespace {

// Times the same conversion of degrees to grid coordinates by several routes, so that their speeds
// can be compared. The clauses feed the library and the definitions feed PROJ; each pair shares
// its origin, scale and offsets, so a change to one belongs in its partner too. Each workload
// hands measure() a function that converts a span in place, and measure() supplies the points and
// restores them between rounds.
constexpr const char* gridClause = "Earth Projection 8, 104, 7, -2, 49, 0.9996, 400000, -100000";
constexpr const char* shiftedGridClause = "Earth Projection 8, 79, 7, -2, 49, 0.9996, 400000, -100000";
constexpr const char* gridDefinition =
    "+proj=tmerc +ellps=WGS84 +lon_0=-2 +lat_0=49 +k_0=0.9996 +x_0=400000 +y_0=-100000";
// The helmert numbers lead from the airy ellipsoid to WGS84 while the points go the other way, so
// that step runs inverted, between cart steps that lead to geocentric coordinates and back.
constexpr const char* shiftedGridDefinition =
    "+proj=pipeline +step +proj=cart +ellps=WGS84 +step +inv +proj=helmert +convention=position_vector +x=446.448 "
    "+y=-125.157 +z=542.06 +rx=0.15 +ry=0.247 +rz=0.842 +s=-20.489 +step +inv +proj=cart +ellps=airy "
    "+step +proj=tmerc +ellps=airy +lon_0=-2 +lat_0=49 +k_0=0.9996 +x_0=400000 +y_0=-100000";

void measure(harness::Run& run, const std::function<void(std::span<TbxlPoint>)>& convert) {
    std::vector<TbxlPoint> degrees;
    for (const auto& point : run.points()) {
        // An x of 0 becomes longitude -5 and one of benchExtent becomes 1; y runs from latitude 50
        // to 56 in the same way.
        degrees.push_back({6 * point.x / harness::benchExtent - 5, 6 * point.y / harness::benchExtent + 50});
    }
    std::vector<TbxlPoint> points;
    // The conversion overwrites its input, so the second function has to restore the degrees
    // before each round. It also fills the vector in the first place, without which back() would
    // have no element.
    run.measure(
        [&] {
            convert(points);
            return points.back().x;
        },
        [&] { points = degrees; });
}

CoordTransform transformTo(const char* clause) {
    return {samples::coordSysOf(samples::longLatClause), samples::coordSysOf(clause)};
}

void measureProj(harness::Run& run, const char* definition) {
    const std::unique_ptr<PJ, decltype(&proj_destroy)> projection(proj_create(nullptr, definition), proj_destroy);
    measure(run, [&](std::span<TbxlPoint> points) {
        for (TbxlPoint& point : points) {
            // PROJ takes the angles for these definitions in radians.
            const PJ_COORD in = proj_coord(point.x * radiansPerDegree, point.y * radiansPerDegree, 0, 0);
            const PJ_XY out = proj_trans(projection.get(), PJ_FWD, in).xy;
            point = {out.x, out.y};
        }
    });
}

const harness::Workload bare("project-bare", {"1m"}, "2k", [](harness::Run& run) { measureProj(run, gridDefinition); });

const harness::Workload bareShifted("project-bare-shifted", {"1m"}, "2k",
                                    [](harness::Run& run) { measureProj(run, shiftedGridDefinition); });

const harness::Workload serial("project-serial", {"1m"}, "2k", [](harness::Run& run) {
    // The transform is built in the capture, before measure() is entered, so its construction
    // stays out of the timed function.
    measure(run, [transform = transformTo(gridClause)](auto points) { transform.convert(points); });
});

const harness::Workload shifted("project-shifted", {"1m"}, "2k", [](harness::Run& run) {
    measure(run, [transform = transformTo(shiftedGridClause)](auto points) { transform.convert(points); });
});

const harness::Workload parallel("project", {"1m"}, "2k", [](harness::Run& run) {
    measure(run, [transform = transformTo(gridClause)](auto points) { transform.convertOnAllCores(points); });
});

}  // namespace
}  // namespace tabrix::geo
