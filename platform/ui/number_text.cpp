#include "platform/ui/number_text.h"

#include <QTimer>
#include <algorithm>

#include "platform/locale_settings.h"
#include "platform/numbers.h"
#include "platform/ui/app.h"
#include "platform/ui/message_box.h"

namespace platform::ui {

QString groupedText(double value, int decimals) {
    return toQt(formatNumber(value, NumberStyle::Grouped, decimals));
}

QString fixedText(double value, int decimals) {
    return toQt(formatNumber(value, NumberStyle::Fixed, decimals));
}

QString exponentText(double value, int significantDigits) {
    return toQt(formatNumber(value, NumberStyle::Exponent, significantDigits - 1)).toUpper();
}

QString exactText(double value) {
    return toQt(localizeNumber(formatExact(value))).toUpper();
}

std::optional<double> parseUserNumber(const QString& text) {
    return platform::parseUserNumber(toUtf8(text));
}

bool hasDigits(const QString& text) {
    return std::ranges::any_of(text, [](QChar each) { return each.isDigit(); });
}

bool refuseNumber(QWidget& sheet, const QString& typed) {
    if (!hasDigits(typed)) return false;
    // The cell's editor would take a box that opens now for the end of another edit.
    QTimer::singleShot(0, &sheet, [typed] {
        messageBox({.text = "This is not a number for this cell: " + typed, .kind = MessageKind::Warning});
    });
    return true;
}

}  // namespace platform::ui
