#pragma once

#include "platform/door.h"
#include "ui/interpolation/points/aggregation_pages.h"

namespace gridman LU_DOOR {

/// "Aggregation Technique and Distance": the last page, which merges the points into a new table.
class SimpleAggregationPage : public CoincidentPage {
public:
    SimpleAggregationPage(WizardForm& form, AggregationTablePage& table);

    void Button8Click();  ///< Finish

    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< the output's name
    QPushButton* Button11 = control<QPushButton>("Button11", "Bro&wse...");
    QPushButton* Button8 = finishButton("Button8", [this] { Button8Click(); });

private:
    void setDefaults() override;

    AggregationTablePage& table_;
};

/// From a table of points to one in which the coincident points are merged.
class TSimplePointAgg : public WizardForm {
public:
    explicit TSimplePointAgg(const QStringList& tables);

    /// Next, once the points are read.
    void Button6Click(bool pointsAreNew);

    AggregationTablePage* Panel2;
    SimpleAggregationPage* Panel4;

protected:
    void FormShow() override { Panel2->open(); }
};

}  // namespace gridman
