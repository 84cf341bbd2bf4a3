#include "desk/tests/desk_fixture.h"
#include "platform/locale_settings.h"
#include "platform/system.h"

namespace desk {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;
using Language = EmptyDesk;

TEST_F(Language, WorksOutExpressions) {
    const std::pair<std::string, std::string> cases[] = {
        {"(128/2 + 6)/7 - -1", "11"},
        {"2 + 3 * 4", "14"},
        {"1e-7 * 1E+7", "1"},
        {R"("Col"+Str$(3))", "Col3"},
        {R"("a ""b"" c\" & 1)", R"(a "b" c\1)"},
        {R"(deformatNumber$("1,234.5") + deformatNumber$("1"))", "1235.5"},
        {R"(format$(1234567.1, "###############.###############"))", "1234567.1"},
        {R"(format$(-0.0000001, "###############.###############"))", "-0.0000001"},
        {R"(format$(1/3, "###############.###############"))", "0.333333333333333"},
        {R"(format$(1e-20, "###############.###############"))", "0"},
        {R"(PathToDirectory$("/data/maps/a.tab"))", "/data/maps/"},
        {"systeminfo (5)", "WindowsLatin1"},
        {"ApplicationDirectory$()", platform::applicationFolder()},
        {"NumTables()", "0"},
        {"SelectionInfo(3)", "0"},
        {"WindowInfo(FrontWindow(), 3)", "0"},
        {R"(format$(Distance(0, 0, 1, 0, "km"), "#.#"))", "111.2"},
    };
    for (const auto& [expression, value] : cases) EXPECT_EQ(eval(expression), value) << expression;
}

TEST_F(Language, WritesAndReadsNumbersWithTheUsersSigns) {
    const platform::LocaleSettings before = platform::localeSettings();
    platform::setLocaleSettings({.decimalSign = ',', .thousandsSign = '.'});
    EXPECT_EQ(eval(R"(format$(1234.5, "####.####"))"), "1234,5");
    EXPECT_EQ(eval("FormatNumber$(1234.5)"), "1234,5");
    EXPECT_EQ(eval(R"(deformatNumber$("1.234,5"))"), "1234.5");
    platform::setLocaleSettings(before);
}

TEST_F(Language, SaysWhatItRefuses) {
    const std::pair<std::string, std::string> expressions[] = {
        {"", "Expected a value, but found the end of the text."},
        {"1 2", "Expected the end of the expression"},
        {"1/0", "divides by zero"},
        {R"("open)", "closing quote"},
        {"s_keyname", "s_keyname is neither a variable nor a function."},
        {"TableInfo(1)", "cannot take 1 arguments"},
        {"TableInfo(wells, 1)", "Table wells is not open."},
        {"TableInfo(Selection, 1)", "Nothing is selected."},
        {"SystemInfo(1e30)", "too large"},
        {"CommandInfo(1)", "No map tool"},
        {std::string(100000, '('), "nested too deeply"},
    };
    for (const auto& refused : expressions) {
        EXPECT_THAT([&] { eval(refused.first); }, ThrowsMessage<platform::DispatchError>(HasSubstr(refused.second)));
        EXPECT_THAT(host.lastErrorMessage(), HasSubstr(refused.second));
    }
    for (const char* statement : {"Fly away", "Set Sail", "UnDim x", "x = 1", "Run Menu Command 5", "Map From 0",
                                  R"(Open Table "/no/such.tab")", "Set CoordSys Moon", "Set Map Zoom Entire",
                                  "Run Menu Command ID 1118", "Set Style Pen 3"}) {
        EXPECT_FALSE(host.tryRun(statement)) << statement;
    }
}

TEST_F(Language, KeepsThePlaceOfThePad) {
    const auto pad = [&](int item) { return eval(R"(ButtonPadInfo("LU", )" + std::to_string(item) + ")"); };
    run(R"(Alter ButtonPad "LU" Width 3Position(1.5,2) Float Show)");
    EXPECT_EQ(pad(1) + pad(2) + pad(4) + pad(5), "T31.52");
    run(R"(Alter ButtonPad "LU"  ToolbarPosition(0,4) Fixed Show)");
    EXPECT_EQ(pad(1) + pad(4) + pad(5), "F40");
}

TEST_F(Language, ReadsTheBorderPenThroughARectangle) {
    run("Set Style Pen MakePen(2, 3, 255) Set Style Brush (5, 65280)");
    EXPECT_EQ(eval("CurrentPen()") + eval("currentBrush()"), "Pen (2, 3, 255)Brush (5, 65280)");
    desk.session.styles.borderPen.width = 4;
    run("dim rectangle as object");
    run("Create rect into variable rectangle (20, 20) (30,30)set style pen objectinfo(rectangle, 2)");
    run("undim rectangle Set Style Brush (2, 1, 0)");
    EXPECT_EQ(eval("CurrentPen()") + eval("currentBrush()"), "Pen (4, 3, 255)Brush (2, 1, 0)");

    run(R"(Set Style Font ("Serif", 3, 14, 255, 128))");
    const Font font = desk.session.styles.font;
    const std::string clause = eval("CurrentFont()");
    run(R"(Set Style Font ("Other", 0, 8, 0) Set Style )" + clause);
    EXPECT_EQ(desk.session.styles.font, font);
}

TEST_F(Language, TellsAPointInTheSystemOfTheMoment) {
    run(R"(Dim aPoint as object Set CoordSys Earth aPoint = CreatePoint(deformatNumber$("9"), 0))");
    run(R"(Set CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0 Dim n As Integer n = 2)");
    EXPECT_NEAR(host.evalReal("ObjectGeography(aPoint, 1)"), 500000, 1e-6);
    EXPECT_NEAR(host.evalReal("ObjectGeography(aPoint, n)"), 0, 1e-6);
    EXPECT_EQ(eval("str$(aPoint)"), "Point");
    EXPECT_EQ(eval(R"(Distance(500000, 0, 503000, 4000, "m"))"), "5000");

    run(R"(Set CoordSys NonEarth Units "m" Bounds (0, 0) (10, 10))");
    EXPECT_THROW(eval("ObjectGeography(aPoint, 1)"), platform::DispatchError);
}

TEST_F(Language, SwitchesMapToolsAndMenuTexts) {
    const Controls& controls = desk.session.controls;
    run("Alter Button ID 1118 Enable run menu command id 1118");
    EXPECT_EQ(controls.activeTool().id, command::pick);
    run("Alter Button ID 1118 Disable run menu command 1701");
    EXPECT_EQ(controls.activeTool().id, command::select);
    run(R"(Alter Menu Item ID 120997 Text "H&ide Grid Manager")");
    EXPECT_EQ(controls.menuText(command::gridManager, ""), "H&ide Grid Manager");
}

TEST_F(Language, IsTheRunningApplication) {
    EXPECT_EQ(platform::HostLink::toRunningHost().object(), &desk.object);
    EXPECT_EQ(desk.object.invoke(platform::HostLink::evalId, {"1+1"}).toInteger(), 2);
}

}  // namespace
}  // namespace desk
