#include "platform/ui/number_text.h"

#include "platform/locale_settings.h"
#include "platform/numbers.h"
#include "platform/ui/app.h"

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
    return parseReal(delocalizeNumber(toUtf8(text.trimmed())));
}

}  // namespace platform::ui
