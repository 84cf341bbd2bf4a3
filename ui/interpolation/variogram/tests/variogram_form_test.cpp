/*
 * Exercises the variogram form on samples of a field whose variogram is known, so that curves and
 * fitted models can be compared with true numbers. The fixture writes samples to a point file,
 * hands it to the form and computes; the tests then type into fields and press buttons as a user
 * would. They follow the model through its stages: the suggested one, the current one that the
 * controls describe, and the accepted one that Cancel returns to. The rest covers limits,
 * warnings, failures and the graph.
 */
#include "ui/interpolation/variogram/variogram_form.h"

#include "ui/interpolation/variogram/tests/ore_body.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using namespace testing;
using platform::ui::ChartPoint;
using platform::ui::DataSet;
using Samples = std::vector<tabrix::samples::PointRow>;

QStringList itemsOf(const QComboBox& list) {
    QStringList items;
    for (int item = 0; item < list.count(); ++item) items << list.itemText(item);
    return items;
}

class VariogramDisplay : public StartedSession {
protected:
    // Takes the place of the caller of the form. The file is finished before its path and header
    // are handed over, so the form reads it complete. `advisableFrom` is the lag distance below
    // which the form warns.
    void compute(const Samples& samples, double lagDistance, double advisableFrom = 0) {
        const std::string path = folder.path("points.tmp");
        spatial::PointFileWriter writer(path, {});
        for (const auto& [x, y, value] : samples) writer.add({x, y, static_cast<float>(value)});
        writer.finish();
        form.setPoints(path, writer.header());
        form.setLagDistance(lagDistance, advisableFrom);
        form.ComputeVariogram();
    }

    // A failed ASSERT leaves this helper but not the test that called it.
    void showOreBody() {
        compute(oreBodySamples(1200), 40, 10);
        ASSERT_TRUE(form.Computed);
        showActive(form);
        form.resize(1040, 660);
    }

    /// Off screen nobody hands the keyboard back when the progress window goes.
    void apply() {
        press(form, "Apply");
        showActive(form);
    }

    // The curves of the directions come first, in their order, and those of the model follow: with
    // two directions, curve 2 is the model.
    const std::vector<DataSet>& curves() const { return form.PESGraph1->chart().dataSets; }
    // Counts from 1, as the names of the controls do.
    StructureRow& structure(int number) { return form.Structures.at(number - 1); }

    /// The value of a curve at its first point from a distance on.
    double valueAt(int curve, double distance) const {
        // The points must be sorted by distance, and the curve must reach the one asked for, since
        // the result is dereferenced at once. The small allowance absorbs rounding in the
        // distances.
        return std::ranges::lower_bound(curves().at(curve).points, distance - 1e-3, {}, &ChartPoint::x)->y;
    }

    // Enters the model that oreBodySamples is built from: nugget 4, range 240, sill 36 and 80 /
    // 240 = 0.33 across. The type comes first because choosing it fills in the range and sill. The
    // press toggles the box, so anisotropy must be off before; it enables the field that is filled
    // last.
    void setTrueModel() {
        structure(1).Model->setCurrentText("Gaussian");
        enterInto(form.DoubleEdit25, "4");
        enterInto(structure(1).Range, "240");
        enterInto(structure(1).Sill, "36");
        press(form, "CheckBox1");
        enterInto(structure(1).Anisotropy, "0.33");
    }

    TVariogramDisplay form;
};

