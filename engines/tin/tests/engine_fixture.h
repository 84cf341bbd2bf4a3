#pragma once

#include "engines/geometry/tests/point_engine_test.h"
#include "engines/tin/luTIN.h"
#include "engines/tin/status.h"
#include "engines/tin/tin_file.h"

namespace tin {

using namespace enginetest;

class EngineFixture : public PointEngineTest {
protected:
    LuErrorCode triangulate(const Records& records, double distance = 0, const std::string& clause = flatClause) const {
        const double diagonal = writePoints(records, clause);
        return luGetTriangles(pointPath.c_str(), tinPath.c_str(), diagonal, distance, 1, nullptr);
    }

    const std::string tinPath = folder.path("points.tri");
};

}  // namespace tin
