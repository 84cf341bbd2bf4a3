// The library among the others of a process: its C names, and its calls to those above it.
#include "platform/module.h"
#include "platform/system.h"
#include "spatial/exports.h"
#include "spatial/tests/spatial_test.h"

namespace spatial {
namespace {

class Neighbour {
public:
    Neighbour(const harness::ScratchFolder& folder, const std::string& name) {
        platform::copyFile(platform::programFolder() + "modules/spatialNeighbour.so", folder.path(name + ".so"));
        module_ = platform::loadModule(folder.path(name + ".so"));
    }

    std::string calls() const {
        std::string taken;
        module_.proc<void(std::string*)>("takeCalls")(&taken);
        return taken;
    }
    void answer(int value) const { module_.proc<void(int)>("setAnswer")(value); }

private:
    platform::Module module_;
};

using NeighboursTest = SpatialTest;

TEST_F(NeighboursTest, CNamesAndTheirTwinsAreFound) {
    const platform::Module library = platform::findModule("vkspatial.dll");
    const std::pair<const char*, const char*> twins[] = {
        {"luInitStdCall", "luInit"},
        {"DoCoordSysMatchNoBounds", "luDoCoordSysMatchNoBounds"},
        {"luGridQueryStdCall", "luGridQueryVarA"},
        {"luPoly2Pnt", "luPoly2PntVarA"},
        {"VBViewShedStdCall", "QxViewShed"},
    };
    for (const auto& [twin, original] : twins) {
        EXPECT_NE(library.proc(twin), nullptr) << twin;
        EXPECT_EQ(library.proc(twin), library.proc(original));
    }
    EXPECT_EQ(library.proc<decltype(::luGetRevision)>("luGetRevisionStdCall")(), 3.5);
    EXPECT_EQ(library.proc<decltype(::luResizeGrid)>("luResizeGrid")(nullptr, 1, output, nullptr), 0x2000016EU);
    EXPECT_EQ(platform::lastError(), 0x2000016EU);
}

TEST_F(NeighboursTest, OnlyTheFirstStartAndTheLastEndCount) {
    const Neighbour handler(folder, "luGrid");
    EXPECT_EQ(luTerm(), 0U);
    {
        const Neighbour manager(folder, "luGridMan");
        EXPECT_EQ(luInit("Neutral", 0), 0U);
    }
    EXPECT_EQ(luInit(nullptr, 0), 0U);
    EXPECT_STREQ(GetCharSetName(), "Neutral");
    EXPECT_EQ(luTerm(), 0U);
    EXPECT_EQ(handler.calls(), "relink;");
    EXPECT_TRUE(platform::findModule("luGridMan.dll"));
    EXPECT_EQ(luTerm(), 1U);
    EXPECT_EQ(handler.calls(), "unlink;");
    EXPECT_FALSE(platform::findModule("luGridMan.dll"));

    EXPECT_EQ(luInit(nullptr, 0), 0U);
    EXPECT_STREQ(GetCharSetName(), "WindowsLatin1");
    luTerm();
}

TEST_F(NeighboursTest, RelaysReachTheGridManagerWhenItIsThere) {
    EXPECT_EQ(luInitProgress("Working", 0), 0x20000187U);
    EXPECT_NE(luUpdateProgress(5), 0);
    EXPECT_EQ(luGetProgressCallback(), nullptr);
    EXPECT_EQ(luGetCurrentGrid(), nullptr);

    const Neighbour manager(folder, "luGridMan");
    manager.answer(0);
    EXPECT_EQ(luInitProgress("Working", 40), 0U);
    EXPECT_EQ(luUpdateProgress(5), 0);
    EXPECT_EQ(manager.calls(), "Working 40;5;");
}

TEST_F(NeighboursTest, ShownGridsAreAnnounced) {
    testgrids::makeGrid(outputPath, ValueRows{{1, 2}, {3, 4}}, {.stops = {{1, 0, 0, 0}}});
    const Neighbour manager(folder, "luGridMan");
    const std::intptr_t record = luOpenGrid(output, 0);
    ASSERT_NE(record, 0);
    EXPECT_EQ(luCloseGrid(record), 0U);
    EXPECT_EQ(luCloseGrid(record), 0x2000016EU);
    EXPECT_EQ(manager.calls(), "");

    const std::intptr_t id = luOpenGrid(output, 77);
    EXPECT_EQ(luGetCurrentGrid(), gridfile::luGetGridHeaderFromID(static_cast<int>(id)));
    EXPECT_EQ(luUpdateGrid(luGetCurrentGrid()), 0U);
    EXPECT_EQ(luCloseGrid(id), 0U);
    EXPECT_EQ(manager.calls(), "add Site plan;refresh;remove;");
    EXPECT_EQ(luOpenGrid(folder.path("missing.tab").c_str(), 1), 0);
}

TEST_F(NeighboursTest, DisplaySwitchesFollowTheHandlersAnswer) {
    GridHeader* shown = grid({{1, 2}, {3, 4}});
    shown->displayHandle = 7;
    const Neighbour handler(folder, "luGrid");
    const std::tuple<decltype(&luSetColorDisplay), int, int, const char*, int> cases[] = {
        {luSetColorDisplay, 0x00, 1, "mode 7 0;", 0x80},     {luSetColorDisplay, 0x40, 1, "mode 7 2;", 0xC0},
        {luSetColorDisplay, 0xC0, 0, "mode 7 3;", 0x40},     {luSetColorDisplay, 0x80, 1, "", 0x80},
        {luSetHillShadeDisplay, 0x80, 1, "mode 7 2;", 0xC0}, {luSetHillShadeDisplay, 0x00, 1, "mode 7 3;", 0x40},
        {luSetHillShadeDisplay, 0xC0, 0, "mode 7 0;", 0x80},
    };
    for (const auto& [set, before, on, calls, after] : cases) {
        shown->flags = static_cast<std::uint8_t>(before);
        shown->dirty = 0;
        EXPECT_EQ(set(shown, on), 0U);
        EXPECT_EQ(handler.calls(), calls);
        EXPECT_EQ(shown->flags, after);
        EXPECT_TRUE(shown->dirty);
    }
    handler.answer(0);
    luSetColorDisplay(shown, 0);
    EXPECT_EQ(shown->flags, 0x80);
}

TEST_F(NeighboursTest, ColouringTakesWhatThePickerGives) {
    GridHeader* shown = grid(9, 9, [](double x, double y) { return x * y; });
    shown->displayHandle = 7;
    const Neighbour picker(folder, "luClrPick");
    const Neighbour handler(folder, "luGrid");
    picker.answer(0);
    EXPECT_EQ(luColorizeGRD(shown, 1, 1), 256U);
    EXPECT_EQ(picker.calls(), "input 5 1 1 0 127 30;");

    picker.answer(1);
    ASSERT_EQ(luColorizeGRD(shown, 1, 0), 0U);
    EXPECT_EQ(handler.calls(), "");
    EXPECT_EQ(shown->flags, 0xE0);
    picker.answer(2);
    ASSERT_EQ(luColorizeGRD(shown, 1, 1), 0U);
    EXPECT_EQ(handler.calls(), "apply 2 2 102;");
    const gridfile::GridFileHeader saved = testgrids::readGrid(shown->gridPath).header;
    EXPECT_THAT(saved.stops(),
                ElementsAre(gridfile::makeInflection(1, {0, 0, 255}), gridfile::makeInflection(9, {255, 0, 0})));
    EXPECT_EQ(saved.shadeLook().brightness, 102);
    EXPECT_EQ(luColorizeGRD(classGrid({{1, 1}, {1, 1}}, {"a"}), 1, 1), 0x2000016EU);
}

TEST_F(NeighboursTest, SpreadsAGradientOverColours) {
    GridOptions options;
    options.stops = {{0, 0, 0, 0}, {1, 100, 0, 0}, {4, 100, 0, 90}};
    std::array<std::uint8_t, 15> colours{};
    ASSERT_EQ(GetLinearSpacedColorsFromGradient(grid({{0, 1}, {2, 4}}, options), 5, colours.data()), 0U);
    EXPECT_THAT(colours, ElementsAre(0, 0, 0, 100, 0, 0, 100, 0, 30, 100, 0, 60, 100, 0, 90));
    options.stops = {{3, 1, 2, 3}, {3, 9, 9, 9}};
    ASSERT_EQ(GetLinearSpacedColorsFromGradient(grid({{3, 3}, {3, 3}}, options), 2, colours.data()), 0U);
    EXPECT_THAT(std::span(colours).first(7), ElementsAre(1, 2, 3, 1, 2, 3, 100));
}

TEST_F(NeighboursTest, ScriptCallbacksAreWrapped) {
    EXPECT_EQ(VBInitCallBackStdCall([](int percent) { return percent + 1; })(4), 5);
    EXPECT_EQ(VBInitTextCallBackStdCall([](const char* text) { return int{text[0]}; })("A"), 65);
    EXPECT_EQ(VBInitCallBackStdCall(nullptr), nullptr);
}

}  // namespace
}  // namespace spatial
