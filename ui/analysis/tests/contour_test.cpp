/*
 * Takes the contour window from a grid to the finished table: levels are proposed, edited in the
 * sheet or set through the intervals window, then drawn in the preview, written to a table and
 * mapped by the host. Steps for modal windows are queued before the action that opens them, and a
 * step may queue further ones. Sheet rows and columns count from 1, whereas the level list behind
 * them counts from 0. Other tests open the window on listed grids or on a profile alone, or use
 * the level list and the preview without it.
 */
#include <set>

#include "gridfile/tests/test_grids.h"
#include "platform/ui/number_text.h"
#include "tables/tests/sample_tables.h"
#include "ui/analysis/contour/contour_form.h"
#include "ui/analysis/contour/intervals_form.h"
#include "ui/frame/session/engines.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using gridfile::makeInflection;
using testing::ElementsAre;
using testing::HasSubstr;

// The helpers name a level by its row in the sheet, where column 1 holds the lower bound, or the
// value of a line, and column 2 the upper bound of a region.
class Contouring : public StartedSession {
protected:
    Contouring() { host.answer("systeminfo(3)", "900"); }

    /// A cone that falls from `zmax` in the middle to `zmin` in the corners.
    std::string makeHill(const std::string& name = "hill.tab", double zmin = 0, double zmax = 100) {
        // The corners lie hypot(40, 30) = 50 from the middle, so the slope reaches `zmin` exactly
        // there and nowhere sooner.
        const auto cone = [=](double x, double y) { return std::lerp(zmax, zmin, std::hypot(x - 40, y - 30) / 50); };
        return testgrids::makeGrid(folder.path(name), gridfile::Lattice::fromCorner(0, 0, 1, 81, 61), cone,
                                   {.range = {},
                                    .stops = {makeInflection(0, {0, 80, 250}), makeInflection(50, {240, 230, 90}),
                                              makeInflection(100, {200, 30, 0})}});
    }

    // The entry opens the grid from its path by itself. No grid may be left open once the window
    // has closed, which is checked after each use.
    void useGate(const std::string& path, const std::function<void(TContour2&)>& step) {
        user.willUse<TContour2>(step);
        entry<void(const char*)>("callContourGateMode")(path.c_str());
        EXPECT_EQ(gridfile::luGetNumGridsOpen(), 0);
    }

    void chooseIntervals(TContour2& form, const char* minimum, const char* maximum, const char* interval) {
        user.willUse<TIntervals>([=](TIntervals& intervals) {
            enterInto(intervals.MinimumEdit, minimum);
            enterInto(intervals.MaximumEdit, maximum);
            typeInto(intervals.ValueEdit, interval);
            press(intervals, "OK");
        });
        press(form, "Intervals...");
    }

    /// So many steps over the range that the levels have.
    void chooseNumber(TContour2& form, const char* number) {
        user.willUse<TIntervals>([=](TIntervals& intervals) {
            // Number has to come before the typing, because it changes what the field means and
            // puts the current count into it.
            press(intervals, "Number");
            typeInto(intervals.ValueEdit, number);
            press(intervals, "OK");
        });
        press(form, "Intervals...");
    }

    // Leaves the editor open with the text not yet committed, which is the state a user is in when
    // pressing a button straight from a cell.
    static void beginInCell(TContour2& form, int column, int row, const char* text) {
        showActive(form);
        form.vaSpread1->setActiveCell(column, row);
        form.vaSpread1->edit(form.vaSpread1->currentIndex());
        typeInto(qobject_cast<QLineEdit*>(form.vaSpread1->indexWidget(form.vaSpread1->currentIndex())), text);
    }

    static void typeIntoCell(TContour2& form, int column, int row, const char* text) {
        beginInCell(form, column, row, text);
        form.vaSpread1->commit();
    }

