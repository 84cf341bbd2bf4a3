#pragma once

#include "engines/geometry/tests/point_engine_test.h"
#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/frame.h"
#include "engines/natneigh/luNatNeigh.h"
#include "engines/natneigh/status.h"

namespace natneigh {

using namespace enginetest;
using namespace geometry::samples;

/// Rough everywhere, from 0 to 100.
inline double rough(Point2 place) {
    return 50 + 50 * std::sin(12.9898 * place.x + 78.233 * place.y);
}

class ProjectFixture : public PointEngineTest {
protected:
    ComplexAggregationParams withPaths(ComplexAggregationParams params) const {
        params.pointFile = pointPath.c_str();
        params.outputName = projectPath.c_str();
        return params;
    }

    LuErrorCode aggregate(const Records& records, const ComplexAggregationParams& params = {}) const {
        writePoints(records);
        return luComplexAggregationVarA(withPaths(params));
    }

    /// In real units and the order of the file.
    Records aggregatedPoints() const {
        const AggPointFileHeader header = readAggHeader(projectPath);
        const AggPoints points = readAggPoints(platform::File(projectPath, platform::OpenMode::Read), header);
        const Frame frame{header.bucketBox.centre(), header.scale};
        const ValueScale scale(header.zmin, header.zmax);
        Records records;
        for (std::size_t i = 0; i < points.places.size(); ++i) {
            const Point2 place = frame.real(points.places[i]);
            records.push_back({place.x, place.y, static_cast<float>(scale.real(points.values[i]))});
        }
        return records;
    }

    const std::string projectPath = folder.path("merged.BAG");
};

}  // namespace natneigh
