// From a table of sites to a location profile or a trade area on a map, by the wizard's own buttons.
#include <QCheckBox>
#include <QScopeGuard>
#include <QSpinBox>
#include <cmath>

#include "desk/tests/point_tool_fixture.h"

namespace desk {
namespace {

class ModellingRoad : public PointToolRoad {
protected:
    const Buttons profiler{"Next >>", "Next >>"};
    const Buttons singleSite{"Trade Area Analysis", "Next >>", "Next >>"};
    const Buttons multipleSites{"Trade Area Analysis", "Multiple sites", "Next >>", "Next >>"};

    /// The diagonal is 5000. The second has no attractiveness, so it is no site.
    const std::vector<PointRow> shops{pointAt(0, 0, 10), pointAt(2000, 2000, 0), pointAt(4000, 0, 40),
                                      pointAt(1000, 3000, 20)};

    void awaitSite(const std::string& output, const char* measure = "Crow fly (straight line)") {
        use("callModel", singleSite, [&](QDialog& wizard) {
            controlOf<QLineEdit>(wizard, "Edit9").setText(toQt(folder.path(output)));
            press(wizard, measure);
            finish(wizard);
        });
        EXPECT_THAT(user.takeMessages(), ElementsAre("Use the Pick Tool to Select One Site"));
        EXPECT_EQ(desk.session.controls.activeTool().id, command::pick);
    }

