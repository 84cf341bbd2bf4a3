#pragma once

#include <QComboBox>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/interpolation/variogram/directions.h"

namespace gridman LU_DOOR {

/// `propose`, but with an exponent where plain digits would not fit the field, as is common for squared values.
void proposeModelNumber(TDoubleEdit* edit, double value);

/// The controls for one of the nested structures of a variogram model. They belong to the form.
class StructureRow {
public:
    /// `index` counts from 0 and gives the controls their names.
    StructureRow(QWidget* form, int index);

    semivar::ModelType type() const { return static_cast<semivar::ModelType>(Model->currentIndex()); }
    bool isUsed() const { return type() != semivar::NoModel; }

    /// Adds the structure to a model, if the row is used.
    void appendTo(semivar::VMD_Trans& model) const;
    /// Shows a structure of a model; beyond its last the row is cleared.
    void show(const semivar::VMD_Trans& model, int index);
    /// Fills the fields for the type that was just chosen, from the first structure of the model so far.
    void startFrom(const semivar::VMD_Trans& model);

    /// Enables the fields that count, and gives the angle the colour of its direction.
    void refresh(bool isAnisotropic, const Directions& directions);

    /// Lists the angles of the directions and selects the first.
    void offerAngles(const Directions& directions);

    QComboBox* Model;
    TDoubleEdit* Range;  ///< for a power structure its exponent
    TDoubleEdit* Sill;   ///< for a power structure its slope
    QComboBox* Angle;
    TDoubleEdit* Anisotropy;

private:
    void setNumbers(double range, double sill);
    void selectAngle(int angle);
};

}  // namespace gridman
