#pragma once

#include <QCheckBox>

#include "platform/door.h"
#include "ui/interpolation/wizard/method_page.h"
#include "ui/interpolation/wizard/natural_run.h"

/// The three pages of the advanced natural-neighbour interpolation, in their order.
namespace gridman LU_DOOR {

/// "Natural Neighbour: Point Aggregation": how close points are merged.
class NaturalAggregationPage : public MethodPage {
public:
    explicit NaturalAggregationPage(TInterpolateWizard& wizard);

    void Button35Click();  ///< Next

    TRadioGroup* RadioGroup5 = control<TRadioGroup>(
        "RadioGroup5", "Aggregation type", QStringList{"&Forward stepping", "&Cluster regions", "&Square cell"}, 1);
    TRadioGroup* RadioGroup1 =
        control<TRadioGroup>("RadioGroup1", "Aggregated &value:",
                             QStringList{"M&inimum value", "&Average value", "Ma&ximum value", "&Median value",
                                         "Ave&rage of min && max values", "S&um of values", "Ex&pected value"},
                             2);
    TDoubleEdit* DoubleEdit15 = realField("DoubleEdit15");  ///< aggregation distance
    QPushButton* Button35 = nextButton("Button35", [this] { Button35Click(); });

private:
    void setDefaults() override;
};

/// "Natural Neighbour: Solution Method": how a cell's value follows from its neighbours.
class NaturalSolutionPage : public MethodPage {
public:
    explicit NaturalSolutionPage(TInterpolateWizard& wizard);

    /// The engine's parameters, with the fields of this page filled in.
    natneigh::NatNeighParams settings() const;

    void RadioGroup3Click();  ///< another solution method
    void Button45Click();     ///< Back
    void Button39Click();     ///< Next

    TRadioGroup* RadioGroup3 =
        control<TRadioGroup>("RadioGroup3", "Solution method", QStringList{"&Constant", "&Linear", "&Slope"}, 3);
    TDoubleEdit* DoubleEdit20 = realField("DoubleEdit20", 1);  ///< skewness
    TDoubleEdit* DoubleEdit22 = realField("DoubleEdit22", 2);  ///< weight factor
    TDoubleEdit* DoubleEdit23 = realField("DoubleEdit23", 2);  ///< exponent
    QCheckBox* CheckBox6 = control<QCheckBox>("CheckBox6", "Her&mitian Smoothing");
    QCheckBox* CheckBox10 = control<QCheckBox>("CheckBox10", "&Allow overshoot / undershoot");
    QPushButton* Button45 = backButton("Button45", [this] { Button45Click(); });
    QPushButton* Button39 = nextButton("Button39", [this] { Button39Click(); });

private:
    void setDefaults() override {}
};

/// "Natural Neighbour: Interpolation": the boundary, the cell size and the grid's name.
class NaturalGridPage : public GridPage {
public:
    explicit NaturalGridPage(TInterpolateWizard& wizard);

    /// Sets the page up for these points, without opening it. What was typed stays while they come from the same ones.
    void takePoints(std::shared_ptr<const AggregatedPoints> points);

    void RadioGroup8Click();          ///< another boundary type
    void DoubleEdit16ValueChanged();  ///< another triangle size limit
    void Button40Click();             ///< Back
    void Button44Click();             ///< Finish

    TRadioGroup* RadioGroup8 = control<TRadioGroup>(
        "RadioGroup8", "Boundary type",
        QStringList{"&Convex hull", "Pick &region from Kestova table (Tool enabled after clicking FINISH.)"}, 2);
    TDoubleEdit* DoubleEdit16 = realField("DoubleEdit16");     ///< triangle size limit
    TDoubleEdit* DoubleEdit17 = realField("DoubleEdit17");     ///< hull boundary width
    TDoubleEdit* DoubleEdit18 = integerField("DoubleEdit18");  ///< corner increment
    TDoubleEdit* DoubleEdit19 = realField("DoubleEdit19");     ///< cell size
    QLineEdit* Edit10 = control<QLineEdit>("Edit10");          ///< the output's name
    QPushButton* Button40 = backButton("Button40", [this] { Button40Click(); });
    QPushButton* Button44 = finishButton("Button44", [this] { Button44Click(); });

private:
    void setDefaults() override;
    GridDimensions dimensions(double cellSize) const override;
    natneigh::NatNeighParams settings(double cellSize) const;

    std::shared_ptr<const AggregatedPoints> points_;
    int preparedFor_ = 0;  ///< the revision of the wizard's points for which defaults were set
};

}  // namespace gridman