    // Space in the style column opens the choice of a style, as a click would need the cell's
    // position.
    static void chooseStyle(TContour2& form, int row) {
        form.vaSpread1->setActiveCell(LevelSheet::StyleColumn, row);
        QTest::keyClick(form.vaSpread1, Qt::Key_Space);
    }

    // A set, because one level can yield several objects with the same bounds and their order in
    // the table is of no interest. The texts are sorted as text, so "-25" comes before "-40".
    std::set<std::string> rowsOf(const std::string& table) {
        const std::vector<std::string> rows = tabrix::samples::rowTexts(folder.path(table));
        return {rows.begin(), rows.end()};
    }
};

// Ten steps of 15 cover -100 to 50. Regions need a row for each step, lines a row for each end of
// a step, hence 11.
TEST_F(Contouring, TenStepsOverTheGridAreProposed) {
    useGate(makeHill("sea.tab", -100, 50), [&](TContour2& form) {
        EXPECT_EQ(form.vaSpread1->rows(), 10);
        EXPECT_EQ(form.vaSpread1->number(1, 1), -100);
        EXPECT_EQ(form.vaSpread1->number(2, 10), 50);
        press(form, "Polylines");
        EXPECT_EQ(form.vaSpread1->rows(), 11);
    });
}

TEST_F(Contouring, RegionsGoIntoATableThatIsMapped) {
    useGate(makeHill(), [&](TContour2& form) {
        EXPECT_EQ(form.windowTitle(), "Contour: hill.grd");
        savePicture(form, "contour_regions");
        chooseIntervals(form, "0", "100", "30");
        // Steps of 30 from 0 do not end at 100, so the last region runs on to 120. In the table it
        // stops at the grid's own maximum and reads 90 to 100.
        EXPECT_EQ(form.vaSpread1->number(2, 4), 120);

        // The grid has 81 by 61 points, so the width of 162 allows a scale of 2 and the height
        // becomes 122. The pixel in the middle is the peak, in the fourth region; the one near the
        // corner has the colour of the lowest.
        const QImage preview = form.Preview->picture({162, 500});
        EXPECT_EQ(preview.size(), QSize(162, 122));
        EXPECT_EQ(preview.pixelColor(81, 61), QColor::fromRgb(form.levels().rows()[3].style.brush.fore));
        EXPECT_EQ(preview.pixelColor(2, 2), QColor(0, 80, 250));
        press(form, "OK");
    });
    EXPECT_THAT(rowsOf("hill_contour.tab"), ElementsAre(testing::EndsWith("\t30"), "30\t60", "60\t90", "90\t100"));
    EXPECT_EQ(host.statements.back(), "Map from TableInfo(0,1)");
}

TEST_F(Contouring, ThePreviewShowsDashes) {
    const GridHeader* grid = listGrid(makeHill());
    LevelList levels;
    levels.generate(LevelSpacing::byCount(0, 100, 10), {});
    levels.setMode(ContourMode::Polylines, {});
    ContourPreview preview(&levels, nullptr);
    preview.setGrid(grid);
    // Adds up how dark the pixels are, white counting as 0. The preview reads the level list
    // through its pointer, so changed styles show in the next picture.
    const auto inkOf = [&](int pattern) {
        for (int row = 0; row < levels.count(); ++row) levels.style(row).line = {.width = 1, .pattern = pattern};
        const QImage picture = preview.picture({400, 400});
        if (pattern > 2) savePicture(preview, "contour_dashes");
        double ink = 0;
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) ink += 255 - qGray(picture.pixel(x, y));
        }
        return ink;
    };
    constexpr int solid = 2;
    constexpr int halfOfItInk = 4;
    // The tolerance leaves room for smoothed edges and for dashes that are cut off where a line
    // ends.
    EXPECT_NEAR(inkOf(halfOfItInk) / inkOf(solid), 0.5, 0.15);
}

