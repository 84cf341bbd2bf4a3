#pragma once

#include <QComboBox>
#include <optional>
#include <vector>

#include "platform/door.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/interpolation/modelling/modelling_wizard.h"
#include "ui/interpolation/settings_page.h"

namespace gridman LU_DOOR {

/// What the pages of the two models share: a grid that reaches a display radius beyond the sites, and two ways to
/// measure. Radii are typed in the unit of the coordinates or, for longitude and latitude, in a unit from a list.
class SitePage : public SettingsPage {
public:
    /// Opens the page with the defaults that suit the wizard's points, unless the host cannot measure them.
    void begin();

protected:
    /// The controls that both pages have, under different names.
    struct SharedControls {
        TDoubleEdit* cellSize;
        TDoubleEdit* displayRadius;
        QComboBox* unitList;
        ValueLabel* unitName;  ///< shows in place of the list
        ValueLabel* dimensions;
        ValueLabel* fileSize;
        TNTIBitBtn* crowFly;
        TNTIBitBtn* manhattan;
        QLineEdit* output;
        QPushButton* browse;
    };

    SitePage(TModellingWizard& wizard, const char* name, QString caption);

    /// Gives the controls their handlers. `otherRadii` change their unit along with the display radius.
    void share(const SharedControls& controls, const std::vector<TDoubleEdit*>& otherRadii = {});
    QGroupBox* gridGroup();
    platform::ui::Field unitField();
    QLayout* measureRow();
    QBoxLayout* foot(const char* extentsName, const char* backName, QPushButton* finish);

    void setDefaults() override;
    /// Sets the limits of the radii; also called whenever their unit has changed.
    virtual void limitRadii();
    /// How far the grid reaches beyond the sites, for that display radius; both as they are typed.
    virtual double reachFor(double displayRadius) const { return displayRadius; }
    /// Whether the grid would be small enough; if not, the user has been told.
    bool acceptsGrid(double cellSize, double reach) const;
    void showEstimate() { cellSize_->showEstimate(); }

    /// The diagonal of the sites' extent, in the unit in which radii are typed.
    double diagonal() const;
    /// A typed radius as the engine takes it: in metres for longitude and latitude.
    double forEngine(double radius) const { return radius * metresPerTypedUnit(); }
    /// 1 for straight lines, 0 for city blocks.
    int DistanceMode() const { return controls_.crowFly->Down() ? 1 : 0; }

    TModellingWizard& wizard;

private:
    void unitChanged();
    double metresPerTypedUnit() const;
    double reach() const { return reachFor(controls_.displayRadius->Value()); }

    SharedControls controls_{};
    std::optional<CellSizeFields> cellSize_;
    std::vector<TDoubleEdit*> radii_;
    QLabel* unitCaption_ = nullptr;
    bool isLatLong_ = false;
    /// The diagonal of the sites' extent; in metres for longitude and latitude.
    double diagonal_ = 0;
    int UnitIndex = 0;
};

}  // namespace gridman
