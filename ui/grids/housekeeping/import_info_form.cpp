#include "ui/grids/housekeeping/import_info_form.h"

#include "ui/frame/session/preferences.h"

namespace gridman {
namespace {

constexpr int nullValueTopic = 25005;
constexpr int zUnitsTopic = 25010;
constexpr double usualNullValue = -9999;

}  // namespace

TGridImportInfo::TGridImportInfo() {
    setContent(column({Label2, nullFields_, unitFields_, CheckBox1, buttonRow({Button1, Button2})}), {360, 139});
    Label2->setTextFormat(Qt::PlainText);
    Edit2->setMaxLength(mostBytesOfGridText);
    DoubleEdit1->setAllowNegative(true);
    DoubleEdit1->setDigits(DecimalPlaces);
    DoubleEdit1->SetValueUnchecked(usualNullValue);
    // The units behind the radians are those that only the analysis tools make.
    const int count = Combobox1->findText(UnitNameFromCode(GridUnitCode::Radians)) + 1;
    Combobox1->model()->removeRows(count, Combobox1->count() - count);
    Combobox1->setMaxVisibleItems(count);
    bindOk(Button1);
    bindCancel(Button2);
}

bool TGridImportInfo::askNullValue(const QString& fileName) {
    Label2->setText(TranslateText("Enter Null Value for: ") + fileName);
    DoubleEdit1->selectAll();
    return askWith(nullFields_, DoubleEdit1, "Grid Import Null Value", nullValueTopic);
}

bool TGridImportInfo::askZUnits(const QString& fileName) {
    Label2->setText(TranslateText("Enter Z-Unit Type for: ") + fileName);
    units_.choose(GridUnitCode::UserDefined);
    return askWith(unitFields_, Combobox1, "Grid Import Z-Units", zUnitsTopic);
}

bool TGridImportInfo::askWith(QWidget* shown, QWidget* firstField, const QString& caption, int helpTopic) {
    setWindowTitle(TranslateText(caption));
    platform::ui::setHelpTopic(this, helpTopic);
    for (QWidget* set : {nullFields_, unitFields_}) set->setVisible(set == shown);
    firstField->setFocus();
    return showModal() == ModalResult::Ok;
}

ImportedUnit TGridImportInfo::ZUnitChoice() const {
    const GridUnitCode code = units_.code();
    return {code, code == GridUnitCode::DecibelMicrovoltsPerMetre ? TranslateText("DBuV/m") : units_.name()};
}

}  // namespace gridman
