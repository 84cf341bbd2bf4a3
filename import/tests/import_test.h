// The fixture of the readers' tests: a folder, and imports as the import dialog makes them.
#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "import/luImp.h"
#include "import/readers/readers.h"
#include "import/tests/sample_files.h"
#include "platform/text.h"

namespace gridimport {

using gridfile::Lattice;
using testgrids::null;
using testgrids::ValueRows;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* planeInMetres = "CoordSys NonEarth Units \"m\"";

/// Notes what a reader reports, and cancels when told to.
struct Listener {
    std::vector<std::string> texts;
    std::vector<int> percentages;
    std::size_t answersBeforeCancel = SIZE_MAX;

    static std::uint32_t hear(void* context, std::uintptr_t value, int kind) {
        Listener& self = *static_cast<Listener*>(context);
        if (kind == textReport) self.texts.emplace_back(reinterpret_cast<const char*>(value));
        if (kind == percentReport) self.percentages.push_back(static_cast<int>(value));
        return self.percentages.size() <= self.answersBeforeCancel ? 1 : 0;
    }
};

/// A file and the result that it must give.
struct Refusal {
    const char* what;
    std::string bytes;
    LuErrorCode code;
};

class ImportTest : public testing::Test {
protected:
    /// Through the registry, unless another reader is set.
    LuErrorCode describe(std::string_view bytes) {
        inputPath = input.write(inputName, bytes);
        return describeAgain();
    }
    LuErrorCode describeAgain() { return reader(describeMode, &info, inputPath.c_str(), "", nullptr, nullptr); }

    /// Of the file described last, to "out.tab". A missing coordinate system is supplied.
    LuErrorCode import() {
        if (info.coordSys[0] == '\0') platform::copyText(info.coordSys, planeInMetres);
        return reader(importMode, &info, inputPath.c_str(), output.path("out.tab").c_str(), Listener::hear, &heard);
    }

    testgrids::GridContent imported() {
        EXPECT_EQ(import(), 0U);
        return testgrids::readGrid(output.path("out.tab"));
    }
    testgrids::GridContent imported(std::string_view bytes) {
        EXPECT_EQ(describe(bytes), 0U);
        return imported();
    }

    Lattice describedLattice() const {
        return {
            info.west, info.east, info.south, info.north, static_cast<int>(info.columns), static_cast<int>(info.rows)};
    }

    /// Type, kind, what is asked, and the unit's code.
    std::vector<std::uint32_t> describedCodes() const {
        return {info.typeId, info.gridKind, info.askMask, info.zUnitCode};
    }

    /// Each is refused when it is described, or else when it is imported, and leaves no file.
    void expectRefusals(const std::vector<Refusal>& refusals) {
        for (const Refusal& refusal : refusals) {
            const LuErrorCode described = describe(refusal.bytes);
            const LuErrorCode result = described != 0 ? described : import();
            EXPECT_EQ(result, refusal.code) << refusal.what << std::hex << ": 0x" << result;
            EXPECT_THAT(output.names(), IsEmpty()) << refusal.what;
        }
    }

    harness::ScratchFolder input;
    harness::ScratchFolder output;
    std::string inputName = "in.dat";
    std::string inputPath;
    ImportReader reader = luImport;
    IMPORTINFO info{};
    Listener heard;
};

/// Every cell within a step of its code.
inline void expectValues(const testgrids::GridContent& grid, const ValueRows& expected) {
    ASSERT_EQ(grid.lattice.nrows, std::ssize(expected));
    ASSERT_EQ(grid.lattice.ncols, std::ssize(expected.front()));
    EXPECT_THAT(grid.values, testing::Pointwise(testing::FloatNear(grid.step), testgrids::flattened(expected)));
}

/// The same for a grid too large to type.
template <class Height>
void expectValuesOf(const testgrids::GridContent& grid, const Height& heightAt) {
    for (int row = 0; row < grid.lattice.nrows; ++row) {
        for (int column = 0; column < grid.lattice.ncols; ++column) {
            ASSERT_NEAR(grid.at(row, column), heightAt(row, column), grid.step) << row << ", " << column;
        }
    }
}

}  // namespace gridimport