TEST_F(Contouring, NegativeLinesBringNoLineAtZero) {
    useGate(makeHill("sea.tab", -100, 50), [&](TContour2& form) {
        press(form, "Polylines");
        savePicture(form, "contour_lines");
        // Gives lines at -60, -40 and -20; the third is then moved to -25. A row for 0 would show
        // up in the table as a fourth text.
        chooseIntervals(form, "-60", "-20", "20");
        typeIntoCell(form, 1, 3, "-25");
        press(form, "OK");
    });
    EXPECT_THAT(rowsOf("sea_contour.tab"), ElementsAre("-25", "-40", "-60"));
    EXPECT_THAT(host.statements, ElementsAre("Open Table \"" + folder.path("sea_contour.tab") + '"', testing::_));
}

// OK first commits the cell that is being edited. A refused bound keeps the window open with the
// allowed range in the advice, and an accepted one goes into the table in the same press.
TEST_F(Contouring, OkWaitsForABoundThatIsRefused) {
    useGate(makeHill(), [&](TContour2& form) {
        chooseNumber(form, "10");
        beginInCell(form, 1, 3, "15");
        press(form, "OK");
        EXPECT_TRUE(form.isVisible());
        EXPECT_EQ(form.AdviceLabel->text(), "Value must lie between 20.0000 and 30.0000");
        beginInCell(form, 1, 3, "25");
        press(form, "OK");
    });
    EXPECT_THAT(rowsOf("hill_contour.tab"), testing::IsSupersetOf({"10\t25", "25\t30"}));
}

TEST_F(Contouring, EditsAreCheckedAndRowsComeAndGo) {
    useGate(makeHill(), [&](TContour2& form) {
        chooseNumber(form, "10");
        typeIntoCell(form, 1, 3, "15");
        // The refused 15 leaves the old bound of 20 in place.
        EXPECT_EQ(form.vaSpread1->number(1, 3), 20);
        EXPECT_EQ(form.AdviceLabel->text(), "Value must lie between 20.0000 and 30.0000");
        typeIntoCell(form, 1, 3, "25");
        // Neighbours share a bound, so raising the lower one of level 3 also raises the upper one
        // of level 2 and no gap opens.
        EXPECT_EQ(form.vaSpread1->number(2, 2), 25);
        press(form, "Insert");
        // Insert halves the current region: 25 to 30 becomes 25 to 27.5 and 27.5 to 30. Delete
        // then takes out the first half, and level 2 grows up to 27.5 to close the gap.
        EXPECT_EQ(form.vaSpread1->number(2, 3), 27.5);
        press(form, "Delete");
        EXPECT_EQ(form.vaSpread1->number(2, 2), 27.5);

        // Makes exactly 2048 regions, the most that is allowed, so one more is refused.
        chooseIntervals(form, "0", "2048", "1");
        press(form, "Insert");
        EXPECT_THAT(user.takeMessages(), ElementsAre("Cannot have more than 2048 contour levels"));
        press(form, "Polylines");
        press(form, "OK");
    });
    // The lines at 1 to 99 cross the hill for certain. Those at 0 and 100 merely touch its corners
    // and its peak, so they are not counted on.
    EXPECT_GE(rowsOf("hill_contour.tab").size(), 99U);
}

