#include "platform/host_link.h"

#include <gmock/gmock.h>

#include <limits>

#include "harness/scratch.h"
#include "platform/tests/scripted_host.h"

namespace platform {
namespace {

using testing::ElementsAre;

TEST(HostText, StaysOneValueWhateverItHolds) {
    EXPECT_EQ(hostText(R"(a" Drop Table X ")"), R"("a"" Drop Table X """)");
    EXPECT_EQ(hostText("line\r\nend\\\x7F"), R"("lineend\")");
    EXPECT_EQ(hostText("Höhe"), "\"Höhe\"");
}

TEST(HostText, NamesAndNumbersAreSingleTokens) {
    EXPECT_EQ(hostName("_2024_Höhe"), "_2024_Höhe");
    for (const char* name : {"", "a b", "a)", "1a", "a\"", "a.obj"})
        EXPECT_THROW(hostName(name), HostTextError) << name;
    EXPECT_EQ(hostNumber(0.1), "0.1");
    EXPECT_EQ(hostNumber(" -1.50 "), "-1.50");
    EXPECT_THROW(hostNumber(std::numeric_limits<double>::infinity()), HostTextError);
    for (const char* text : {"", "nan", "1 2", "2) Drop Table X"})
        EXPECT_THROW(hostNumber(text), HostTextError) << text;
}

TEST(HostText, CoordinateSystemsHoldOnlyTheirOwnWords) {
    for (const char* clause : {
             "CoordSys Earth",
             "coordsys earth projection 1,104",
             R"(CoordSys Earth Projection 8, 104,"survey ft", -177,0,0.9996,5e5,0 Bounds (-1, -2.5) (3,4))",
             R"(CoordSys NonEarth Affine Units "m", 1, 0, 0, 0, 1, 0 Units "m" Bounds (0,0)(1,1) SupportMZ)",
         }) {
        EXPECT_EQ(hostCoordSys(clause), clause);
    }
    for (const char* clause : {"", "Earth", "CoordSys Table X", "CoordSys Earth Drop Table X", "CoordSys Earth 1Drop",
                               "CoordSys Earth Units \"m", "CoordSys Earth) (", "CoordSys Earth Bounds (1,2",
                               "CoordSys Earth Units \"m\nDrop Table X\"", "CoordSys EarthDrop"}) {
        EXPECT_THROW(hostCoordSys(clause), HostTextError) << clause;
    }
}

TEST(HostText, TablesAreNamedAfterTheirFiles) {
    const struct {
        std::string path, name, shown;
    } cases[] = {
        {"/a.b/wells.tab", "wells", "wells"},
        {"2024 run-1.TAB", "_2024_run_1", "2024 run-1"},
        {"/a/Höhe.tab", "H_he", "Höhe"},
        {"/b/Höhe.tab", "H_he_2", "Höhe_2"},
        {"/a/H_he.tab", "H_he_3", "H_he_3"},
        {"Αθήνα.tab", "_____", "Αθήνα"},
        {"Πάτρα.tab", "______2", "Πάτρα"},
        {std::string(40, 'x') + ".tab", std::string(31, 'x'), std::string(40, 'x')},
        {"/c/wells.tab", "wells_2", "wells_2"},
        {"/a/Höhe.tab", "Query1", "Query1"},
    };
    std::vector<NamedTable> tables;
    std::vector<std::string> shown;
    for (const auto& each : cases) {
        tables.push_back({each.name, each.path});
        shown.push_back(each.shown);
    }
    for (const int unnumbered : {0, 1, 2, 5, 7}) {
        EXPECT_EQ(hostTableName(cases[unnumbered].path), cases[unnumbered].name);
    }
    EXPECT_EQ(shownTableNames(tables), shown);

    // A tool that closes a table and opens it again puts it behind the others.
    EXPECT_THAT(shownTableNames({{"H_he_2", "/b/Höhe.tab"}, {"H_he", "/a/Höhe.tab"}}), ElementsAre("Höhe_2", "Höhe"));
}

TEST(HostText, AStyleEndsAtItsParenthesis) {
    for (const char* style : {"Pen (1, 2, 0)", "brush(2,255)", R"(Font ("Sans (bold) 2",0,9,0))"}) {
        EXPECT_EQ(hostStyle(style), style);
    }
    for (const char* style :
         {"", "Pen", "Pen ()", "Pen (1,2", "Pen (1,2,0) Drop Table X", "Symbol (1)", "Pen (f(1))"}) {
        EXPECT_THROW(hostStyle(style), HostTextError) << style;
    }
}

TEST(HostLink, ConvertsAnswersAndPassesOnRefusals) {
    ScriptedHost host;
    const HostLink link(&host);
    host.answer("a", " t ");
    host.answer("b", "12");
    host.answer("c", "-1234,5");
    EXPECT_TRUE(link.evalLogical("a"));
    EXPECT_EQ(link.evalInteger("b"), 12);
    EXPECT_THROW(link.evalReal("a"), DispatchError);
    setLocaleSettings({.decimalSign = ',', .thousandsSign = '.'});
    EXPECT_EQ(link.evalReal("c"), -1234.5);
    setLocaleSettings({});

    host.refuse("Dim");
    EXPECT_FALSE(link.tryRun("Dim a as object"));
    EXPECT_EQ(link.lastErrorMessage(), "Cannot run Dim a as object");
    EXPECT_THROW(HostLink().run("Anything"), HostLink::HostLost);
}

TEST(HostLink, FindsTheApplicationBeforeTheRuntime) {
    EXPECT_FALSE(HostLink::toRunningHost());
    ScriptedHost runtime;
    ScriptedHost application;
    registerObject("Kestova.Runtime", runtime);
    EXPECT_EQ(HostLink::toRunningHost().object(), &runtime);
    registerObject("Kestova.Application", application);
    EXPECT_EQ(HostLink::toRunningHost().object(), &application);
}

TEST(HostSession, PutsBackWhatItCanOnEveryWayOut) {
    const harness::ScratchFolder folder;
    ScriptedHost host;
    host.answer(R"(TableInfo("a",19))", folder.write("a.tab", ""));
    host.answer(R"(TableInfo("b",19))", folder.write("b.tab", ""));
    host.answer(R"(TableInfo("deleted",19))", folder.path("deleted.tab"));
    const std::string openA = "Open Table " + hostText(folder.path("a.tab"));
    const std::string openB = "Open Table " + hostText(folder.path("b.tab"));
    host.refuse(openB);
    {
        HostSession session{HostLink(&host)};
        session.hideProgressBars();
        session.closeTable("a");
        EXPECT_EQ(session.closeTable("b", HostSession::Edits::Ask), folder.path("b.tab"));
        session.closeTable("deleted");
    }
    EXPECT_THAT(host.statements, ElementsAre("Set ProgressBars off", "Set Reopening On", R"(Close Table "a")",
                                             R"(Close Table "b" Interactive)", R"(Close Table "deleted")",
                                             "Set ProgressBars on", openB, openA, "Set Reopening Off"));
}

}  // namespace
}  // namespace platform