    void expectTradeAreaOf(const PointRow& site, const PointRow& rival) {
        const testgrids::GridContent grid = lastGrid();
        EXPECT_GT(valueAt(grid, {site.x, site.y}), 0.99);
        EXPECT_LT(valueAt(grid, {rival.x, rival.y}), 0.01);
        EXPECT_EQ(desk.session.controls.activeTool().id, command::select);
    }
};

TEST_F(ModellingRoad, TheDefaultsServeBothSamples) {
    for (const auto& [sample, step] : {std::pair{"landscape", 500}, {"town", 10}}) {
        for (const auto& [model, buttons, size] :
             {std::tuple{"profile", profiler, "Panel15"}, {"huff", multipleSites, "Panel20"}}) {
            SCOPED_TRACE(std::string(sample) + " " + model);
            mapSample(sample, step);
            QString shown;
            use("callModel", buttons, [&, size = size](QDialog& wizard) {
                shown = textOf(wizard, size);
                finish(wizard);
            });
            EXPECT_EQ(dimensionsOf(lastGrid()), shown);
            expectOnTheMap(std::string(model) + "-" + sample, 50);
            run("Drop Table TableInfo(0,1) Close Table " + std::string(sample));
        }

        host.openAndMap(folder.path(std::string(sample) + ".tab"));
        const Point site = desk.session.tables.byName(sample)->shapeAt(1).shape.sections.front().front();
        awaitSite(std::string(sample) + "_share");
        clickMap(site);
        EXPECT_GT(valueAt(lastGrid(), site), 0.5);
        expectOnTheMap(std::string("single-") + sample, 50);
        run("Close Table " + std::string(sample));
    }
}

TEST_F(ModellingRoad, TheSharesOfAllSingleSitesAddUpToTheWhole) {
    host.openAndMap(writePoints("shops", shops));
    std::vector<float> total;
    for (const int shop : {0, 2, 3}) {
        run("Map From shops");
        awaitSite("share" + std::to_string(shop), "Manhattan (orthogonal)");
        clickMap({shops[shop].x, shops[shop].y});
        expectTradeAreaOf(shops[shop], shops[shop == 0 ? 3 : 0]);
        expectOnTheMap("share" + std::to_string(shop), 50);

        const testgrids::GridContent grid = lastGrid();
        total.resize(std::size_t(grid.lattice.ncols) * grid.lattice.nrows);
        for (std::size_t cell = 0; cell < total.size(); ++cell) {
            const float share = grid.at(int(cell / grid.lattice.ncols), int(cell % grid.lattice.ncols));
            total[cell] += gridfile::isNull(share) ? -1 : share;
        }
    }
    EXPECT_GT(std::erase_if(total, [](float sum) { return std::abs(sum - 1) < 1e-4; }), 10000U);
    EXPECT_THAT(total, testing::Each(-3));
}

TEST_F(ModellingRoad, ASiteIsPickedInAMapOfAnotherSystem) {
    open(writePoints("shops", shops));
    host.openAndMap(tabrix::samples::writePointTable(folder.path("masts.tab"), {{8.99, 49.64, 1}, {9.07, 49.69, 1}},
                                                     tabrix::samples::longLatClause));
    run("Add Map Layer shops");
    awaitSite("share");
    clickMap({8.99, 49.64});
    EXPECT_EQ(eval("NumTables()"), "2");
    clickMap(converted(at(4000, 0), desk.session.tables.byName("shops")->system(), desk.session.map().system()));
    expectTradeAreaOf(shops[2], shops[0]);
}

TEST_F(ModellingRoad, ThePickedSiteIsFoundAfterTheRowsWereRenumbered) {
    const std::string path = writePoints("shops", shops);
    deleteFirstRow(path, shops.size());
    host.openAndMap(path);
    awaitSite("share");
    run("Insert Into shops Values (5)");

    user.willAnswer(ModalResult::Cancel);
    clickMap(at(4000, 0));
    EXPECT_EQ(desk.session.controls.activeTool().id, command::pick);
    user.willAnswer(ModalResult::Ok);
    clickMap(at(4000, 0));
    EXPECT_THAT(user.takeMessages(), testing::Each(testing::StartsWith("Table has unsaved Edits.")));
    expectTradeAreaOf(shops[2], shops[3]);
}

TEST_F(ModellingRoad, ASiteOfAQueryIsCountedInItsCopy) {
    const std::string path = writePoints("shops", shops);
    deleteFirstRow(path, shops.size());
    open(path);
    run(R"(Select * From shops Into "open" NoSelect Map From open)");
    use("callModel", {"Trade Area Analysis", "Next >>"}, [&](QDialog& wizard) {
        controlOf<QListWidget>(wizard, "ListBox1").setCurrentRow(1);
        press(wizard, "Next >>");
        controlOf<QLineEdit>(wizard, "Edit9").setText(toQt(folder.path("share")));
        finish(wizard);
    });
    user.takeMessages();
    clickMap(at(4000, 0));
    expectTradeAreaOf(shops[2], shops[3]);
    EXPECT_EQ(eval("NumTables()"), "3");
}

TEST_F(ModellingRoad, EscapeOnTheMapEndsTheWait) {
    host.openAndMap(writePoints("shops", shops));
    showActive(desk.window);
    awaitSite("share");
    QTest::keyClick(desk.window.focusWidget(), Qt::Key_Escape);
    EXPECT_EQ(desk.session.controls.activeTool().id, command::select);

    run("Alter Button ID 1118 Enable Run Menu Command ID 1118");
    clickMap(at(0, 0));
    EXPECT_EQ(eval("NumTables()"), "1");
}

TEST_F(ModellingRoad, TheProfileOfTheNearestSiteIsItsDistance) {
    open(writePoints("shops", shops));
    use("callModel", profiler, [](QDialog& wizard) {
        EXPECT_FALSE(controlOf<QCheckBox>(wizard, "CheckBox4").isEnabled());
        enter(wizard, "DoubleEdit1", "100");
        controlOf<QSpinBox>(wizard, "SpinEdit5").setValue(1);
        press(wizard, "Manhattan (orthogonal)");
        finish(wizard);
    });
    EXPECT_EQ(eval("TableInfo(0,1)"), "shops_Profile");
    EXPECT_NEAR(valueAt(lastGrid(), at(300, 400)), 700, 0.1);
}

TEST_F(ModellingRoad, RadiiOfSitesInDegreesAreTypedInAnyUnit) {
    // A tenth of a degree of latitude is 11.1 km.
    open(tabrix::samples::writePointTable(folder.path("masts.tab"), {{9, 49.6, 1}, {9, 49.7, 1}},
                                          tabrix::samples::longLatClause));
    use("callModel", profiler, [&](QDialog& wizard) {
        auto& unit = controlOf<QComboBox>(wizard, "ComboBox2");
        const QString metres = textOf(wizard, "DoubleEdit2");
        for (const char* name : {"Miles", "Feet", "Kilometers", "Meters"}) unit.setCurrentText(name);
        EXPECT_EQ(textOf(wizard, "DoubleEdit2"), metres);

        unit.setCurrentText("Kilometers");
        enter(wizard, "DoubleEdit3", "7");
        EXPECT_THAT(user.takeMessages(), ElementsAre(testing::StartsWith("Display Radius must be less than 6.9")));
        enter(wizard, "DoubleEdit3", "3");
        controlOf<QSpinBox>(wizard, "SpinEdit5").setValue(1);
        finish(wizard);
    });
    EXPECT_NEAR(valueAt(lastGrid(), {9, 49.62}), 2224, 50);
    EXPECT_TRUE(gridfile::isNull(valueAt(lastGrid(), {9, 49.65})));
}

TEST_F(ModellingRoad, NumbersBeyondTheLimitsAreRefused) {
    open(writePoints("shops", shops));
    use("callModel", profiler, [&](QDialog& wizard) {
        expectRefused(wizard, {
                                  {"DoubleEdit1", "0", "Cell Size must be greater than 0"},
                                  {"DoubleEdit1", "2500", "Cell Size must be less than 2,500.0000"},
                                  {"DoubleEdit1", "0.3", "Cell Size too small"},
                                  {"DoubleEdit2", "50000", "Search Radius must be less than 50,000.0000"},
                                  {"DoubleEdit3", "3125", "Display Radius must be less than 3,125.0000"},
                                  {"DoubleEdit8", "5000", "Exclusion Radius must be less than 5,000.0000"},
                              });
        enter(wizard, "DoubleEdit3", "100");
        enter(wizard, "DoubleEdit1", "0.3");
        expectRefused(wizard, {{"DoubleEdit3", "3000", "Cell Size too small"}});
    });
    use("callModel", multipleSites, [&](QDialog& wizard) {
        expectRefused(wizard, {
                                  {"DoubleEdit4", "5000", "Cell Size must be less than 5,000.0000"},
                                  {"DoubleEdit6", "0.9", "Decay Coefficient must be 1 or greater"},
                                  {"DoubleEdit6", "10", "Decay Coefficient must be less than 10"},
                              });
        press(wizard, "Extents...");
        wizard.close();
        EXPECT_EQ(wizard.windowTitle(), "Huff Model");
    });
}

TEST_F(ModellingRoad, TheChosenCurveWeighsTheSites) {
    open(writePoints("pair", {pointAt(0, 0), pointAt(4000, 3000)}));
    const auto profileWith = [&](const char* curve) {
        use("callModel", {"Next >>"}, [&](QDialog& wizard) {
            controlOf<QListWidget>(wizard, "ListBox2").setCurrentRow(1);
            press(wizard, "Next >>");
            enter(wizard, "DoubleEdit1", "100");
            enter(wizard, "DoubleEdit2", "10000");
            press(wizard, curve ? "Settings..." : "Decay curves");
            if (curve) {
                savePicture(wizard, "callModel-Curves");
                auto& list = controlOf<QComboBox>(wizard, "ComboBox5");
                EXPECT_EQ(list.currentText(), "Default Curve");
                list.setCurrentText(curve);
                press(wizard, "Close");
            }
            finish(wizard);
        });
        const float distance = valueAt(lastGrid(), at(800, 600));
        run("Drop Table TableInfo(0,1)");
        return distance;
    };
    EXPECT_NEAR(profileWith(nullptr), (1000 + 4000) / 2.0, 1);
    EXPECT_NEAR(profileWith("Linear Decay"), (0.9 * 1000 + 0.6 * 4000) / 1.5, 1);
}

TEST_F(ModellingRoad, TheUsersOwnCurvesComeFirstAndABadLineIsNamed) {
    qputenv("LUMATRA_DATA", folder.path("data").c_str());
    const auto forget = qScopeGuard([] { qunsetenv("LUMATRA_DATA"); });
    const std::string own = folder.path("data/Kestova/Kestova/Lumatra/350/");
    platform::makeFolders(own);
    platform::writeWholeFile(own + "luWeight.cfg", "Mine, 0.5, 0.5, -2\r\n\r\n");
    platform::writeWholeFile(own + "luxclude.cfg", "Fine,0.1,0.5,5\nFalling,0.1,0.5,-5\n");
    use("callModel", {}, [](QDialog& wizard) {
        EXPECT_EQ(controlOf<QComboBox>(wizard, "ComboBox5").currentText(), "Mine");
        EXPECT_EQ(controlOf<QComboBox>(wizard, "ComboBox6").currentText(), "Default Curve");
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("Line 2 of " + own + "luxclude.cfg")));
}

TEST_F(ModellingRoad, OneSiteIsRefusedEveryTimeAndACancelKeepsTheWizard) {
    open(writePoints("lonely", {shops[0]}));
    const std::string path = writePoints("shops", shops);
    const std::vector<std::string> before = folder.names();
    use("callModel", {"Next >>", "Next >>", "Next >>"}, [&](QDialog& wizard) {
        EXPECT_THAT(user.takeMessages(),
                    testing::AllOf(testing::SizeIs(2), testing::Each("There must be at least 2 points in the table")));
        user.willChooseFile(path);
        press(wizard, "Open table...");
        controlOf<QListWidget>(wizard, "ListBox1").setCurrentRow(1);
        press(wizard, "Next >>");
        pressAndCancel(wizard, "Finish", "Creating Location Profile Grid");
        EXPECT_EQ(folder.names(), before);
        finish(wizard);
    });
    EXPECT_EQ(eval("TableInfo(0,3)"), "4");
}

}  // namespace
}  // namespace desk
