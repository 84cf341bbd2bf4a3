// What holds for every operation that writes: neither a cancel nor a failure leaves or changes a file.
#include <map>
#include <optional>

#include "platform/parallel.h"
#include "platform/path.h"
#include "spatial/tests/spatial_test.h"

namespace spatial {
namespace {

int cancelFrom = 0;
std::vector<int> percents;

int listen(int percent) {
    percents.push_back(percent);
    return percent < cancelFrom ? 1 : 0;
}

class SafetyTest : public SpatialTest {
protected:
    struct Operation {
        std::string name;
        std::function<LuErrorCode(const char* output, ProgressCallback)> run;
        std::string input;
        LuErrorCode cancelled = 0x28000100;
    };

    void SetUp() override {
        addHousekeeping();
        addAnalysis();
        addConversions();
    }

    void addHousekeeping() {
        add("resize", [this](auto out, auto progress) { return luResizeGrid(source, 7, out, progress); });
        add("splice", [this](auto out, auto progress) { return luSpliceGrids(&source, 1, 1, out, progress); });
        add("trim", [this](auto out, auto progress) { return luTrimGrid(regions.c_str(), 1, source, out, progress); });
        add("reproject",
            [this](auto out, auto progress) { return luReprojectGrid(source, out, longLat, 2e-4, progress); });
    }

    void addAnalysis() {
        add("calculator", [this](auto out, auto progress) {
            double cell = 0;
            GridCalcStep step{&cell, nullptr, &cell, source->gridId, 0, CalcSine, nullptr};
            return luGridCalculator(&step, out, "", "", 65, progress);
        });
        operations.back().cancelled = 256;
        add("query", [this](auto out, auto progress) {
            const std::uint16_t codes[] = {10, 7};
            const GridQueryCondition condition{source, QueryLess, 50, 0, nullptr};
            return luGridQueryVarA(out, "", 30, source->xmin, source->xmax, source->ymin, source->ymax, codes, 1,
                                   &condition, 0, 0, 0, 1, nullptr, "", 0, 0, 2, nullptr, "", 0, progress);
        });
        add("slope", [this](auto out, auto progress) {
            return luCalcSlopeAspectVarA(source, folder.path("steepness.tab").c_str(), out, "", "", 1, 0, 3, progress);
        });
        add("viewshed", [this](auto out, auto progress) {
            ViewPoint point{ViewshedComplex, 7, 500600, 600, 10, 0, 0};
            ViewPoint* const address = &point;
            return luViewShed(1, &address, source, out, "", 1, progress);
        });
    }

    void addConversions() {
        for (int format = ExportXyz; format <= ExportDem; ++format) {
            add("export " + std::to_string(format),
                [this, format](auto out, auto progress) { return luExportGrid(source, format, out, 0, progress); });
        }
        const auto toGrid = [this](auto out, auto progress) {
            return luRegionToGridVarA({regions.c_str(), 1, out, 10, "", 1, 65, "", progress});
        };
        const auto toPoints = [this](auto out, auto progress) {
            return luPoly2PntVarA({regions.c_str(), out, 5, -1, 0, -1, 0, 0, {}, {}, {}, {}, {}, progress});
        };
        const auto toPointFile = [this](auto out, auto progress) {
            return luGetMappableTable3dPoints(points.c_str(), std::string(out).data(), 1, 0, "", "", 65, progress);
        };
        operations.push_back({"region to grid", toGrid, regions, 256});
        operations.push_back({"objects to points", toPoints, regions});
        operations.push_back({"point file", toPointFile, points});
    }

    void add(const std::string& name, const decltype(Operation::run)& run) {
        operations.push_back({name, run, source->tablePath});
    }

    std::string outputOf(const Operation& operation) const {
        return folder.path(operation.name + (operation.name.starts_with("export") ? ".out" : ".tab"));
    }

    std::map<std::string, std::string> files() const {
        std::map<std::string, std::string> contents;
        for (const std::string& name : folder.names()) contents[name] = folder.read(name);
        return contents;
    }

    GridHeader* source =
        grid(60, 60, [&](double, double) { return below(100); }, {.xmin = 500000, .cellSize = 30, .coordSys = utm32});
    const std::string regions = shapes({{Shape::region({rectangleRing(500010, 10, 501700, 1700)})}}, utm32);
    const std::string points = tabrix::samples::writePointTable(newName("points"), {300, {1, 2, 3}});
    std::vector<Operation> operations;
};

TEST_F(SafetyTest, ACancelOrAFullDiskLeavesAllAsItWas) {
    for (const Operation& operation : operations) {
        SCOPED_TRACE(operation.name);
        const std::string path = outputOf(operation);
        // First without an older output of that name, then with one.
        for (int round = 0; round < 2; ++round) {
            const auto before = files();
            for (const int percent : {0, 60}) {
                cancelFrom = percent;
                EXPECT_EQ(operation.run(path.c_str(), listen), operation.cancelled) << percent;
                EXPECT_TRUE(files() == before) << percent;
            }
            {
                const harness::FileSizeLimit fullDisk(4000);
                EXPECT_NE(operation.run(path.c_str(), nullptr), 0U);
            }
            EXPECT_TRUE(files() == before);

            cancelFrom = 101;
            percents.clear();
            ASSERT_EQ(operation.run(path.c_str(), listen), 0U);
            EXPECT_TRUE(std::ranges::is_sorted(percents));
            EXPECT_EQ(percents.back(), 100);
        }
    }
}

TEST_F(SafetyTest, AnAspectGridThatCannotBeFinishedLeavesTheOlderSlopeGrid) {
    ASSERT_EQ(luCalcSlopeAspectVarA(source, output, nullptr, "older", "", 0, 0, OutputSlope, nullptr), 0U);
    const auto before = files();

    static std::optional<harness::ScratchFolder> vanishing;
    const std::string aspects = vanishing.emplace().path("aspects.tab");
    const ProgressCallback removeFolderAtTheEnd = [](int percent) {
        if (percent == 100) vanishing.reset();
        return 1;
    };
    EXPECT_NE(luCalcSlopeAspectVarA(source, output, aspects.c_str(), "newer", "", 0, 0, OutputSlope | OutputAspect,
                                    removeFolderAtTheEnd),
              0U);
    EXPECT_TRUE(files() == before);
}

TEST_F(SafetyTest, NoOutputReplacesAnInput) {
    const auto before = files();
    for (const Operation& operation : operations) {
        EXPECT_EQ(operation.run(operation.input.c_str(), nullptr), outOfRange) << operation.name;
    }
    EXPECT_TRUE(files() == before);

    // A table may name a grid file of another name.
    platform::renameFile(source->tablePath, folder.path("alias.tab"));
    EXPECT_EQ(luResizeGrid(open(folder.path("alias.tab")), 7, source->tablePath, nullptr), outOfRange);
}

TEST_F(SafetyTest, ResultsDoNotDependOnTheThreads) {
    source = grid(700, 500, [&](double x, double) { return std::sin(x / 900) * 90 + below(9); },
                  {.xmin = 500000, .cellSize = 30, .coordSys = utm32});
    for (const Operation& operation : std::span(operations).subspan(1, 7)) {
        ASSERT_EQ(operation.run(output, nullptr), 0U) << operation.name;
        const std::string onAllCores = folder.read("out.grd");
        const platform::WorkerLimit one(1);
        ASSERT_EQ(operation.run(output, nullptr), 0U);
        EXPECT_TRUE(folder.read("out.grd") == onAllCores) << operation.name;
    }
}

}  // namespace
}  // namespace spatial
