#pragma once

#include <gmock/gmock.h>

#include <deque>
#include <random>
#include <string>
#include <vector>

#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "spatial/region_scan.h"
#include "spatial/vkSpatial.h"
#include "tables/tests/sample_tables.h"

namespace spatial {

using gridfile::GridUnitCode;
using gridfile::isNull;
using gridfile::StorageKind;
using tabrix::FieldType;
using tabrix::makeFieldInfo;
using tabrix::samples::rectangleRing;
using tabrix::samples::rowTexts;
using tabrix::samples::Shape;
using testgrids::ClassRows;
using testgrids::GridContent;
using testgrids::GridOptions;
using testgrids::null;
using testgrids::ValueRows;
using testing::ElementsAre;
using testing::HasSubstr;

inline constexpr const char* longLat = tabrix::samples::longLatClause;
inline constexpr const char* utm32 = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";
inline constexpr LuErrorCode outOfRange = 0x20000185;

/// Whole numbers from 0 to 65534 are stored exactly.
inline GridOptions exact(GridOptions options = {}) {
    options.range = {0, 65534};
    return options;
}

/// The even-odd rule, for a point that lies on no edge.
inline bool isInside(const Rings& rings, Point point) {
    bool inside = false;
    for (const Ring& ring : rings) {
        for (std::size_t i = 0; i < ring.size(); ++i) {
            const Point a = ring[i];
            const Point b = ring[(i + 1) % ring.size()];
            if ((a.y > point.y) == (b.y > point.y)) continue;
            if (point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
        }
    }
    return inside;
}

/// The value that the grid file library finds at a point, or null.
inline double sampleOf(const GridHeader* grid, double x, double y) {
    gridfile::PointStatus found{};
    double value = 0;
    const char* text = nullptr;
    EXPECT_EQ(gridfile::luGetGridValue(x, y, grid, &found, &value, &text), 0U);
    return found == gridfile::PointStatus::Value || found == gridfile::PointStatus::Class ? value : null;
}

/// Every cell is `expected(row, column)`, up to the rounding of its storage and `slack`.
inline void expectCells(const GridContent& grid, const std::function<double(int, int)>& expected, double slack = 1e-4) {
    for (int row = 0; row < grid.lattice.nrows; ++row) {
        for (int column = 0; column < grid.lattice.ncols; ++column) {
            const double wanted = expected(row, column);
            ASSERT_EQ(grid.isNull(row, column), isNull(wanted)) << "row " << row << ", column " << column;
            if (isNull(wanted)) continue;
            ASSERT_NEAR(grid.at(row, column), wanted, grid.step * 0.51 + slack + 2e-7 * std::abs(wanted))
                << "row " << row << ", column " << column;
        }
    }
}

inline std::vector<std::string> classTexts(const GridContent& grid) {
    std::vector<std::string> texts;
    for (const gridfile::ClassEntry& entry : grid.entries) texts.push_back(entry.text);
    return texts;
}

/// A folder with grids that stay open until the test ends, and one output.
class SpatialTest : public testing::Test {
protected:
    GridHeader* open(const std::string& path) { return grids_.emplace_back(path).get(); }

    GridHeader* grid(const ValueRows& rows, const GridOptions& options = exact()) {
        return open(testgrids::makeGrid(newName("grid"), rows, options));
    }
    GridHeader* grid(int columns, int rows, const std::function<double(double, double)>& z,
                     const GridOptions& options = {}) {
        const auto lattice = Lattice::fromCorner(options.xmin, options.ymin, options.cellSize, columns, rows);
        return open(testgrids::makeGrid(newName("grid"), lattice, z, options));
    }
    GridHeader* classGrid(const ClassRows& rows, const std::vector<std::string>& texts,
                          const GridOptions& options = {}) {
        return open(testgrids::makeClassGrid(newName("grid"), rows, texts, options));
    }
    /// Whole numbers from 0 to 99, a tenth of them null.
    GridHeader* randomGrid(int columns, int rows, const GridOptions& options = exact()) {
        return grid(columns, rows, [&](double, double) { return below(10) == 0 ? null : below(100); }, options);
    }

    std::string shapes(const std::vector<tabrix::samples::ShapeRow>& rows,
                       const std::string& clause = tabrix::samples::planeClause) {
        return tabrix::samples::writeShapeTable(newName("shapes"), rows, clause);
    }
    /// Two rings that cross themselves and each other, with corners that a table stores exactly.
    Rings randomRegion(double from, double to) {
        Rings rings(2, Ring(7));
        const auto coordinate = [&] { return from + (below(static_cast<int>((to - from) * 50)) + 0.5) / 50; };
        for (Ring& ring : rings) std::ranges::generate(ring, [&] { return Point{coordinate(), coordinate()}; });
        return rings;
    }

    int below(int limit) { return static_cast<int>(random_() % limit); }
    std::string newName(const std::string& stem) { return folder.path(stem + std::to_string(++names_) + ".tab"); }
    GridContent result() const { return testgrids::readGrid(outputPath); }

    const harness::ScratchFolder folder;
    const std::string outputPath = folder.path("out.tab");
    const char* const output = outputPath.c_str();

private:
    std::deque<gridfile::OpenGrid> grids_;
    std::mt19937 random_{20};
    int names_ = 0;
};

}  // namespace spatial