TEST_F(VariogramDisplay, ShowsBothDirectionsAndTheFittedModel) {
    showOreBody();
    savePicture(form, "variogram_fitted");
    EXPECT_EQ(form.windowTitle(), "Variogram");
    EXPECT_TRUE(form.DoubleEdit3->hasFocus());
    EXPECT_EQ(form.AcceptedModel, form.CurrentModel);
    // The true total is 4 + 36 = 40; a fit to random samples comes near it but not onto it.
    EXPECT_NEAR(form.AcceptedModel.nugget + form.AcceptedModel.sill[0], 40, 8);
    EXPECT_EQ(structure(1).type(), form.AcceptedModel.type[0]);
    EXPECT_EQ(structure(1).Range->Value(), form.AcceptedModel.range[0]);
    EXPECT_FALSE(structure(1).Angle->isEnabled());
    EXPECT_FALSE(structure(2).Range->isEnabled());

    ASSERT_THAT(curves(), ElementsAre(Field(&DataSet::label, "0° ± 45°"), Field(&DataSet::label, "90° ± 45°"),
                                      Field(&DataSet::label, "Model")));
    // With a lag distance of 40, point 1 lies at a quarter of it and point 3 at twice it, so the
    // values read at 80 belong to a lag and not to a gap between two.
    EXPECT_EQ(curves()[0].points[1].x, 10);
    EXPECT_EQ(curves()[0].points[3].x, 80);
    // The true values at 80 m are 4 + 36 * (1 - exp(-1/9)) = 7.8 towards north and 4 + 36 * (1 -
    // exp(-1)) = 26.8 towards east. Sectors of 45° to either side blend them, hence the modest
    // factor.
    EXPECT_LT(1.5 * valueAt(0, 80), valueAt(1, 80)) << "The field is smoother towards north";
    EXPECT_NEAR(valueAt(2, 160), valueAt(0, 160), 3);

    double largest = 0;
    for (const DataSet& curve : curves())
        largest = std::max(largest, std::ranges::max(curve.points, {}, &ChartPoint::y).y);
    // The axis starts at 0 and leaves 5 percent above the highest point of all the curves, the
    // model included.
    EXPECT_EQ(form.PESGraph1->yRange(0), (platform::ui::ChartRange{0, 1.05 * largest}));
}

