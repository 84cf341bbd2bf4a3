#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <vector>

#include "engines/geometry/box.h"
#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "platform/progress.h"
#include "spatial/point_file.h"

/// What the tests of all engines that grid a point file share.
namespace estimators {

using geometry::Point2;
using Points = std::vector<spatial::PointRecord>;
using NodeValue = std::optional<double>;

constexpr const char* longitudeLatitude = "CoordSys Earth Projection 1, 104";

inline Points randomPoints(std::size_t count, geometry::Box area, double leastValue = 1, double mostValue = 10) {
    std::mt19937 random(static_cast<unsigned>(count));
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    Points points(count);
    for (spatial::PointRecord& point : points) {
        point = {between(area.low.x, area.high.x), between(area.low.y, area.high.y),
                 static_cast<float>(between(leastValue, mostValue))};
    }
    return points;
}

inline Point2 placeOf(const spatial::PointRecord& point) {
    return {point.x, point.y};
}

/// Compares every node with what a slow, obvious estimator says, to within the grid's coding and a tolerance.
inline void expectNodes(const testgrids::GridContent& grid, const std::function<NodeValue(Point2)>& expectedAt,
                        double tolerance = 0) {
    int withValue = 0;
    for (int row = 0; row < grid.lattice.nrows; ++row) {
        for (int column = 0; column < grid.lattice.ncols; ++column) {
            const NodeValue expected = expectedAt({grid.lattice.x(column), grid.lattice.y(row)});
            ASSERT_EQ(grid.isNull(row, column), !expected) << "row " << row << ", column " << column;
            if (!expected) continue;
            ASSERT_NEAR(grid.at(row, column), *expected, grid.step + 2e-7 * std::abs(*expected) + tolerance)
                << "row " << row << ", column " << column;
            ++withValue;
        }
    }
    EXPECT_GT(withValue, 0);
}

/// Winds that turn from 340 degrees in the west by way of north to 20 in the east, on a lattice over 40 by 40 metres.
inline Points windsRoundNorth() {
    Points winds;
    for (double x = 0; x <= 40; x += 5) {
        for (double y = 0; y <= 40; y += 5) winds.push_back({x, y, static_cast<float>(std::fmod(340 + x, 360))});
    }
    return winds;
}

/// Expects them to be met within some degrees, away from the edges.
inline void expectWinds(const testgrids::GridContent& grid, double tolerance) {
    EXPECT_EQ(grid.header.valueKind, gridfile::GridUnitCode::Degrees);
    for (int row = 0; row < grid.lattice.nrows; ++row) {
        for (int column = 0; column < grid.lattice.ncols; ++column) {
            const Point2 node{grid.lattice.x(column), grid.lattice.y(row)};
            if (!geometry::Box{{10, 10}, {30, 30}}.contains(node)) continue;
            ASSERT_NEAR(std::remainder(grid.at(row, column) - 340 - node.x, 360.0), 0, tolerance) << node.x;
        }
    }
}

/// The metadata from the key of the method on, as "key=value" without the keys' common start.
inline std::vector<std::string> notesOf(const testgrids::GridContent& grid) {
    std::vector<std::string> notes;
    for (const auto& [key, value] : grid.metadata) {
        if (notes.empty() && !key.ends_with(" Method")) continue;
        const bool varies = key == "\\Lu\\Date" || key == "\\Lu\\Created By";
        notes.push_back(key.substr(4) + "=" + (varies ? "?" : value));
    }
    return notes;
}

/// A folder with a point file in it.
class PointRun : public testing::Test {
protected:
    const char* write(const Points& points, const std::string& coordSys = testgrids::planeInMetres) {
        spatial::PointFileWriter writer(pointFile_, {.sourceTable = "wells.tab",
                                                     .valueColumn = "depth",
                                                     .coordSys = coordSys,
                                                     .description = "Depth of wells",
                                                     .valueUnits = "feet",
                                                     .valueKind = 3});
        for (const spatial::PointRecord& point : points) writer.add(point);
        writer.finish();
        return input();
    }

    /// Makes directions of the values in the point file.
    const char* turnValuesIntoDirections() {
        std::string bytes = platform::readWholeFile(pointFile_);
        bytes[697] = static_cast<char>(gridfile::GridUnitCode::Degrees);
        platform::writeWholeFile(pointFile_, bytes);
        return input();
    }

    /// Makes the file's header tell another extent than that of its points, as a foreign caller's may.
    const char* widenHeader() {
        std::string bytes = platform::readWholeFile(pointFile_);
        platform::putF64(&bytes[17], platform::getF64(&bytes[17]) + 1000);  // xmax
        platform::writeWholeFile(pointFile_, bytes);
        return input();
    }

    const char* input() const { return pointFile_.c_str(); }
    const char* output() const { return outputFile_.c_str(); }
    testgrids::GridContent result() const { return testgrids::readGrid(outputFile_); }

    std::map<std::string, std::string> folderContent() const {
        std::map<std::string, std::string> content;
        for (const std::string& name : folder.names()) content[name] = folder.read(name);
        return content;
    }

    /// Cancels a run at the first report and at later ones, then lets the disk run full: the folder must stay as it
    /// was.
    void expectFailuresToLeaveNoTrace(const std::function<std::uint32_t(platform::ProgressCallback)>& run,
                                      std::uint32_t cancelStatus) {
        testgrids::makeGrid(outputFile_, {{1, 2}, {3, 4}});
        const auto before = folderContent();
        static int cancelFrom;
        for (const int percent : {0, 10, 55}) {
            cancelFrom = percent;
            EXPECT_EQ(run([](int done) { return done < cancelFrom ? 1 : 0; }), cancelStatus) << percent;
            EXPECT_TRUE(folderContent() == before) << percent;
        }
        {
            const harness::FileSizeLimit limit(2000);
            EXPECT_NE(run(nullptr), 0U);
        }
        EXPECT_TRUE(folderContent() == before);
    }

    /// Saves something else under the output's name as soon as a run reports: that stays, and the grid takes the next
    /// free name.
    void expectWhatIsSavedMeanwhileToStay(const std::function<std::uint32_t(platform::ProgressCallback)>& run) {
        static std::string name;
        name = outputFile_;
        testgrids::makeGrid(outputFile_, {{1, 2}, {3, 4}});
        const auto save = [](int) {
            platform::writeWholeFile(name, "!table");
            return 1;
        };
        EXPECT_EQ(run(save), gridfile::status::savedUnderOtherName);
        EXPECT_EQ(folder.read("surface.tab"), "!table");
        EXPECT_GT(testgrids::readGrid(folder.path("surface_2.tab")).values.size(), 4U);
        for (const std::string& file : folder.names()) {
            if (file.starts_with("surface")) platform::removeFile(folder.path(file));
        }
    }

    harness::ScratchFolder folder;

private:
    std::string pointFile_ = folder.path("points.tmp");
    std::string outputFile_ = folder.path("surface.tab");
};

}  // namespace estimators