TEST_F(Contouring, IntervalsRefuseWhatMakesNoLevels) {
    useGate(makeHill(), [&](TContour2& form) {
        chooseNumber(form, "20");
        user.willUse<TIntervals>([&](TIntervals& intervals) {
            savePicture(intervals, "intervals");
            // Each entry is refused for its own reason, and the second message, with its bound of
            // 0, shows that the 100 typed as minimum was not kept. The last one would make 100 /
            // 0.01 = 10000 levels.
            const std::pair<TDoubleEdit*, const char*> entries[] = {{intervals.MinimumEdit, "100"},
                                                                    {intervals.MaximumEdit, "0"},
                                                                    {intervals.ValueEdit, "0"},
                                                                    {intervals.ValueEdit, "0.01"}};
            for (const auto& [field, text] : entries) {
                showActive(intervals);
                typeInto(field, text);
                press(intervals, "OK");
            }
            showActive(intervals);
            press(intervals, "Number");
            // The count is still the 20 from before, untouched by the refused intervals. Four
            // steps of 25 then put the fourth level at 75.
            EXPECT_EQ(intervals.ValueEdit->text(), "20");
            typeInto(intervals.ValueEdit, "4");
            press(intervals, "OK");
        });
        press(form, "Intervals...");
        EXPECT_EQ(form.vaSpread1->number(1, 4), 75);
    });
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("Value must be less than 100.0000", "Value must be greater than 0.0000",
                            "Interval must be greater than 0", "Cannot have more than 2048 contour levels"));
}

// The host's dialogs work on its current style. The level's style is therefore set there first,
// the menu command is run, and the outcome is read back from CurrentPen() and currentBrush().
TEST_F(Contouring, StylesAreChosenInTheHostsDialogs) {
    host.answer("CurrentPen()", "Pen (3, 4, 255)");
    host.answer("currentBrush()", "Brush (5,65280,16777215)");
    host.refuse("dim");
    useGate(makeHill(), [&](TContour2& form) {
        chooseNumber(form, "10");
        chooseStyle(form, 1);
        const std::string rectangle = "Create rect into variable rectangle (20, 20) (30,30)";
        EXPECT_THAT(
            host.statements,
            ElementsAre("Set Style Pen (1, 2, 0)", "Set Style Brush (2, 20730)", "Dim rectangle As Object", rectangle,
                        "UnDim rectangle", "Set application window " + std::to_string(platform::ui::windowToken(&form)),
                        "Set application window SystemInfo(9)", "Dim rectangle As Object",
                        rectangle + "set style pen objectinfo(rectangle, 2)", "UnDim rectangle"));
        host.answer("currentBrush()", "Brush (7, 1)");
        chooseStyle(form, 6);
        // A brush given with two numbers has no background colour, which is kept as -1.
        EXPECT_EQ(form.levels().rows()[5].style.brush, (HostBrush{7, 1, -1}));
        savePicture(form, "contour_hatches");
        press(form, "Polylines");
        host.answer("CurrentPen()", "Pen (2,6,9)");
        chooseStyle(form, 1);
        // This answer has no numbers, so it brings the message and the line keeps the pen from the
        // choice before.
        host.answer("CurrentPen()", "Pen");
        chooseStyle(form, 1);
        // The brush and the second style are left from the choice made for regions; choosing a pen
        // for lines replaced the last one alone.
        EXPECT_EQ(form.levels().rows()[0].style, (LevelStyle{{5, 65280, 16777215}, {3, 4, 255}, {2, 6, 9}}));
    });
    EXPECT_THAT(host.menuCommands, ElementsAre(502, 502, 501, 501));
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("cannot be read")));
}

TEST_F(Contouring, AGradientColoursThisContouringOnly) {
    GridHeader* first = listGrid(makeHill("first.tab"));
    GridHeader* second = listGrid(makeHill("second.tab", 10, 20));
    // Stands in for the gradient dialog and does what it may do to a grid: it replaces the colours
    // and marks the grid as changed. The window has to take the colours for its levels and then
    // put the grid back as it was.
    EngineBindings.luColorizeGRD = [](GridHeader* grid, std::int32_t, std::int32_t) -> LuErrorCode {
        grid->surface->inflections[0] = makeInflection(0, {1, 2, 3});
        grid->surface->inflectionCount = 1;
        grid->dirty = 1;
        return 0;
    };
    openGrids().setCurrent(0);
    user.willUse<TContour2>([&](TContour2& form) {
        savePicture(form, "contour_listed");
        form.Button7Click();
        // The red, green and blue of 1, 2 and 3 are packed with red in the highest place.
        EXPECT_EQ(form.levels().rows().back().style, (LevelStyle{.brush = {2, 0x010203, 0}, .line = {1, 2, 0x010203}}));
        // With its grid gone from the list the window turns to the other one, with a new file name
        // and levels from that grid's minimum of 10.
        openGrids().remove(first);
        EXPECT_EQ(form.Edit7->text(), toQt(folder.path("second_contour.tab")));
        EXPECT_EQ(form.levels().lower(0), 10);
        form.Button7Click();
    });
    TContour2().showModal();
    for (const GridHeader* grid : {first, second}) {
        EXPECT_THAT(grid->surface->stops(), testing::SizeIs(3));
        EXPECT_EQ(grid->surface->stops()[0], makeInflection(0, {0, 80, 250}));
        EXPECT_EQ(grid->dirty, 0);
    }
}