TEST_F(VariogramDisplay, SaysHowManyOfManyPointsItTook) {
    // A thousand more than the 30000 that the form reports. The generator has its default seed, so
    // each run gets the same points.
    Samples samples(31'000);
    std::mt19937 random;
    for (auto& [x, y, value] : samples) {
        x = static_cast<double>(random() % 10'000);
        y = static_cast<double>(random() % 10'000);
        value = std::sin(x / 900) + std::cos(y / 700);
    }
    compute(samples, 50);
    showActive(form);
    EXPECT_THAT(form.GraphState->text().toStdString(), testing::EndsWith("Points: 30000"));
    savePicture(form, "variogram_many_points");
}

TEST_F(VariogramDisplay, HasItsButtonsOnASmallScreen) {
    showOreBody();
    constexpr QSize room(906, 480);  // 1366 x 768 at 150 percent, without a frame and its title
    form.resize(room);
    EXPECT_EQ(form.size(), room);
    savePicture(form, "variogram_small");
    const QPushButton& ok = *form.Button2;
    // The corner of the button is mapped into the form's coordinates, so the test holds at any
    // depth of nesting and demands the whole button, not just a part.
    EXPECT_TRUE(form.rect().contains(QRect(ok.mapTo(&form, QPoint()), ok.size())));
}

TEST_F(VariogramDisplay, LagsReachOverHalfTheDiagonal) {
    for (const double side : {1.0, 0.07, 333.3, 1e6}) {
        // At a tenth of the diagonal, five lags reach half of it and two more go beyond, which
        // makes 7. Sides such as 0.07 and 333.3 have no exact binary form and show that rounding
        // does not tip the count.
        const spatial::PointFileHeader points{.xmax = side, .ymax = 2 * side};
        EXPECT_EQ(lagsFor(points, std::hypot(side, 2 * side) / 10), 7);
        EXPECT_EQ(lagsFor(points, smallestLagSize(points)), 10000);
    }
}

TEST_F(VariogramDisplay, EachNumberOfDirectionsHasItsDefaults) {
    // Each entry holds the tolerance and then the angles, as Directions::evenlySpread gives them:
    // three directions are 360 / 3 = 120 apart with 60 to either side, while one has 180 / 2 = 90.
    const std::vector<std::pair<int, QStringList>> defaults{
        {90, {"0"}},
        {45, {"0", "90"}},
        {60, {"0", "120", "240"}},
        {45, {"0", "90", "180", "270"}},
        {36, {"0", "72", "144", "216", "288"}},
        {30, {"0", "60", "120", "180", "240", "300"}},
    };
    showOreBody();
    for (const auto& [tolerance, angles] : defaults) {
        enterInto(form.DoubleEdit3, QString::number(angles.size()));
        // A new number of directions makes the first one active again. The angle of a single
        // direction cannot be edited.
        EXPECT_EQ(form.DoubleEdit7->Value(), 1);
        EXPECT_EQ(form.DoubleEdit11->isEnabled(), angles.size() > 1);
        for (const StructureRow& row : form.Structures) EXPECT_EQ(itemsOf(*row.Angle), angles);
        // Makes the last direction active, so that the two fields below show its angle and
        // tolerance.
        form.DoubleEdit7->setValue(angles.size());
        EXPECT_EQ(form.DoubleEdit11->text(), angles.back());
        EXPECT_EQ(form.DoubleEdit15->Value(), tolerance);
        EXPECT_EQ(form.GraphState->text(), "Not yet applied");
        apply();
        // One curve for each direction and one for the model, which is the same in all directions
        // while it is isotropic.
        EXPECT_EQ(curves().size(), angles.size() + 1);
        // Half the diagonal of the samples is a little under 1250, which holds 31 whole lags of
        // 40; two more make 33.
        EXPECT_EQ(form.GraphState->text(), "Lags: 33");
    }
    savePicture(form, "variogram_six_directions");
}

TEST_F(VariogramDisplay, RefusesNumbersOutOfRange) {
    showOreBody();
    // The power type brings the upper limit of 2 that one of the cases needs, and the box enables
    // the anisotropy fields.
    structure(2).Model->setCurrentText("Power");
    press(form, "CheckBox1");
    const std::vector<std::tuple<TDoubleEdit*, const char*, const char*>> cases{
        {form.DoubleEdit3, "7", "Value must be between 1 and 6 inclusive."},
        {form.DoubleEdit7, "3", "Active index must be between 1 and 2 inclusive."},
        {form.DoubleEdit11, "361", "Angle must be between 0 and 360 inclusive."},
        {form.DoubleEdit15, "0", "Tolerance must be bewteen 1 and 90 inclusive."},
        {form.DoubleEdit46, "0", "Lag distance must be greater than 0.12"},
        {form.DoubleEdit46, "0.1", "Lag distance must be greater than 0.12"},
        {structure(1).Range, "0", "Range / Power must be greater than 0"},
        {structure(2).Range, "2.5", "Power cannot be greater than 2"},
        {structure(1).Anisotropy, "0", "Anisotropy must be greater than 0"},
        {structure(2).Anisotropy, "101", "Anisotropy cannot be greater than 100"},
    };
    for (const auto& [edit, text, message] : cases) {
        // A refused number must not stay in the field: the old value has to be back after the
        // message.
        const double before = edit->Value();
        showActive(form);
        enterInto(edit, text);
        EXPECT_THAT(user.takeMessages(), ElementsAre(StartsWith(message)));
        EXPECT_EQ(edit->Value(), before) << message;
    }
}

TEST_F(VariogramDisplay, WarnsOfAShortLagAndKeepsIt) {
    showOreBody();
    // Lies between the smallest possible lag and the 10 that showOreBody passes as advisable, so
    // it is warned of but not refused.
    enterInto(form.DoubleEdit46, "5");
    EXPECT_THAT(user.takeMessages(), ElementsAre("Setting the lag distance below 10.0000 may not be appropriate."));
    EXPECT_EQ(form.DoubleEdit46->Value(), 5);
}

TEST_F(VariogramDisplay, RefusesDuplicateAngles) {
    showOreBody();
    // The first direction is active and moves from 0 onto the second. The structure rows list the
    // new angles at once, but Apply refuses them and the graph keeps its old curves.
    enterInto(form.DoubleEdit11, "90");
    EXPECT_EQ(itemsOf(*structure(6).Angle), QStringList({"90", "90"}));
    apply();
    EXPECT_THAT(user.takeMessages(), ElementsAre("Cannot have duplicate angle settings"));
    EXPECT_EQ(curves()[0].label, "0° ± 45°");
}

TEST_F(VariogramDisplay, DuplicateAnglesThatWereLeftDoNotLockTheUserOut) {
    showOreBody();
    enterInto(form.DoubleEdit11, "90");
    press(form, "Cancel");
    // New points computed after the cancelled edit must start without the duplicate, or
    // ComputeVariogram would refuse before the user could see the form.
    compute(oreBodySamples(300), 40);
    EXPECT_THAT(user.takeMessages(), IsEmpty());
    EXPECT_TRUE(form.Computed);
}

TEST_F(VariogramDisplay, ShowsVarianceOfAnyMagnitudeWhole) {
    // Variance grows with the square of the scale: the total of 40 becomes 1.6e10, 4e25 and 4e-17,
    // which all need an exponent. The scale of 1 comes last, because the check after the loop
    // expects plain digits with four decimals.
    for (const double scale : {2e4, 1e12, 1e-9, 1.0}) {
        Samples samples = oreBodySamples(1200);
        for (auto& sample : samples) sample.value *= scale;
        compute(samples, 40);
        showActive(form);
        for (TDoubleEdit* edit : {form.DoubleEdit25, structure(1).Sill}) {
            const QString text = edit->text();
            EXPECT_LT(edit->fontMetrics().horizontalAdvance(text), edit->minimumSizeHint().width()) << qPrintable(text);
            EXPECT_NEAR(text.toDouble() / edit->Value(), 1, 1e-4) << qPrintable(text);
        }
        form.hide();
    }
    EXPECT_THAT(structure(1).Sill->text().toStdString(), MatchesRegex("[0-9]+\\.[0-9]{4}"));
}

TEST_F(VariogramDisplay, DrawsAnAnisotropicModelInEachDirection) {
    showOreBody();
    // Narrows both sectors, the second after making it active, so that the measured curves blend
    // less of the other direction and can be held against the model.
    enterInto(form.DoubleEdit15, "20");
    enterInto(form.DoubleEdit7, "2");
    enterInto(form.DoubleEdit15, "20");
    apply();
    setTrueModel();
    savePicture(form, "variogram_anisotropic");
    expectKeysOfTheirOwn(form, "variogram");

    // An anisotropic model differs by direction, so it has a curve for each: 0 and 1 are measured,
    // 2 and 3 are the model.
    ASSERT_EQ(curves().size(), 4U);
    // The argument is the distance in ranges. Towards north 80 / 240 gives 7.8; towards east the
    // range shrinks to 0.33 * 240 = 79.2, which gives 27.0.
    const auto gaussian = [](double ranges) { return 4 + 36 * (1 - std::exp(-ranges * ranges)); };
    EXPECT_NEAR(valueAt(2, 80), gaussian(80 / 240.0), 1e-3);
    EXPECT_NEAR(valueAt(3, 80), gaussian(80 / (0.33 * 240)), 1e-3);
    for (const int direction : {0, 1}) EXPECT_NEAR(valueAt(direction, 80), valueAt(direction + 2, 80), 5);

    // The ellipse begins in the east and runs clockwise.
    const auto radii = [this] {
        // The rim has a point for each degree, so index 0 is east and 270 is north. The long
        // radius is 10, and turning the structure to 90 swaps the two.
        const std::vector<ChartPoint>& rim = form.PEPGraph1->chart().dataSets.at(0).points;
        return std::pair(rim.at(0).y, rim.at(270).y);
    };
    EXPECT_THAT(radii(), Pair(DoubleNear(3, 1e-9), DoubleNear(10, 1e-9)));
    structure(1).Angle->setCurrentText("90");
    EXPECT_THAT(radii(), Pair(DoubleNear(10, 1e-9), DoubleNear(3, 1e-9)));
    EXPECT_EQ(form.PEPGraph1->chart().dataSets[0].colour, directionInk(2));

    // The second direction is still active and its angle of 90 is the one that the structure uses,
    // so both move to 75.
    enterInto(form.DoubleEdit11, "75");
    EXPECT_EQ(form.CurrentModel.angle[0], 75) << "A structure turns with its direction";
}

TEST_F(VariogramDisplay, PacksTheUsedRowsIntoTheModel) {
    showOreBody();
    const VMD_Trans fitted = form.CurrentModel;
    // Rows 1, 3 and 5 are used and must end up in places 0 to 2 with zeros behind them. The power
    // row starts with 1 and 1, the hole effect with the range and sill of the first structure.
    structure(3).Model->setCurrentText("Power");
    structure(5).Model->setCurrentText("Hole Effect");
    press(form, "OK");
    const VMD_Trans& model = form.AcceptedModel;
    EXPECT_EQ(model.count, 3);
    EXPECT_THAT(model.type, ElementsAre(fitted.type[0], semivar::Power, semivar::HoleEffect, 0, 0, 0));
    EXPECT_THAT(model.range, ElementsAre(fitted.range[0], 1, fitted.range[0], 0, 0, 0));
    EXPECT_THAT(model.sill, ElementsAre(fitted.sill[0], 1, fitted.sill[0], 0, 0, 0));
}

TEST_F(VariogramDisplay, TheSuggestedModelComesBack) {
    showOreBody();
    const VMD_Trans fitted = form.CurrentModel;
    // Pressing the button and emptying all the rows must both lead back to the fitted model.
    const std::function<void()> ways[] = {
        [&] { press(form, "Suggested Model"); },
        [&] {
            for (StructureRow& row : form.Structures) row.Model->setCurrentText("<NONE>");
        },
    };
    for (const auto& askForIt : ways) {
        // Changes the directions, the anisotropy and two rows first, so that the checks below
        // prove that each of them is restored.
        enterInto(form.DoubleEdit3, "3");
        setTrueModel();
        structure(2).Model->setCurrentText("Spherical");
        askForIt();
        EXPECT_EQ(form.CurrentModel, fitted);
        EXPECT_EQ(form.DoubleEdit25->Value(), fitted.nugget);
        EXPECT_EQ(structure(1).Sill->Value(), fitted.sill[0]);
        EXPECT_FALSE(structure(2).isUsed());
        EXPECT_FALSE(form.CheckBox1->isChecked());
        EXPECT_EQ(form.DoubleEdit3->Value(), 2);
        EXPECT_EQ(curves().size(), 3U);
    }
}

TEST_F(VariogramDisplay, CancelKeepsTheAcceptedModelEvenAfterApply) {
    showOreBody();
    setTrueModel();
    structure(1).Angle->setCurrentText("90");
    press(form, "OK");
    const VMD_Trans accepted = form.AcceptedModel;
    EXPECT_EQ(accepted.anisotropic, 1);

    showActive(form);
    // Apply would switch off the anisotropic model, so it asks first. No leaves the current model
    // as it was; Yes, after the change to three directions, makes it isotropic.
    user.willAnswer(ModalResult::No);
    apply();
    EXPECT_EQ(form.CurrentModel, accepted);
    enterInto(form.DoubleEdit3, "3");
    user.willAnswer(ModalResult::Yes);
    apply();
    EXPECT_THAT(user.takeMessages(), AllOf(SizeIs(2), Each(StartsWith("This will disable anisotropic modelling"))));
    EXPECT_EQ(form.CurrentModel.anisotropic, 0);
    press(form, "Cancel");
    EXPECT_EQ(form.AcceptedModel, accepted);

    showActive(form);
    EXPECT_TRUE(form.CheckBox1->isChecked());
    EXPECT_EQ(structure(1).Angle->currentText(), "90");
    // Cancel brings back the model but not the directions that were applied: three measured curves
    // and three of the anisotropic model. The angle 90 is none of 0, 120 and 240, yet its row
    // still shows it.
    EXPECT_EQ(curves().size(), 6U);
    // Called directly, so the box keeps its state while the model is taken from the controls
    // again. It equals the accepted one if Cancel has refilled them all.
    form.CheckBox1Click();
    structure(1).Anisotropy->setValue(0.33);
    EXPECT_EQ(form.CurrentModel, accepted) << "The controls hold that model";
}

TEST_F(VariogramDisplay, EnterTriesANumberOut) {
    showOreBody();
    // Return must take over the number while the field keeps the focus, and must not close the
    // form as its default button would.
    typeInto(structure(1).Sill, "70");
    QTest::keyClick(structure(1).Sill, Qt::Key_Return);
    EXPECT_GT(curves()[2].points.back().y, 60);
    typeInto(form.DoubleEdit46, "250");
    QTest::keyClick(form.DoubleEdit46, Qt::Key_Return);
    // Half the diagonal holds 4 whole lags of 250, and two more make 6.
    EXPECT_EQ(curves()[0].points.size(), 6U);
    EXPECT_TRUE(form.isVisible());
}

TEST_F(VariogramDisplay, TheGraphHasItsMenu) {
    showOreBody();
    // Shift+F10 is the usual key for a context menu; it has to work while the focus is in a field
    // and not on the graph.
    QTest::keyClick(form.DoubleEdit3, Qt::Key_F10, Qt::ShiftModifier);
    EXPECT_TRUE(form.PopupMenu1->isVisible());
    form.PopupMenu1->hide();
    const QList<QAction*> items = form.PopupMenu1->actions();

    items[1]->trigger();
    // A new nugget redraws the graph, and the monochrome style has to survive that. The text of
    // the item names the style that it switches to.
    form.DoubleEdit25->setValue(3);
    EXPECT_EQ(form.PESGraph1->chart().viewingStyle, platform::ui::ViewingStyle::Monochrome);
    EXPECT_EQ(items[1]->text(), "Colour Display");
    savePicture(form, "variogram_monochrome");
    items[1]->trigger();
    EXPECT_EQ(form.PESGraph1->chart().viewingStyle, platform::ui::ViewingStyle::Colour);

    // Drags a frame between two places given in the units of the axes, which zooms into that part.
    QTest::mousePress(form.PESGraph1, Qt::LeftButton, {}, form.PESGraph1->placeOf(0, 50, 5).toPoint());
    QTest::mouseRelease(form.PESGraph1, Qt::LeftButton, {}, form.PESGraph1->placeOf(0, 400, 30).toPoint());
    form.DoubleEdit25->setValue(2);
    EXPECT_TRUE(form.PESGraph1->isZoomed()) << "A model can be adjusted in a close view";
    items[2]->trigger();
    EXPECT_FALSE(form.PESGraph1->isZoomed());

    // Arranged beforehand, because the dialog behind the first item is modal and waits for an
    // answer.
    user.willCancel();
    items[0]->trigger();
}

TEST_F(VariogramDisplay, LeavesOutLagsWithoutPairs) {
    // Forty points make 780 pairs for two directions with more than a hundred short lags each, so
    // some lags stay empty.
    compute(oreBodySamples(40), 10);
    ASSERT_TRUE(form.Computed);
    showActive(form);
    form.resize(form.minimumSize());
    savePicture(form, "variogram_sparse");
    const auto hasValue = Field(&ChartPoint::y, Gt(0));
    const auto isGap = Field(&ChartPoint::y, platform::ui::nullY);
    // An empty lag must carry the null value that the chart leaves out; a 0 would look like a
    // measured value.
    EXPECT_THAT(curves()[0].points, AllOf(Contains(hasValue), Contains(isGap), Each(AnyOf(hasValue, isGap))));
}

TEST_F(VariogramDisplay, SuggestsNoSmoothModelWithoutANugget) {
    std::vector<tabrix::samples::PointRow> samples = oreBodySamples(400);
    // A smooth wave without noise, whose best fit would have next to no nugget.
    for (auto& [x, y, value] : samples) value = 50 + 10 * std::sin(x / 100) * std::cos(y / 100);
    compute(samples, 10);
    // The lower limit of the nugget is checked for these three types, so another type must end the
    // test here. A sill of 101 then needs a nugget of at least 1.
    ASSERT_THAT(form.AcceptedModel.type[0],
                testing::AnyOf(semivar::Gaussian, semivar::RationalQuadratic, semivar::HoleEffect));
    EXPECT_GE(form.AcceptedModel.nugget, form.AcceptedModel.sill[0] / 101);
}

TEST_F(VariogramDisplay, AFailedFitLeavesTheDefaultModel) {
    // Lags of 1000 leave room for very few points within half the diagonal, too few to fit a
    // model. The variogram itself still counts as computed, so the form can be shown with its
    // default model, whose curve stays at 0.
    compute(oreBodySamples(100), 1000);
    EXPECT_THAT(user.takeMessages(), ElementsAre(StartsWith("No model could be fitted")));
    EXPECT_TRUE(form.Computed && form.FitFailed);
    EXPECT_EQ(form.AcceptedModel.range[0], 10);
    EXPECT_EQ(structure(1).Sill->Value(), 32);
    showActive(form);
    EXPECT_THAT(curves()[2].points, Each(Field(&ChartPoint::y, 0)));

    // A usable lag distance and Apply repeat the fit and clear the failure, without computing from
    // the start.
    enterInto(form.DoubleEdit46, "100");
    apply();
    EXPECT_FALSE(form.FitFailed);
}

TEST_F(VariogramDisplay, SaysThatEqualValuesHaveNoVariogram) {
    Samples flat = oreBodySamples(50);
    // Without differences every semivariance is 0, so there is nothing to show and Computed stays
    // false.
    for (auto& sample : flat) sample.value = 7;
    compute(flat, 100);
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("Check that the values differ")));
    EXPECT_FALSE(form.Computed);
}

TEST_F(VariogramDisplay, NamesAMissingLibrary) {
    // The library is looked for in a folder that lacks it. The old directory is put back before
    // the checks, because the variable outlives this test and others need the library.
    const std::string installed = std::exchange(ApplicationDirectory, folder.path(""));
    compute(oreBodySamples(50), 100);
    ApplicationDirectory = installed;
    EXPECT_THAT(user.takeMessages(), ElementsAre("Error loading luSemivar.dll"));
    EXPECT_FALSE(form.Computed);
}

}  // namespace
}  // namespace gridman
