#include "platform/ui/last_choice.h"

#include "platform/registry.h"
#include "platform/ui/app.h"

namespace platform::ui {

std::string lastChoice(const char* setting) {
    if (!hasDisplay()) return {};
    const std::optional<RegKey> key = RegKey::open(RegRoot::User, lumatraKey);
    return key ? key->text(setting).value_or("") : "";
}

void keepChoice(const char* setting, const std::string& choice) {
    if (hasDisplay() && choice != lastChoice(setting))
        RegKey::create(RegRoot::User, lumatraKey).setText(setting, choice);
}

}  // namespace platform::ui
