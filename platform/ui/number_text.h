#pragma once

#include <QString>
#include <optional>

#include "platform/door.h"

/// Numbers as the user reads and types them.
namespace platform {
namespace ui LU_DOOR {

/// With thousands signs and fixed decimals: "1,234.50".
QString groupedText(double value, int decimals);
/// With fixed decimals: "1234.50".
QString fixedText(double value, int decimals);
/// With an exponent: "1.235E+03" for 4 significant digits.
QString exponentText(double value, int significantDigits);
/// The shortest text that reads back as the same value.
QString exactText(double value);

/// Reads a number as the user types it, skipping thousands signs. Nothing for a text that is no finite number.
std::optional<double> parseUserNumber(const QString& text);

}  // namespace ui
}  // namespace platform
