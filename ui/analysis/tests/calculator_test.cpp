/*
 * Drives the calculator the way a user would, from a typed expression to the grid that is written
 * and the statements that reach the host. Its windows are modal, so a test first queues the step
 * for a window and then does what opens it; a step that leads to a further window queues that
 * one's step in turn. Messages pile up in the session until takeMessages hands them over, so their
 * order is checked along with their texts. Results are read back from the folder or looked up in
 * the form while it is still open.
 */
#include "gridfile/tests/test_grids.h"
#include "ui/analysis/calculator/calculator_form.h"
#include "ui/analysis/calculator/calculator_save_form.h"
#include "ui/analysis/calculator/variable_form.h"
#include "ui/frame/session/progress_window.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The null sits in row 1, column 2, so a result that uses Grid1 has to be null there too.
const testgrids::ValueRows heights{{1, 2, 3}, {5, 8, testgrids::null}};
const testgrids::ValueRows depths{{2, 3, 7}, {4, 1, 6}};

// Starts each test with a classified grid listed between two numeric ones. The calculator passes
// over the classified one when it names its variables, so heights is Grid1 and depths is Grid2.
class Calculator : public StartedSession {
protected:
    void SetUp() override {
        StartedSession::SetUp();
        const testgrids::GridOptions exact{.range = {{0, 65534}}, .stops = {}};
        listGrid(testgrids::makeGrid(folder.path("heights.tab"), heights, exact));
        listGrid(testgrids::makeClassGrid(folder.path("use.tab"), {{1, 1}, {1, 1}}, {"Water"}));
        listGrid(testgrids::makeGrid(folder.path("depths.tab"), depths, exact));
        host.answer("TableInfo(0,1)", "Result");
    }

    // The step is queued before the call, because the call comes back after the calculator has
    // closed. For the same reason a step may capture the locals of its test by reference.
    void useCalculator(const std::function<void(TGridMath&)>& step) {
        user.willUse<TGridMath>(step);
        entry<void(const char*)>("callCalcGateMode")(nullptr);
    }

    // Answers the save window that a later OK in the calculator opens. The name is captured by
    // value, since the step runs after this method has returned.
    void willSaveAs(const std::string& name) {
        user.willUse<TGridMathDlg>([this, name](TGridMathDlg& form) {
            form.NameEdit->setText(toQt(folder.path(name)));
            press(form, "OK");
        });
    }

    // Leaving out the value means that the variable is a grid, for which just the alias is typed.
    // With a value the variable is a number.
    void editVariable(TGridMath& form, const char* button, const QString& alias, const QString& value = {}) {
        user.willUse<TVarEdit>([=](TVarEdit& editor) {
            typeInto(editor.AliasEdit, alias);
            if (!value.isEmpty()) typeInto(editor.ValueEdit, value);
            savePicture(editor, value.isEmpty() ? "variable_grid" : "variable_number");
            press(editor, "OK");
        });
        press(form, button);
    }

    // Joins the three columns of a variable into one text, such as "heights.grd GRD Grid1".
    static QStringList rowsOf(const TGridMath& form) {
        QStringList rows;
        for (int row = 0; row < form.VariableView->topLevelItemCount(); ++row) {
            const QTreeWidgetItem* item = form.VariableView->topLevelItem(row);
            rows << item->text(0) + ' ' + item->text(1) + ' ' + item->text(2);
        }
        return rows;
    }
};

// No window is queued here: without grids the call ends with the message alone.
TEST_F(Calculator, NeedsAnOpenGrid) {
    openGrids().clear();
    entry<void(const char*)>("callCalcGateMode")("");
    EXPECT_THAT(user.takeMessages(), ElementsAre("No open grids to calculate with"));
}

