#include "platform/ui/number_text.h"

#include <QTimer>
#include <algorithm>
#include <cmath>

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

int decimalsToTell(double value, int decimals, double beside) {
    constexpr double storageSteps = 65534;  // of a grid, which takes less than one of them for 0
    constexpr int mostDecimals = 18;
    constexpr double small = 1e-3;  // the usual four decimals would leave it one digit, and be off by up to a third
    if (!std::isnormal(value) || std::abs(value) >= std::max(std::pow(10.0, -decimals), small)) return decimals;
    if (std::abs(value) < std::abs(beside) / storageSteps) return decimals;
    constexpr double carries = 0.995;  // which two digits write as 1.0, as they do the 0.0001 of a 32-bit number
    const int forTwoDigits = 1 - static_cast<int>(std::floor(std::log10(std::abs(value) / carries)));
    return std::clamp(forTwoDigits, decimals, mostDecimals);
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
