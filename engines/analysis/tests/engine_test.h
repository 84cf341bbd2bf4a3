#pragma once

#include <gmock/gmock.h>

#include <deque>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "platform/module.h"
#include "platform/path.h"
#include "platform/system.h"
#include "tables/tests/sample_tables.h"

/// A procedure as a foreign caller finds it: `EXPORTED(pc, luGroupGRD)(...)`.
#define EXPORTED(space, name) engine.proc<decltype(space::name)>(#name)

namespace analysis {

inline constexpr const char* utm32 = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";
inline constexpr const char* utm33 = R"(CoordSys Earth Projection 8, 104, "m", 15, 0, 0.9996, 500000, 0)";

/// A progress callback that cancels at the first percentage from `Percent` on.
template <int Percent>
int cancelFrom(int percent) {
    return percent < Percent;
}

/// An engine loaded by its name, and a folder with grids that stay open. No test may leave a temporary file.
class EngineTest : public testing::Test {
protected:
    using Surface = std::function<double(double x, double y)>;

    explicit EngineTest(const char* library) : engine(platform::loadModule(library)) {}

    void TearDown() override { EXPECT_EQ(temporaryFiles(), temporaryAtStart_); }

    /// Makes a grid of 32-bit cells, and appends it to `grids`.
    gridfile::GridHeader* addGrid(const std::string& name, int columns, int rows, const Surface& z,
                                  testgrids::GridOptions options = {.storage = gridfile::StorageKind::Codes32}) {
        const auto lattice = gridfile::Lattice::fromCorner(options.xmin, options.ymin, options.cellSize, columns, rows);
        return addGrid(testgrids::makeGrid(folder.path(name + ".tab"), lattice, z, options));
    }
    gridfile::GridHeader* addGrid(const std::string& path) {
        grids.push_back(open_.emplace_back(path).get());
        return open_.back().get();
    }
    int gridCount() const { return int(grids.size()); }

    /// Takes the last rows off a grid's file.
    static void cutShort(const gridfile::GridHeader& grid) {
        std::filesystem::resize_file(grid.gridPath, grid.cellOffset(grid.nrows / 2));
    }

    /// The folder's files with their contents.
    std::map<std::string, std::string> files() const {
        std::map<std::string, std::string> all;
        for (const std::string& name : folder.names()) all[name] = folder.read(name);
        return all;
    }

    static std::vector<std::string> fieldNames(const std::string& path) {
        std::vector<std::string> names;
        for (const tabrix::TbxlFieldInfo& field : tabrix::Table::open(path).fields()) names.emplace_back(field.name);
        return names;
    }

    /// The numbers of a table, row by row, from a column on.
    static std::vector<std::vector<double>> numbersOf(const std::string& path, int firstColumn) {
        tabrix::Table table = tabrix::Table::open(path);
        std::vector<std::vector<double>> rows(table.rowCount());
        for (int row = 1; row <= table.rowCount() && table.fetch(row); ++row)
            for (int column = firstColumn; column <= table.fieldCount(); ++column)
                rows[row - 1].push_back(table.number(column).value());
        return rows;
    }

    const platform::Module engine;
    const harness::ScratchFolder folder;
    const std::string output = folder.path("result.tab");
    std::vector<const gridfile::GridHeader*> grids;

private:
    static std::vector<std::string> temporaryFiles() { return platform::findFiles(platform::tempFolder() + "*"); }

    std::deque<gridfile::OpenGrid> open_;
    const std::vector<std::string> temporaryAtStart_ = temporaryFiles();
};

}  // namespace analysis
