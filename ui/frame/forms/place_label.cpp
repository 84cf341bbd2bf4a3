#include "ui/frame/forms/place_label.h"

#include "platform/ui/number_text.h"
#include "ui/frame/session/preferences.h"

namespace gridman {

void showPlace(platform::ui::ValueLabel* label, double value, gridfile::GridUnitCode unit) {
    const int more = unit == gridfile::GridUnitCode::Degrees ? 4 : 0;
    label->setRounded(platform::ui::groupedText(value, DecimalPlaces + more), platform::ui::exactText(value));
}

}  // namespace gridman