// Works out each expression twice, over whole grids and with plain numbers cell by cell, and
// expects the same answers.
TEST_F(Calculator, GridsGetWhatNumbersGet) {
    // The operands keep the functions within their domains. The greatest height is 8, so Grid1/8
    // reaches 1 at most for ArcSin, and the least depth is 1, so Log10(Grid2+1) never divides by
    // zero.
    const QStringList expressions{"Grid1",
                                  "-Grid1+Grid2*2-1/Grid2",
                                  "Grid1^2+Grid1^3-Grid2^4+Grid1^-1+Grid2^0.5+2^Grid1",
                                  "Grid2 MOD Grid1+10*((0-9) DIV Grid1)",
                                  "Sin(Grid1)+Cos(Grid2)*Tan(Grid1)-Cotan(Grid2)",
                                  "ArcSin(Grid1/8)-ArcCos(Grid2/8)*ArcTan(Grid1)",
                                  "Ln(Grid1)/Log10(Grid2+1)+Sqr(Grid1)-Sqrt(Grid2)",
                                  "Abs(Neg(Grid1))+RadToDeg(Grid2)*DegToRad(Power(Grid1,7 DIV 3))"};
    for (const QString& text : expressions) {
        const std::string name = "result" + std::to_string(expressions.indexOf(text)) + ".tab";
        useCalculator([&](TGridMath& form) {
            form.ExpressionEdit->setText(text);
            willSaveAs(name);
            press(form, "OK");
        });
        const testgrids::GridContent result = testgrids::readGrid(folder.path(name));
        // Stops before the sixth cell, which is null in heights. Cell 4, for example, is row 1,
        // column 1, with the values 8 and 1.
        for (int cell = 0; cell < 5; ++cell) {
            Variables values{{"GRID1", heights[cell / 3][cell % 3]}, {"GRID2", depths[cell / 3][cell % 3]}};
            // The grid may differ from the exact number by one step of its stored values.
            EXPECT_NEAR(result.values[cell], Expression::compile(text, {values}).value(), result.step)
                << text.toStdString() << " in cell " << cell;
        }
        EXPECT_TRUE(result.isNull(1, 2));
    }
}

