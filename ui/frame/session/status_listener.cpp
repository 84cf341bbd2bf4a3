#include "ui/frame/session/status_listener.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/locale_settings.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/host/host_dispatch.h"

namespace gridman {
namespace {

using platform::ui::parseUserNumber;

constexpr QChar degreeSign(0xB0);

bool beginsNumber(QChar c) {
    return c == '-' || (c >= '0' && c <= '9');
}

void skipToNumber(QString& text) {
    text.remove(0, std::ranges::find_if(std::as_const(text), beginsNumber) - text.cbegin());
}

/// Takes what stands before `end` off the front of `text`, and `end` with it.
QString takeUpTo(QString& text, QChar end) {
    QString piece = text.section(end, 0, 0);
    text.remove(0, piece.size() + 1);
    return piece;
}

double numberOf(const QString& piece) {
    const std::optional<double> number = parseUserNumber(piece);
    if (!number) throw platform::DispatchError('"' + platform::ui::toUtf8(piece) + "\" is not a number.");
    return *number;
}

std::optional<double> takeAngle(QString& text) {
    const QString degrees = takeUpTo(text, degreeSign).trimmed();
    const double minutes = numberOf(takeUpTo(text, '\''));
    const double seconds = numberOf(takeUpTo(text, '"'));
    const double angle = std::abs(numberOf(degrees)) + (seconds / 60 + minutes) / 60;
    return degrees.startsWith('-') ? -angle : angle;
}

std::optional<double> takeDecimal(QString& text) {
    const std::string whole = platform::ui::toUtf8(text);
    std::string_view rest = whole;
    const std::optional<double> number = platform::takeUserNumber(rest);
    text = platform::ui::toQt(std::string(rest));
    return text.isEmpty() || !beginsNumber(text.front()) ? number : std::nullopt;
}

}  // namespace

QString GetDelimitedField(const QString& text, QChar separator, int number) {
    return number >= 1 ? text.section(separator, number - 1, number - 1) : QString();
}

TLUAuto::TLUAuto() {
    offer("SetStatusText", 1, 1, [this](platform::Arguments arguments) {
        SetStatusText(platform::ui::toQt(arguments[0].toText()));
        return platform::Value();
    });
}

void TLUAuto::SetStatusText(const QString& text) {
    const QString subject = GetDelimitedField(text, ':', 1);
    QString position = GetDelimitedField(text, '\t', 1);
    if (position.isEmpty() || subject == "Zoom" || subject == "Scale") return;

    const auto take = position.contains('"') ? takeAngle : takeDecimal;
    const std::optional<double> x = take(position);
    skipToNumber(position);
    const std::optional<double> y = take(position);
    if (x && y && onPosition) onPosition(*x, *y);
}

}  // namespace gridman
