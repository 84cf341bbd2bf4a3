// From a table of samples over its variogram to the maps of a kriged estimate and its variance.
#include <QComboBox>
#include <QLabel>

#include "desk/tests/desk_fixture.h"
#include "gridfile/tests/test_grids.h"
#include "platform/ui/chart/chart.h"
#include "ui/interpolation/variogram/tests/ore_body.h"

namespace desk {
namespace {

using namespace testing;
using tabrix::samples::PointRow;
using Samples = std::vector<PointRow>;
using Steps = std::function<void(QDialog&)>;

/// At the nearest node.
double valueAt(const testgrids::GridContent& grid, double x, double y) {
    const gridfile::Lattice& nodes = grid.lattice;
    const double cellSize = nodes.x(1) - nodes.x(0);
    return grid.at(std::clamp(qRound((nodes.ymax - y) / cellSize), 0, nodes.nrows - 1),
                   std::clamp(qRound((x - nodes.xmin) / cellSize), 0, nodes.ncols - 1));
}

class KrigingRoad : public StartedDesk {
protected:
    void openSamples(const Samples& samples) {
        open(tabrix::samples::writePointTable(folder.path("holes.tab"), samples));
    }

    static void enter(QDialog& form, const char* field, const QString& text) {
        showActive(form);
        enterInto(&controlOf<QLineEdit>(form, field), text);
    }

    /// Goes through the wizard, and does `onLastPage` before it finishes.
    void krig(const std::string& name, const Steps& onLastPage) {
        user.willUse<QDialog>([&](QDialog& wizard) {
            for (const char* button : {"Kriging", "Next >>", "Next >>", "Next >>"}) press(wizard, button);
            enter(wizard, "Edit4", toQt(folder.path(name)));
            onLastPage(wizard);
            press(wizard, "Finish");
        });
        desk.tools.call("callInterpolate");
    }

    void saveFrontMap(const QString& name) {
        QLabel frame;
        frame.setPixmap(QPixmap::fromImage(frontMapPicture()));
        frame.resize(frame.sizeHint());
        savePicture(frame, name);
    }