// The numeric use.tab shares its name with the classified grid that is already listed. As the
// third numeric grid it becomes Grid3, and its last cell shows which one was read: 40 * 2 = 80.
TEST_F(Calculator, AClassifiedNamesakeIsNotTakenForTheGrid) {
    listGrid(testgrids::makeGrid(folder.path("use.tab"), {{10, 20}, {30, 40}}));
    useCalculator([&](TGridMath& form) {
        form.ExpressionEdit->setText("Grid3*2");
        willSaveAs("twice.tab");
        press(form, "OK");
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre());
    EXPECT_EQ(testgrids::readGrid(folder.path("twice.tab")).at(1, 1), 80);
}

TEST_F(Calculator, SavesAGridWithItsDescriptionAndUnit) {
    useCalculator([&](TGridMath& form) {
        savePicture(form, "calculator_empty");
        // The factor has more decimals than the four that the variable list shows. Were it rounded
        // to those it would be 0 and the thickness would vanish; in full it cancels against 1E-5.
        editVariable(form, "New...", "tiny", "0.00001");
        form.ExpressionEdit->setText("Thickness = (Grid1 - Grid2) * tiny / 1E-5");
        EXPECT_EQ(form.PreviewLabel->text(), "The result is a new grid, from Grid1 = heights.grd, Grid2 = depths.grd");
        savePicture(form, "calculator");
        user.willUse<TGridMathDlg>([&](TGridMathDlg& save) {
            EXPECT_EQ(save.NameEdit->text(), toQt(folder.path("GridMath_Result.tab")));
            EXPECT_TRUE(save.UserUnitEdit->isEnabled());
            savePicture(save, "calculator_save");
            save.UnitBox->setCurrentText("Feet");
            EXPECT_FALSE(save.UserUnitEdit->isEnabled());
            // The first name belongs to an open table, so it is refused and the window stays for
            // the second. Neither name has an extension; ".tab" is added.
            for (const char* name : {"heights", "thickness"}) {
                save.NameEdit->setText(toQt(folder.path(name)));
                press(save, "OK");
            }
        });
        press(form, "OK");
        EXPECT_FALSE(form.isVisible());
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre("A table using that filename is already open"));
    const std::string table = folder.path("thickness.tab");
    EXPECT_THAT(host.statements, ElementsAre("Open Table \"" + table + '"', "Map from TableInfo(0,1)"));
    const gridfile::OpenGrid made(table);
    // The description is cut to 31 characters, which falls in the middle of "Grid2".
    EXPECT_STREQ(made->description, "From: Thickness = (Grid1 - Grid");
    EXPECT_STREQ(made->surface->zUnits, "Feet");
    EXPECT_EQ(made->surface->valueKind, GridUnitCode::Feet);
    // The greatest difference is 8 - 1 in the middle of the lower row.
    EXPECT_NEAR(made->surface->zmax, 7, 1e-6);
}

TEST_F(Calculator, ClosesAfterAGridWhoseNameWasTakenMeanwhile) {
    useCalculator([this](TGridMath& form) {
        form.ExpressionEdit->setText("Grid1 + Grid2");
        user.willUse<TGridMathDlg>([this](TGridMathDlg& save) {
            save.NameEdit->setText(toQt(folder.path("sum.tab")));
            press(save, "OK");
            // Written after OK, when the window has already accepted the name, so the clash comes
            // up while the result is being stored. The result then moves to sum_2.tab and the
            // other file stays.
            folder.write("sum.tab", "!table");
        });
        press(form, "OK");
        EXPECT_FALSE(form.isVisible());
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("Both are kept")));
    EXPECT_THAT(host.statements,
                ElementsAre("Open Table \"" + folder.path("sum_2.tab") + '"', "Map from TableInfo(0,1)"));
}

TEST_F(Calculator, ShowsNumbersAndPointsAtFaults) {
    useCalculator([&](TGridMath& form) {
        // Each answer leaves the calculator open, and taking the messages each time keeps one
        // answer from showing up in the next.
        const auto answerTo = [&](const char* text) {
            form.ExpressionEdit->setText(text);
            press(form, "OK");
            EXPECT_TRUE(form.isVisible());
            return user.takeMessages();
        };
        EXPECT_THAT(answerTo(""), ElementsAre());
        EXPECT_THAT(answerTo("X=3*4"), ElementsAre("The result is: 12.0000"));
        EXPECT_EQ(form.PreviewLabel->text(), "The result is: 12.0000");

        // The message lists the names in capitals, while the preview and the selection keep them
        // as typed. Counting from 1, "Grdi2" begins at character 13.
        EXPECT_THAT(answerTo("z = Grid1 + Grdi2"),
                    ElementsAre("Error parsing expression:\nGRID1\nGRDI2\nThere is no such variable."));
        EXPECT_EQ(form.ExpressionEdit->selectedText(), "Grdi2");
        EXPECT_EQ(form.PreviewLabel->text(), "At character 13, \"Grdi2\": There is no such variable.");
        showActive(form);
        savePicture(form, "calculator_fault");

        EXPECT_THAT(answerTo("Grid1 + 7 DIV 0"), ElementsAre(HasSubstr("\"7 DIV 0\": This divides by zero.")));
        EXPECT_THAT(answerTo("GridMath(Grid1,2)"), ElementsAre(HasSubstr("cannot be used with grids")));
        // Index 2 is depths, as the classified grid counts in this list. Its variable remains
        // without a grid, which gets a different message from a name that never existed.
        openGrids().remove(openGrids().at(2));
        EXPECT_THAT(answerTo("Grid2"), ElementsAre("There are unresolved variables"));
    });
}

TEST_F(Calculator, ACancelOrAFailureKeepsItOpenAndOpensNothing) {
    const std::vector<std::string> files = folder.names();
    useCalculator([&](TGridMath& form) {
        // The heights 1 and 2 give Ln(-1) and Ln(0), so the calculation fails once it runs. The
        // first OK never gets that far, because the save window is cancelled, and it brings no
        // message.
        form.ExpressionEdit->setText("Ln(Grid1-2)");
        user.willCancel();
        press(form, "OK");
        EXPECT_TRUE(form.isVisible());
        willSaveAs("log.tab");
        press(form, "OK");
        EXPECT_TRUE(form.isVisible());
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("logarithm")));
    EXPECT_EQ(folder.names(), files);
    EXPECT_TRUE(host.statements.empty());
}

TEST_F(Calculator, KeysWriteAtTheCaret) {
    useCalculator([&](TGridMath& form) {
        // The repeated "( )" adds no second pair around 1.5. Inv stays on until it is pressed
        // again: the first press offers ArcTan, the next one brings Sin back.
        for (const char* key : {"( )", "1", ".", "5", "( )", "( )", "*", "Pow", "Grid", ",", "Inv", "ArcTan", "Deg"}) {
            press(form, key);
        }
        EXPECT_EQ(form.ExpressionEdit->text(), "(1.5)*Power(Grid1,ArcTan(RadToDeg()))");
        // Selects "1.5". A key writes behind the selection instead of replacing it.
        form.ExpressionEdit->setSelection(1, 3);
        for (const char* key : {"-", "Inv", "Sin"}) press(form, key);
        EXPECT_TRUE(form.ExpressionEdit->text().startsWith("(1.5-Sin())"));
        press(form, "Clear");
        form.VariableView->clearSelection();
        EXPECT_FALSE(form.ModifyButton->isEnabled());
        press(form, "Grid");
        EXPECT_EQ(form.ExpressionEdit->text(), "");
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre("No grid has been selected"));
}

TEST_F(Calculator, AliasesAreUniqueIdentifiers) {
    useCalculator([&](TGridMath& form) {
        EXPECT_THAT(rowsOf(form), ElementsAre("heights.grd GRD Grid1", "depths.grd GRD Grid2"));
        // "GRID2" clashes with the other grid's alias because case is ignored, but "GRID1" is
        // accepted, as a variable may keep its own name in another case.
        for (const char* alias : {"a b", "GRID2", "GRID1", "dem"}) editVariable(form, "Modify...", alias);
        for (const char* alias : {"2x", "grid2", "k"}) editVariable(form, "New...", alias, "-2.5");
        EXPECT_THAT(user.takeMessages(),
                    ElementsAre("\"a b\" is a bad name", "There is already a variable with the same name",
                                "\"2x\" is an invalid alias.", "There is already a variable with the same name"));
        EXPECT_THAT(rowsOf(form), ElementsAre("heights.grd GRD dem", "depths.grd GRD Grid2", "-2.5000 NUM k"));

        form.ExpressionEdit->setText("K*2");
        // The preview follows the new value at once, before OK is pressed.
        editVariable(form, "Modify...", "k", "4");
        EXPECT_EQ(form.PreviewLabel->text(), "The result is: 8.0000");
        press(form, "OK");
        press(form, "Delete");
        press(form, "OK");
        EXPECT_THAT(user.takeMessages(), ElementsAre("The result is: 8.0000", HasSubstr("Error parsing")));
    });
}

TEST_F(Calculator, ExpressionFilesOnlyGrow) {
    const std::string path = folder.write("list.exp", "1+1");
    useCalculator([&](TGridMath& form) {
        press(form, "Save As...");
        EXPECT_THAT(user.takeMessages(), ElementsAre("There is no expression"));
        form.ExpressionEdit->setText("Höhe = Grid1*2");
        for (const char* name : {"list", "list.txt"}) {
            user.willChooseFile(folder.path(name));
            press(form, "Save As...");
        }
        // The file had no line end after "1+1", so one is put in before the first addition. Both
        // chosen names lead to list.exp, and the umlaut is stored as a single byte.
        EXPECT_EQ(folder.read("list.exp"), "1+1\r\nH\xF6he = Grid1*2\r\nH\xF6he = Grid1*2\r\n");

        user.willChooseFile(path);
        press(form, "Load...");
        TMathExpressionViewer& viewer = *form.viewer();
        savePicture(viewer, "expression_viewer");
        EXPECT_EQ(viewer.ExpressionList->count(), 3);
        // Through the window, whose input a modal calculator could block.
        QTest::mouseClick(viewer.windowHandle(), Qt::LeftButton, {}, viewer.InsertButton->geometry().center());
        EXPECT_EQ(form.ExpressionEdit->text(), "1+1");
        form.ExpressionEdit->setCursorPosition(0);
        viewer.ExpressionList->setCurrentRow(1);
        // Switches Insert from replacing the whole expression to writing at the caret. The second
        // line of the file then lands in front of "1+1", which gives "2" followed by "1+1".
        press(viewer, "Insert at the cursor");
        press(viewer, "Insert");
        EXPECT_EQ(form.ExpressionEdit->text(), "Höhe = Grid1*21+1");
    });
}

}  // namespace
}  // namespace gridman