TEST_F(Contouring, ProfilesAreSavedLoadedAndEditedAlone) {
    useGate(makeHill(), [&](TContour2& form) {
        chooseNumber(form, "10");
        user.willChooseFile(folder.path("ten"));
        press(form, "Save As...");
        press(form, "Polylines");
        chooseIntervals(form, "0", "100", "50");
        // Neither content may disturb the three lines at 0, 50 and 100 that are there already.
        for (const char* content : {"Other", "\"Contour v.2\"\n2,0\n1,1,1"}) {
            user.willChooseFile(folder.write("bad.pfc", content));
            press(form, "Load...");
            EXPECT_EQ(form.vaSpread1->rows(), 3);
        }
        user.willChooseFile(folder.path("ten.pfc"));
        press(form, "Load...");
        // The file holds ten regions, but the window still draws lines, so their 11 bounds become
        // the rows.
        EXPECT_EQ(form.vaSpread1->rows(), 11);
    });
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("Error loading profile", "Invalid Colour Profile", "Error loading profile"));

    char path[gridfile::pathBufferSize];
    // The path works in both directions: the entry reads the profile's name from it and writes
    // back the name it was last saved under. It is therefore filled anew for each call. The result
    // is -1 after a save and 0 when the profile cannot be loaded.
    const auto edit = [&](const char* name) {
        platform::copyText(path, folder.path(name));
        return entry<std::int32_t(char*)>("callContourDialogMode1")(path);
    };
    user.willUse<TContour2>([&](TContour2& form) {
        savePicture(form, "contour_profile");
        press(form, "Delete");
        press(form, "OK");
    });
    EXPECT_EQ(edit("ten.pfc"), -1);
    // The interval in the rewritten file is (90 - 10) / 9 = 8.8889.
    EXPECT_THAT(folder.read("ten.pfc"), HasSubstr("\r\n10,8.8889,90.0000,10.0000\r\n"));
    user.willUse<TContour2>([&](TContour2& form) {
        user.willChooseFile(folder.path("copy"));
        press(form, "Save As...");
    });
    EXPECT_EQ(edit("ten.pfc"), -1);
    EXPECT_EQ(path, folder.path("copy.pfc"));
    EXPECT_EQ(folder.read("copy.pfc"), folder.read("ten.pfc"));
    EXPECT_EQ(edit("none.pfc"), 0);
    EXPECT_EQ(edit("bad.pfc"), 0);
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("No Profile Selected", "Invalid Colour Profile", "Error Loading Profile"));
}

