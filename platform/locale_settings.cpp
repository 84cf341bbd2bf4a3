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

/// Takes a character off the front of a UTF-8 text: no-break and narrow blanks as " ", a typographic apostrophe as "'",
/// a typographic minus as "-", and of all others that are no ASCII the first byte.
char takePlain(std::string_view& text) {
    constexpr std::pair<std::string_view, char> wideSigns[] = {
        {"\u00A0", ' '}, {"\u2009", ' '}, {"\u202F", ' '}, {"\u2019", '\''}, {"\u2212", '-'}};
    for (const auto& [wide, plain] : wideSigns) {
        if (!text.starts_with(wide)) continue;
        text.remove_prefix(wide.size());
        return plain;
    }
    const char first = text.front();
    text.remove_prefix(1);
    return first;
}

LocaleSettings settingsOfEnvironment() {
    LocaleSettings settings;
    const locale_t user = newlocale(LC_NUMERIC_MASK | LC_MONETARY_MASK | LC_TIME_MASK, "", nullptr);
    if (!user) return settings;
    const auto item = [&](nl_item which) { return std::string_view(nl_langinfo_l(which, user)); };

    if (item(RADIXCHAR).size() == 1) settings.decimalSign = item(RADIXCHAR)[0];
    if (std::string_view sign = item(THOUSEP); !sign.empty()) settings.thousandsSign = takePlain(sign);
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

bool mayBeDecimal(char sign) {
    return sign == '.' || sign == ',';
}

bool areDigits(std::string_view text) {
    return std::ranges::all_of(text, isDigit);
}

/// Whether the sign stands before each three digits of a whole number. "0.125" is none.
bool isGroupedBy(char sign, std::string_view number) {
    const std::vector<std::string_view> groups = split(number, sign);
    const std::string_view first = groups.front();
    const auto isGroup = [](std::string_view group) { return group.size() == 3 && areDigits(group); };
    return groups.size() > 1 && !first.empty() && first.size() <= 3 && first[0] != '0' && areDigits(first) &&
           std::all_of(groups.begin() + 1, groups.end(), isGroup);
}

/// Takes digits with the signs between them off the front of a text.
std::string takeSignedDigits(std::string_view& text) {
    std::string taken;
    bool hasDecimalSign = false;
    while (!text.empty()) {
        std::string_view rest = text;
        const char c = takePlain(rest);
        if (!isDigit(c)) {
            const std::size_t digitsBehind = std::ranges::find_if_not(rest, isDigit) - rest.begin();
            const bool endsText = !hasDecimalSign && trimmed(rest).empty();
            const bool isBlankOfGroup = c == current().thousandsSign && digitsBehind == 3 && !hasDecimalSign;
            if (mayBeDecimal(c) ? digitsBehind == 0 && !endsText : !isBlankOfGroup) break;
            hasDecimalSign = hasDecimalSign || mayBeDecimal(c);
        }
        taken += c;
        text = rest;
    }
    return taken;
}

/// The place of the decimal sign; npos without one. A sign that stands twice can only group, and nobody groups the few
/// digits before an exponent: "1.234E+05" comes from a program's output.
std::size_t decimalSignAt(std::string_view digits, bool hasExponent) {
    const std::size_t last = digits.find_last_of(".,");
    if (last == std::string_view::npos) return last;
    const char sign = digits[last];
    const bool isGrouping = std::ranges::count(digits, sign) > 1 ||
                            (!hasExponent && sign == current().thousandsSign && isGroupedBy(sign, digits));
    return isGrouping ? std::string_view::npos : last;
}

/// Such digits in the C form; none when their signs make no number.
std::optional<std::string> inCForm(std::string_view digits, bool hasExponent) {
    const std::size_t point = decimalSignAt(digits, hasExponent);
    std::string plain(digits.substr(0, point));
    const auto grouping = std::ranges::find_if_not(plain, isDigit);
    if (grouping != plain.end() && !isGroupedBy(*grouping, plain)) return std::nullopt;
    std::erase_if(plain, [](char c) { return !isDigit(c); });
    if (point != std::string_view::npos) plain.append(1, '.').append(digits.substr(point + 1));
    return plain;
}

void skipBlanks(std::string_view& text) {
    for (std::string_view rest = text; !rest.empty() && isSpace(takePlain(rest)); text = rest) {
    }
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

std::optional<double> parseUserNumber(std::string_view text) {
    const std::optional<double> number = takeUserNumber(text);
    skipBlanks(text);
    return text.empty() ? number : std::nullopt;
}

std::optional<double> takeUserNumber(std::string_view& text) {
    std::string_view rest = text;
    skipBlanks(rest);
    std::string_view behindSign = rest;
    const char sign = rest.empty() ? '\0' : takePlain(behindSign);
    std::string plain;
    if (sign == '-' || sign == '+') {
        plain = sign;
        rest = behindSign;
    }
    const std::string signedDigits = takeSignedDigits(rest);
    const bool hasExponent = rest.starts_with('E') || rest.starts_with('e');
    const std::optional<std::string> digits = inCForm(signedDigits, hasExponent);
    if (!digits || digits->empty()) return std::nullopt;

    plain += *digits;
    plain += rest;  // an exponent, and what comes behind the number
    std::string_view behind = plain;
    const std::optional<double> number = takeReal(behind);
    if (number) text.remove_prefix(text.size() - behind.size());
    return number;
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
