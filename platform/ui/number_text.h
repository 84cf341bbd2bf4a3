#pragma once

#include <QString>
#include <QWidget>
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

/// `decimals`, or more where the value would otherwise read as 0, or one below a thousandth have a single digit. A
/// value that is next to nothing `beside` another, such as rounding leaves in place of 0, gets no more.
int decimalsToTell(double value, int decimals, double beside = 0);

/// Reads a number as the user types it, after `platform::parseUserNumber`.
std::optional<double> parseUserNumber(const QString& text);

/// Whether a text was meant as a number, and so must not be dropped without a word when it is none.
bool hasDigits(const QString& text);
/// Says, as soon as the user's keystroke or click is dealt with, that a cell can't take such a text. False, and silent,
/// for a text without digits.
bool refuseNumber(QWidget& sheet, const QString& typed);

}  // namespace ui
}  // namespace platform