TEST_F(Contouring, SmallValuesAreToldApart) {
    useGate(makeHill("k.tab", 2e-5, 6e-5), [&](TContour2& form) {
        chooseNumber(form, "10");
        savePicture(form, "contour_small");
        const int decimals = decimalsOfBounds(form.levels());
        // The step is 0.000004, so the four decimals used elsewhere would show each bound as
        // 0.0000.
        EXPECT_EQ(platform::ui::fixedText(form.levels().lower(1), decimals), "0.0000240");
        user.willUse<TIntervals>([](TIntervals& intervals) {
            savePicture(intervals, "contour_small_intervals");
            EXPECT_EQ(intervals.ZMinLabel->text(), "0.000020");
            EXPECT_EQ(intervals.ZMaxLabel->text(), "0.000060");
        });
        press(form, "Intervals...");
    });
    // The step counts, not the end that a slope or a difference has near 0.
    LevelList slopes;
    // The step is about 4.5 here, so four decimals are enough although the lower end shows as
    // 0.0000 with them.
    slopes.generate(LevelSpacing::byCount(1.3e-6, 45, 10), {});
    EXPECT_EQ(decimalsOfBounds(slopes), 4);
}

TEST_F(Contouring, OnlyAFinishedRunIsMapped) {
    useGate(makeHill(), [&](TContour2& form) {
        chooseNumber(form, "10");
        press(form, "Polylines");
        // The click has to be queued before OK, since OK does not return until the run is over. It
        // is delivered as soon as the run handles events, and it cancels the run without a
        // message.
        QTimer::singleShot(0, progressWindow().Button1, &QPushButton::click);
        press(form, "OK");
        EXPECT_TRUE(form.isVisible());
        EXPECT_EQ(form.vaSpread1->rows(), 11);

        press(form, "Regions");
        // These levels all lie below the hill's minimum of 0, so the run has nothing to write.
        // That brings the one message, and the window stays open.
        chooseIntervals(form, "-90", "-50", "10");
        form.Edit7->setText(toQt(folder.path("below")));
        press(form, "OK");
        EXPECT_TRUE(form.isVisible());
    });
    EXPECT_THAT(user.takeMessages(), testing::SizeIs(1));
    EXPECT_THAT(host.statements, testing::IsEmpty());
}

TEST_F(Contouring, EachEntryTakesItsOwnKindOfGrid) {
    const std::string classes = testgrids::makeClassGrid(folder.path("use.tab"), {{1, 2}, {1, 2}}, {"Water", "Land"});
    const std::string flat = testgrids::makeGrid(folder.path("flat.tab"), {{5, 5}, {5, 5}});
    // No window is queued for these calls, because each grid is refused before one would open.
    for (const std::string& path : {classes, flat, folder.path("none.grd")}) {
        entry<void(const char*)>("callContourGateMode")(path.c_str());
    }
    entry<void(const char*)>("callContourGRCGateMode")(flat.c_str());
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("numeric grid"), "Cannot contour Grid. All values identical",
                                                 "Error in Open Grid.", HasSubstr("classified grid")));

    // A classified grid needs no levels, so its entry asks for nothing but the file, and the
    // proposed name is accepted here.
    user.willUse<QFileDialog>([](QDialog& dialog) { dialog.accept(); });
    entry<void(const char*)>("callContourGRCGateMode")(classes.c_str());
    EXPECT_THAT(rowsOf("use_contour.tab"), ElementsAre(HasSubstr("Land"), HasSubstr("Water")));
    EXPECT_EQ(host.statements.back(), "Map from TableInfo(0,1)");
}

TEST_F(Contouring, AProposalThatIsTooLongIsRefusedRatherThanCut) {
    // There is room for "h.tab", but not for "h_contour.tab".
    const std::size_t room = gridfile::pathBufferSize - 10 - folder.path().size();
    const std::string deep = std::string(room / 2, 'a') + '/' + std::string(room - room / 2 - 2, 'b') + '/';
    // Writing any file there makes the folders exist before the grid goes into them.
    folder.write(deep + "keep", "");
    useGate(makeHill(deep + "h.tab"), [&](TContour2& form) {
        EXPECT_EQ(form.Edit7->text(), toQt(folder.path(deep + "h_contour.tab")));
        press(form, "OK");
        EXPECT_TRUE(form.isVisible());
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::StartsWith("The path is too long.")));
}

}  // namespace
}  // namespace gridman
