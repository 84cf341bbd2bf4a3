#pragma once

#include <map>

#include "platform/door.h"
#include "ui/frame/forms/wizard_form.h"
#include "ui/interpolation/point_input.h"

namespace gridman LU_DOOR {

class CustomPage;
class ExtentsPage;
class InverseDistancePage;
class KrigingAggregationPage;
class KrigingGridPage;
class KrigingSettingsPage;
class NaturalAggregationPage;
class NaturalGridPage;
class NaturalSimplePage;
class NaturalSolutionPage;
class RectangularPage;
class SettingsPage;
class StartPage;
class TablePage;
class TinGridPage;
class TinPage;

enum class InterpolationMethod {
    Rectangular,
    InverseDistance,
    Triangulation,
    SimpleNaturalNeighbour,
    AdvancedNaturalNeighbour,
    Kriging,
    CustomEstimation,
};

/// From a table of points to a grid: the user chooses a method, then the points, then goes through the pages of that
/// method. The pages do the work and own the files that they make; this holds what they share.
class TInterpolateWizard : public WizardForm {
public:
    TInterpolateWizard();

    /// Opens the first page of the chosen method with the defaults that suit the points. While these are the same, it
    /// keeps what the user has typed.
    void beginMethod();

    InterpolationMethod MethodCode = InterpolationMethod::Triangulation;
    PointInput points;

    StartPage* TabSheet1;
    TablePage* TabSheet2;
    ExtentsPage* TabSheet3;
    RectangularPage* TabSheet4;
    InverseDistancePage* TabSheet5;
    TinPage* TabSheet6;
    TinGridPage* TabSheet7;
    NaturalSimplePage* TabSheet8;
    NaturalAggregationPage* TabSheet9;
    NaturalSolutionPage* TabSheet11;
    NaturalGridPage* TabSheet10;
    KrigingAggregationPage* TabSheet12;
    KrigingGridPage* TabSheet13;
    KrigingSettingsPage* TabSheet14;
    CustomPage* TabSheet15;

protected:
    void FormShow() override;

private:
    std::map<InterpolationMethod, SettingsPage*> firstPages_;
};

}  // namespace gridman