    /// The root of the mean squared difference between a grid and samples that it has not seen.
    double errorOf(const std::string& name, const Samples& unseen) const {
        const testgrids::GridContent grid = testgrids::readGrid(folder.path(name));
        double squares = 0;
        for (const auto& [x, y, value] : unseen) squares += std::pow(valueAt(grid, x, y) - value, 2);
        return std::sqrt(squares / static_cast<double>(unseen.size()));
    }
};

TEST_F(KrigingRoad, ExploresFitsAdjustsKrigsAndMaps) {
    const Samples all = gridman::oreBodySamples(2500);
    const Samples drilled(all.begin(), all.begin() + 500);
    const Samples unseen(all.begin() + 500, all.end());
    openSamples(drilled);

    user.willUse<QDialog>([&](QDialog& chooser) {
        user.willUse<QDialog>([](QDialog& display) {
            enter(display, "DoubleEdit46", "40");
            press(display, "Apply");
            const auto& curves = controlOf<platform::ui::ChartView>(display, "PESGraph1").chart().dataSets;
            EXPECT_LT(1.5 * curves.at(0).points.at(3).y, curves.at(1).points.at(3).y) << "Smoother towards north";
            press(display, "Close");
        });
        press(chooser, "OK");
    });
    desk.tools.call("callsvariAnalysis");

    krig("fitted.tab", [](QDialog&) {});
    krig("adjusted.tab", [&](QDialog& wizard) {
        user.willUse<QDialog>([](QDialog& display) {
            controlOf<QComboBox>(display, "ComboBox1").setCurrentText("Gaussian");
            enter(display, "DoubleEdit25", "4");
            enter(display, "DoubleEdit1", "240");
            enter(display, "DoubleEdit2", "36");
            press(display, "Anisotropic modeling");
            enter(display, "DoubleEdit4", "0.33");
            press(display, "OK");
        });
        press(wizard, "Variogram builder...");
    });

    // The values scatter by 6.3, of which the nugget's 2 cannot be foreseen.
    EXPECT_LT(errorOf("fitted.tab", unseen), 4.5);
    const double error = errorOf("adjusted.tab", unseen);
    EXPECT_LT(error, 0.95 * errorOf("fitted.tab", unseen));

    const testgrids::GridContent variance = testgrids::readGrid(folder.path("adjusted_var.tab"));
    EXPECT_THAT(variance.values, Each(Ge(0)));
    double foreseen = 0;
    for (const auto& [x, y, value] : unseen) foreseen += valueAt(variance, x, y) / static_cast<double>(unseen.size());
    EXPECT_NEAR(std::sqrt(foreseen), error, 0.15 * error) << "Under the true model the variance tells the true error";

    for (const char* table : {"adjusted", "adjusted_var"}) {
        const DocumentRef map = desk.session.windows.front();
        ASSERT_TRUE(map);
        EXPECT_EQ(map->title, std::string(table) + " Map");
        EXPECT_GT(colourCount(frontMapPicture()), 50);
        saveFrontMap(table);
        desk.session.windows.close(map);
    }
}

struct Degenerate {
    const char* name;
    Samples samples;
    const char* message;  ///< null: none
    bool givesGrid;
    const char* method = "Ordinary kriging";
};

Samples samplesAlong(double east, double north, double (*valueOf)(int)) {
    Samples samples;
    for (int step = 0; step < 60; ++step) samples.push_back({east * step, north * step, valueOf(step)});
    return samples;
}

std::vector<Degenerate> degenerateInputs() {
    Samples flat = gridman::oreBodySamples(60);
    for (PointRow& sample : flat) sample.value = 7;
    const auto wave = [](int step) { return 10 + std::sin(step / 5.0); };
    const Samples three{{0, 0, 1}, {10, 20, 2}, {100, 50, 4}};
    return {
        {"EqualValues", flat, "Check that the values differ", false},
        {"LineToTheEast", samplesAlong(10, 0, wave), nullptr, true},
        {"LineToTheNorth", samplesAlong(0, 10, wave), nullptr, true},
        {"SlantingLine", samplesAlong(10, 7, wave), nullptr, true},
        {"TrendOnALine", samplesAlong(10, 0, wave), nullptr, true, "Universal kriging"},
        {"ThreeFarPoints", {{0, 0, 1}, {100, 0, 2}, {50, 90, 4}}, "No lag of the variogram has a value", false},
        {"ThreePoints", three, "No model could be fitted", true},
        {"TrendOfThreePoints", three, "too few points for this trend", false, "Universal kriging"},
        {"TwoPoints", {{0, 0, 1}, {10, 10, 2}}, "No lag of the variogram has a value", false},
    };
}

class DegenerateKriging : public KrigingRoad, public WithParamInterface<Degenerate> {};

TEST_P(DegenerateKriging, EndsWithAGridOrAMessage) {
    const Degenerate& input = GetParam();
    openSamples(input.samples);
    krig("grid.tab", [&](QDialog& wizard) {
        for (const char* button : {"Set...", input.method, "OK"}) press(wizard, button);
        const bool needsModel = input.message && input.givesGrid;
        if (needsModel) user.willUse<QDialog>([](QDialog& display) { press(display, "OK"); });
    });
    if (input.message) {
        EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr(input.message)));
    }
    ASSERT_EQ(eval("NumTables()"), input.givesGrid ? "3" : "1");
    if (!input.givesGrid) return;
    const PointRow& first = input.samples.front();
    EXPECT_NEAR(valueAt(testgrids::readGrid(folder.path("grid.tab")), first.x, first.y), first.value, 1e-3);
    EXPECT_THAT(testgrids::readGrid(folder.path("grid_var.tab")).values, Each(Ge(0)));
}

INSTANTIATE_TEST_SUITE_P(, DegenerateKriging, ValuesIn(degenerateInputs()),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace desk
