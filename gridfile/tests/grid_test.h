#pragma once

#include <gmock/gmock.h>

#include <string>
#include <string_view>

#include "gridfile/VKGridApi.h"
#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "platform/bytes.h"
#include "platform/module.h"
#include "platform/registry.h"
#include "platform/system.h"

namespace gridfile {

using testgrids::ClassRows;
using testgrids::GridOptions;
using testgrids::null;
using testgrids::readGrid;
using testgrids::ValueRows;
using testing::ElementsAre;
using testing::HasSubstr;

/// Another library, played by neighbour_stand_in.cpp, in the process for as long as this object lives.
class Neighbour {
public:
    explicit Neighbour(const std::string& name)
        : module_(platform::loadModule(platform::programFolder() + "modules/gridfile/" + name)) {}

    /// Since the last question, each ended by ";".
    std::string calls() const {
        std::string taken;
        module_.proc<void(std::string*)>("takeCalls")(&taken);
        return taken;
    }
    void cancelAt(int percent) const { module_.proc<void(int)>("cancelAt")(percent); }

private:
    platform::Module module_;
};

/// The status that `work` throws, or 0.
template <class Work>
LuErrorCode thrownBy(const Work& work) {
    return guarded([&] { work(); });
}

template <class Number>
void poke(std::string& bytes, std::size_t offset, Number value) {
    platform::put<Number>(&bytes.at(offset), value);
}

/// An empty folder and empty settings; at the end no grid may be left open.
class GridTest : public testing::Test {
protected:
    /// Each whole number is stored as its own code less one, and opening changes nothing.
    static GridOptions exact() { return {.range = {{0, 65534}}, .stops = {{0, 0, 0, 0}, {10, 255, 255, 255}}}; }

    static platform::RegKey settings() {
        return platform::RegKey::create(platform::RegRoot::User, platform::lumatraKey);
    }

    GridTest() { platform::setLastError(0); }
    ~GridTest() override {
        EXPECT_EQ(luGetNumGridsOpen(), 0);
        platform::RegKey::create(platform::RegRoot::User, "Software").deleteSubkey("Kestova");
    }

    /// Both make the grid "a".
    std::string values(const ValueRows& rows, const GridOptions& options = exact()) const {
        return testgrids::makeGrid(table, rows, options);
    }
    std::string classes(const ClassRows& rows, const std::vector<std::string>& texts, StorageKind storage = {}) const {
        return testgrids::makeClassGrid(table, rows, texts, {.storage = storage});
    }

    /// Begins the grid "a" with cells of size 1 from the origin.
    GridHeader* begin(int ncols, int nrows, GridType type = GridType::Continuous, StorageKind storage = {}) const {
        GridHeader* grid = nullptr;
        throwIfFailed(luCreateGrid(&grid, table.c_str(), testgrids::planeInMetres, 0, ncols - 1, 0, nrows - 1, ncols,
                                   nrows, type, storage, "made"));
        return grid;
    }

    static std::vector<std::uint32_t> codesOf(const GridHeader* grid) {
        std::vector<std::uint32_t> codes(grid->lattice().cellCount());
        GridReader(*grid).readCodes(grid->lattice().allCells(), codes);
        return codes;
    }

    /// The status with which opening fails, or 0.
    static LuErrorCode openingStatus(const std::string& path) {
        return thrownBy([&] { OpenGrid{path}; });
    }

    const Neighbour spatial{"vkSpatial"};
    const harness::ScratchFolder folder;
    const std::string table = folder.path("a.tab");
};

}  // namespace gridfile
