// For the tests of engines that read a point file.
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engines/geometry/tests/point_sets.h"
#include "gridfile/format/units.h"
#include "harness/scratch.h"
#include "platform/module.h"
#include "platform/progress.h"
#include "spatial/point_file.h"

namespace enginetest {

using geometry::Point2;
using geometry::samples::Points;
using gridfile::LuErrorCode;
using platform::ProgressCallback;
using Records = std::vector<spatial::PointRecord>;

inline constexpr LuErrorCode cancelled = gridfile::status::cancelled;
inline constexpr LuErrorCode outOfRange = gridfile::status::outOfRange;
inline constexpr const char* flatClause = R"(CoordSys NonEarth Units "m" Bounds (0, 0) (10, 10))";

/// How far a direction in degrees lies from north.
inline double fromNorth(double direction) {
    // The remainder lies between -180 and 180: 350 gives -10, which is 10 from north.
    return std::abs(std::remainder(direction, 360.0));
}

// Calls the surface once for each place, in order, which numbered() relies on. Values are rounded
// to single precision.
inline Records sampled(const Points& places, const std::function<double(Point2)>& surface) {
    Records records;
    for (const Point2 place : places) records.push_back({place.x, place.y, static_cast<float>(surface(place))});
    return records;
}

/// Each point has its row number as its value.
inline Records numbered(const Points& places) {
    // The counter belongs to this lambda, so numbering starts at 1 again for each set.
    return sampled(places, [row = 0](Point2) mutable { return ++row; });
}

class PointEngineTest : public testing::Test {
protected:
    /// Returns the diagonal of the points.
    double writePoints(const Records& records, const std::string& clause = flatClause) const {
        spatial::PointFileWriter writer(pointPath, {.sourceTable = "/data/wells.tab",
                                                    .valueColumn = "Depth",
                                                    .coordSys = clause,
                                                    .distanceUnit = "m",
                                                    .description = "Water table",
                                                    .valueUnits = "fathoms",
                                                    .valueKind = 'A'});
        for (const spatial::PointRecord& record : records) writer.add(record);
        writer.finish();
        // Read once all records are added and the file is finished, so that the extent covers all
        // of them.
        const spatial::PointFileHeader& header = writer.header();
        const Point2 size{header.xmax - header.xmin, header.ymax - header.ymin};
        return std::sqrt(dot(size, size));
    }

    /// Makes directions of the values in the point file.
    void turnValuesIntoDirections() const {
        // Needs a file that writePoints() has already written. Only the byte for the unit changes;
        // the stored values stay as they are.
        std::string bytes = platform::readWholeFile(pointPath);
        bytes[697] = static_cast<char>(gridfile::GridUnitCode::Degrees);
        platform::writeWholeFile(pointPath, bytes);
    }

    // Pairs names with contents, so that comparing two of these maps reveals a file that was
    // added, lost or changed.
    std::map<std::string, std::string> files() const {
        std::map<std::string, std::string> contents;
        for (const std::string& name : folder.names()) contents[name] = folder.read(name);
        return contents;
    }

    /// Cancels at rising percentages, each time expecting the folder as it was.
    void expectCleanCancels(const std::function<LuErrorCode(ProgressCallback)>& run, int lastPercent = 100) const {
        // Static, so that the callback needs no capture and can still convert to a plain function
        // pointer.
        static int limit;
        const auto before = files();
        // A limit of 0 refuses even a report of 0 percent, while 100 refuses only a report of 100.
        // The run must therefore report at least `lastPercent` at some point, and must still be
        // able to undo its work then.
        for (limit = 0; limit <= lastPercent; limit += 10) {
            ASSERT_EQ(run([](int percent) -> int { return percent < limit; }), cancelled) << limit;
            ASSERT_EQ(platform::lastError(), cancelled);
            ASSERT_TRUE(files() == before) << limit << testing::PrintToString(folder.names());
        }
    }

    /// Lets the disk fill up at rising sizes: the folder stays as it was until the run succeeds.
    void expectCleanFailuresOnFullDisk(const std::function<LuErrorCode()>& run) const {
        const auto before = files();
        // Tries 100, 300, 900, 2700 bytes and so on, 13 sizes at most.
        for (std::uint64_t bytes = 100; bytes < 100'000'000; bytes *= 3) {
            const LuErrorCode code = [&] {
                // Lives only as long as the run, not while the folder is read and compared below.
                const harness::FileSizeLimit limit(bytes);
                return run();
            }();
            // Runs are expected to need more than 1000 bytes, so success at 100, 300 or 900 would
            // mean that a failed write went unnoticed.
            ASSERT_TRUE(code != 0 || bytes > 1000);
            if (code == 0) return;
            ASSERT_TRUE(files() == before) << bytes << testing::PrintToString(folder.names());
        }
        FAIL() << "never succeeded";
    }

    // Declared before the paths, because members are initialised in this order and both paths ask
    // the folder.
    const harness::ScratchFolder folder;
    const std::string pointPath = folder.path("points.pnt");
    const std::string outputPath = folder.path("output.tab");
};

}  // namespace enginetest
