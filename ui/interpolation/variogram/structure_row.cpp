/*
 * Ties the five controls of one structure to its place in a variogram model. appendTo packs a used
 * row into the model, show puts a structure back into the controls, and startFrom proposes numbers
 * after a change of type. The type is the current index of the Model box, and the limits, the
 * enabled fields and the meaning of Range and Sill follow from it, so it has to be set before the
 * numbers.
 */
#include "ui/interpolation/variogram/structure_row.h"

#include <limits>

#include "ui/frame/forms/field_limits.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

constexpr double mostAnisotropy = 100;
constexpr int editsPerRow = 4;

template <class Control>
Control* numbered(QWidget* form, const char* stem, int number) {
    auto* made = new Control(form);
    made->setObjectName(stem + QString::number(number));
    return made;
}

}  // namespace

void proposeModelNumber(TDoubleEdit* edit, double value) {
    constexpr double leastPlain = 1e-8;
    constexpr double mostPlain = 1e6;
    // Zero counts as plain; 0.5 is shown in digits, while 1e6, 1e-9 and negative values take the
    // general format.
    const bool isPlain = value == 0 || (value >= leastPlain && value < mostPlain);
    edit->setFloatFormat(isPlain ? FloatFormat::Number : FloatFormat::General);
    edit->setPrecision(std::numeric_limits<float>::digits10);
    propose(edit, value);
}

// Row 0 takes DoubleEdit1, 2 and 4, row 1 takes 5, 6 and 8; the number skipped is free for other
// fields of the form. The Angle boxes are numbered on after the Model boxes.
StructureRow::StructureRow(QWidget* form, int index)
    : Model(numbered<QComboBox>(form, "ComboBox", index + 1)),
      Range(numbered<TDoubleEdit>(form, "DoubleEdit", editsPerRow * index + 1)),
      Sill(numbered<TDoubleEdit>(form, "DoubleEdit", editsPerRow * index + 2)),
      Angle(numbered<QComboBox>(form, "ComboBox", semivar::maxStructures + index + 1)),
      Anisotropy(numbered<TDoubleEdit>(form, "DoubleEdit", editsPerRow * index + 4)) {
    // The order must match semivar::ModelType, because type() casts the index of the item.
    for (const char* name :
         {"<NONE>", "Spherical", "Exponential", "Gaussian", "Power", "Hole Effect", "Quadratic", "RQuadratic"}) {
        Model->addItem(TranslateText(name));
    }
    refuseUpTo(Range, 0, "Range / Power must be greater than 0");
    refuseBelow(Sill, 0, "Sill / Slope cannot be less than 0");
    refuseUpTo(Anisotropy, 0, "Anisotropy must be greater than 0");
    refuseAbove(Anisotropy, mostAnisotropy, "Anisotropy cannot be greater than 100");
}

void StructureRow::appendTo(semivar::VMD_Trans& model) const {
    if (!isUsed()) return;
    // The count is the next free place, so unused rows leave no gaps: rows 1, 3 and 5 become
    // structures 0, 1 and 2.
    const int index = model.count++;
    model.type[index] = type();
    model.range[index] = static_cast<float>(Range->Value());
    model.sill[index] = static_cast<float>(Sill->Value());
    model.angle[index] = Angle->currentText().toFloat();
    model.ratio[index] = static_cast<float>(Anisotropy->Value());
}

void StructureRow::show(const semivar::VMD_Trans& model, int index) {
    if (index >= model.count) {
        // startFrom looks at the type, so NoModel must be chosen first for it to clear the fields.
        Model->setCurrentIndex(semivar::NoModel);
        return startFrom(model);
    }
    Model->setCurrentIndex(model.type[index]);
    setNumbers(model.range[index], model.sill[index]);
    propose(Anisotropy, model.ratio[index]);
    if (model.anisotropic) {
        selectAngle(static_cast<int>(model.angle[index]));
    } else {
        Angle->setCurrentIndex(0);
    }
}

void StructureRow::startFrom(const semivar::VMD_Trans& model) {
    // Tested before the general case, since a range in map units is no exponent.
    if (type() == semivar::Power) return setNumbers(1, 1);
    if (isUsed()) return setNumbers(model.range[0], model.sill[0]);
    setNumbers(0, 0);
    Angle->setCurrentIndex(0);
    propose(Anisotropy, 1);
}

void StructureRow::setNumbers(double range, double sill) {
    // The upper limit of 2 has to go when the type is no longer a power, or a range such as 240
    // would be refused.
    if (type() == semivar::Power) {
        refuseAbove(Range, semivar::maxPowerExponent, "Power cannot be greater than 2");
    } else {
        Range->setMaxCompare(dMaxNoCompare);
    }
    proposeModelNumber(Range, range);
    proposeModelNumber(Sill, sill);
}

void StructureRow::selectAngle(int angle) {
    // A model keeps its angle when the direction that gave it has been turned since.
    const QString text = QString::number(angle);
    if (Angle->findText(text) < 0) Angle->addItem(text);
    Angle->setCurrentText(text);
}

void StructureRow::refresh(bool isAnisotropic, const Directions& directions) {
    Range->setEnabled(isUsed());
    Sill->setEnabled(isUsed());
    Angle->setEnabled(isUsed() && isAnisotropic);
    Anisotropy->setEnabled(isUsed() && isAnisotropic);

    // An angle that is no longer among the directions gives -1 + 1 = 0 and so the ordinary text
    // colour.
    const auto inkOfItem = [&](int item) {
        return directionInk(directions.indexOf(Angle->itemText(item).toInt()) + 1);
    };
    for (int item = 0; item < Angle->count(); ++item) Angle->setItemData(item, inkOfItem(item), Qt::ForegroundRole);
    QPalette palette = Angle->palette();
    // The disabled group is left alone, so a disabled box keeps its grey text.
    for (const QPalette::ColorGroup state : {QPalette::Active, QPalette::Inactive}) {
        palette.setColor(state, QPalette::ButtonText, inkOfItem(Angle->currentIndex()));
    }
    Angle->setPalette(palette);
}

void StructureRow::offerAngles(const Directions& directions) {
    // Qt makes the first item added to an empty box the current one.
    Angle->clear();
    for (int index = 0; index < directions.count; ++index) {
        Angle->addItem(QString::number(directions.DirectionAngles[index]));
    }
}

}  // namespace gridman
