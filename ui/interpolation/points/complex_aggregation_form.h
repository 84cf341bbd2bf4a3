#pragma once

#include "platform/door.h"
#include "ui/interpolation/points/aggregation_pages.h"

namespace gridman LU_DOOR {

class TComplexPointAgg;
class TechniquePage;

/// "Select Coincident Point Technique": whether coincident points are merged before the groups are formed.
class CoincidentChoicePage : public CoincidentPage {
public:
    explicit CoincidentChoicePage(TComplexPointAgg& owner);

    /// How coincident points are merged: a `natneigh::Statistic`, or `None` when they are not.
    int method() const;

    void CheckBox1Click();  ///< No coincident point handling

    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "No &coincident point handling");
};

/// From a table of points to one point for each group of close ones, with the statistics of the group.
class TComplexPointAgg : public WizardForm {
public:
    explicit TComplexPointAgg(const QStringList& tables);

    /// Next, once the points are read.
    void Button11Click(bool pointsAreNew);

    AggregationTablePage* Panel3;
    CoincidentChoicePage* Panel4;
    TechniquePage* Panel1;

protected:
    void FormShow() override { Panel3->open(); }
};

}  // namespace gridman
