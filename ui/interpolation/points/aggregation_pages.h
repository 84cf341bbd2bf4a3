#pragma once

#include <QCheckBox>

#include "platform/door.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/interpolation/point_table_page.h"
#include "ui/interpolation/settings_page.h"

/// The pages that the simple and the complex aggregation are both made of.
namespace gridman LU_DOOR {

/// The points that are to be merged.
class AggregationTablePage : public PointTablePage {
public:
    struct Names {
        const char* page;
        const char* ignoreZero;
        const char* next;
    };

    /// `next` is called once the points are read, and hears whether they are others than the last time.
    AggregationTablePage(WizardForm& form, const Names& names, const std::function<void(bool areNew)>& next);

    /// An output's name beside the table: the column's name and `suffix`.
    QString proposedName(const QString& suffix) const;
    /// Tells the user how many of the points are left.
    void tellResult(int pointsLeft) const;

    PointInput points{"More than 1 point required.", PointInput::Least::TwoPoints};
    QCheckBox* IgnoreZero;

private:
    bool isComplete() override;
    PointChoice choice() const override;
};

/// Which points count as coincident, and the value that they get. It shows where the points lie.
class CoincidentPage : public SettingsPage {
public:
    ValueLabel* Panel6 = control<ValueLabel>("Panel6");    ///< X-min
    ValueLabel* Panel18 = control<ValueLabel>("Panel18");  ///< X-max
    ValueLabel* Panel12 = control<ValueLabel>("Panel12");  ///< Y-min
    ValueLabel* Panel14 = control<ValueLabel>("Panel14");  ///< Y-max
    ValueLabel* Panel7 = control<ValueLabel>("Panel7");    ///< their unit
    ValueLabel* Panel8 = control<ValueLabel>("Panel8");    ///< Z-min
    ValueLabel* Panel13 = control<ValueLabel>("Panel13");  ///< Z-max
    ValueLabel* MeanDistance;
    /// The value that merged points get, in the order of both engines' methods.
    TRadioGroup* Averaging;
    TDoubleEdit* DoubleEdit1 = realField("DoubleEdit1", 1);  ///< coincident point distance

    /// Proposes a tenth of the mean distance as the coincident point distance.
    void proposeDistance();

protected:
    struct Wording {
        const char* name;
        const char* caption;
        const char* meanDistanceName;
        const char* averagingName;
        const char* sumCaption;
    };

    CoincidentPage(WizardForm& form, const Wording& wording);

    /// The card "Data Extents" beside the averaging techniques.
    QLayout* extentsAndAveraging();
    QGroupBox* distanceGroup();
    void setDefaults() override;
};

}  // namespace gridman
