#include <filesystem>

#include "gridfile/tests/test_grids.h"
#include "platform/ini_file.h"
#include "platform/path.h"
#include "ui/analysis/terrain/point_to_point_form.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using PointToPoint = StartedSession;

TEST_F(PointToPoint, TheViewerStartsWithTheEyeAboveTheGroundAtEachEnd) {
    const std::string path = testgrids::makeGrid(folder.path("dem.tab"), {{50, 80}, {50, 80}},
                                                 {.xmin = -100.5, .ymin = 200, .cellSize = 10});
    listGrid(path);
    ApplicationDirectory = folder.path("");
    platform::writeWholeFile(folder.path("terrascope"), "#!/bin/sh\ncp \"$1\" \"$0.new\"; mv \"$0.new\" \"$0.tsw\"\n");
    std::filesystem::permissions(folder.path("terrascope"), std::filesystem::perms::owner_all);

    TPointtoPoint form;
    form.workOn(nullptr);
    form.setEnds({PickStatus::Picked, -100.5, 200, -90.5, 210});
    showActive(form);
    typeInto(form.DoubleEdit3, "2");
    press(form, "3D viewer");

    const std::string received = folder.path("terrascope.tsw");
    ASSERT_TRUE(QTest::qWaitFor([&] { return platform::fileExists(received); }, 60'000));
    EXPECT_THAT(platform::readWholeFile(received), testing::StartsWith("[Terrascope Workspace]\r\nVersion=1.0\r\n"));
    const platform::IniFile workspace = platform::IniFile::read(received);
    EXPECT_EQ(workspace.text("SceneProperties", "ViewFromPointX"), "-100.5");
    EXPECT_NEAR(workspace.real("SceneProperties", "ViewFromPointZ"), 52, 1e-3);
    EXPECT_EQ(workspace.text("SceneProperties", "ViewToPointY"), "210");
    EXPECT_NEAR(workspace.real("SceneProperties", "ViewToPointZ"), 81, 1e-3);
    EXPECT_EQ(workspace.text("Grid0", "GridFileName"), path);
}

}  // namespace
}  // namespace gridman
