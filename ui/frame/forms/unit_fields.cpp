#include "ui/frame/forms/unit_fields.h"

#include "ui/frame/forms/tool_form.h"

namespace gridman {

UnitFields::UnitFields(QComboBox* list, QLineEdit* ownName) : list_(list), ownName_(ownName) {
    FillUnitComboBox(list, UnitChoice::All);
    choose(GridUnitCode::UserDefined);
    QObject::connect(list, &QComboBox::currentTextChanged, ownName, [ownName](const QString& unit) {
        enableField(ownName, UnitCodeFromName(unit) == GridUnitCode::UserDefined);
    });
}

void UnitFields::choose(GridUnitCode unit) const {
    list_->setCurrentText(UnitNameFromCode(unit));
}

QString UnitFields::name() const {
    return code() == GridUnitCode::UserDefined ? cutToBytes(ownName_->text(), mostBytesOfGridText)
                                               : list_->currentText();
}

}  // namespace gridman
