#include "platform/locale_settings.h"

#include <langinfo.h>

#include <algorithm>
#include <clocale>

#include "platform/numbers.h"
#include "platform/text.h"

namespace platform {
namespace {

/// From a strftime format such as "%d.%m.%Y".
void takeDateSigns(std::string_view format, LocaleSettings& settings) {
    if (format.size() < 3 || format[2] == '%' || format[2] < ' ') return;
    settings.dateSeparator = format[2];
    const char first = lowerAscii(format[1]);
    if (first == 'y') settings.dateOrder = DateOrder::YearMonthDay;
    if (first == 'd' || first == 'e') settings.dateOrder = DateOrder::DayMonthYear;
}

LocaleSettings settingsOfEnvironment() {
    LocaleSettings settings;
    const locale_t user = newlocale(LC_NUMERIC_MASK | LC_MONETARY_MASK | LC_TIME_MASK, "", nullptr);
    if (!user) return settings;
    const auto item = [&](nl_item which) { return std::string_view(nl_langinfo_l(which, user)); };

    if (item(RADIXCHAR).size() == 1) settings.decimalSign = item(RADIXCHAR)[0];
    // Signs of several bytes are narrow blanks of some kind.
    if (!item(THOUSEP).empty()) settings.thousandsSign = item(THOUSEP).size() == 1 ? item(THOUSEP)[0] : ' ';
    if (settings.thousandsSign == settings.decimalSign) settings.thousandsSign = 0;
    // The first character tells on which side the sign stands.
    if (item(CRNCYSTR).size() > 1) settings.currencySign = item(CRNCYSTR).substr(1);
    takeDateSigns(item(D_FMT), settings);
    freelocale(user);
    return settings;
}

LocaleSettings& current() {
    static LocaleSettings settings = settingsOfEnvironment();
    return settings;
}

void replaceLast(std::string& text, char from, char to) {
    if (const std::size_t at = text.rfind(from); at != std::string::npos) text[at] = to;
}

void groupThousands(std::string& text, char sign) {
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    std::size_t at = std::min(text.find_first_not_of("0123456789", first), text.size());
    while (at > first + 3) text.insert(at -= 3, 1, sign);
}

}  // namespace

const LocaleSettings& localeSettings() {
    return current();
}

void setLocaleSettings(const LocaleSettings& settings) {
    current() = settings;
}

std::string localizeNumber(std::string_view text) {
    std::string local(text);
    replaceLast(local, '.', current().decimalSign);
    return local;
}

std::string delocalizeNumber(std::string_view text) {
    std::string plain(text);
    std::erase(plain, current().thousandsSign);
    replaceLast(plain, current().decimalSign, '.');
    return plain;
}

std::string formatNumber(double value, NumberStyle style, int precision) {
    std::string text = style == NumberStyle::General    ? formatGeneral(value, precision)
                       : style == NumberStyle::Exponent ? formatExponent(value, precision)
                                                        : formatFixed(value, precision);
    if (text.starts_with('-') && parseReal(text) == 0.0) text.erase(0, 1);
    text = localizeNumber(text);
    if (style == NumberStyle::Grouped && current().thousandsSign) groupThousands(text, current().thousandsSign);
    return text;
}

}  // namespace platform
