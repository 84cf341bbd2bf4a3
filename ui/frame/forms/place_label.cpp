#include "ui/frame/forms/place_label.h"

#include "platform/ui/number_text.h"
#include "ui/frame/session/preferences.h"

namespace gridman {

int placeDecimals(gridfile::GridUnitCode unit) {
    return DecimalPlaces + (unit == gridfile::GridUnitCode::Degrees ? 4 : 0);
}

void showPlace(platform::ui::ValueLabel* label, double value, gridfile::GridUnitCode unit) {
    label->setRounded(platform::ui::groupedText(value, placeDecimals(unit)), platform::ui::exactText(value));
}

}  // namespace gridman
