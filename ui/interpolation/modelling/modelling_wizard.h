#pragma once

#include "platform/door.h"
#include "ui/frame/forms/wizard_form.h"
#include "ui/interpolation/point_input.h"

namespace gridman LU_DOOR {

class CurvesPage;
class ExtentsPage;
class HuffPage;
class LocationPage;
class ModelStartPage;
class SiteTablePage;

enum class Model { LocationProfile, MultipleSites, SingleSite };

/// From a table of sites to a grid of the mean distance to them (the location profiler), or of their share of the
/// custom (the trade area). The pages do the work; this holds what they share.
class TModellingWizard : public WizardForm {
public:
    TModellingWizard();

    /// Opens the page of the chosen model with the defaults that suit the points.
    void beginModel();

    Model ModelMode = Model::LocationProfile;
    PointInput points;

    ModelStartPage* TabSheet1;
    SiteTablePage* TabSheet2;
    ExtentsPage* TabSheet3;
    HuffPage* TabSheet4;
    LocationPage* TabSheet5;
    CurvesPage* TabSheet6;

protected:
    void FormShow() override;
};

}  // namespace gridman
