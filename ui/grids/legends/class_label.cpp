#include "ui/grids/legends/class_label.h"

#include "platform/locale_settings.h"
#include "platform/numbers.h"
#include "platform/ui/app.h"

namespace gridman {

QString classLabel(const gridfile::ClassDictItem& item) {
    if (item.text) return platform::ui::fromAnsi(item.text);
    return platform::ui::toQt(platform::localizeNumber(platform::formatExact(item.value)));
}

const char* refusalOfClassName(const QString& name) {
    using namespace platform::ui;
    if (name.trimmed().isEmpty()) return "Please enter a name for the new class.";
    if (fromAnsi(toAnsi(name)) != name) return "A grid cannot hold all letters of this name.";
    return nullptr;
}

}  // namespace gridman
