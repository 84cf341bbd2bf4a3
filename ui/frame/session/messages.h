#pragma once

#include <QString>

#include "platform/door.h"
#include "platform/ui/message_box.h"

/// What the tools say to the user, and how they write numbers.
namespace gridman LU_DOOR {

using platform::ui::MessageButton;
using platform::ui::MessageKind;
using platform::ui::ModalResult;

/// The text in the dictionary's language, or the text itself when there is no entry.
QString TranslateText(const QString& text);

/// The common message box, centred on its owner. The text is shown as it is; the buttons are translated.
ModalResult ShowLuMessage(platform::ui::Message message);
/// The same with its corner at a place of the screen; a negative coordinate is left alone.
ModalResult ShowLuMessagePos(platform::ui::Message message, int left, int top);

/// The standard notice, translated: information with an OK button. `detail` stands below it as it is.
void notice(const QString& text, const QString& detail = {});
/// The standard notice with a text that is not to be translated, or is so already.
void plainNotice(const QString& text, const QString& detail = {});

/// A translated warning with Yes and No; Enter and Escape answer No. True for Yes.
bool ask(const QString& question, const QString& detail = {});
/// The same with OK and Cancel. True for OK.
bool confirm(const QString& question);

/// A real number as dialogs show it: with thousands signs and `DecimalPlaces` decimals.
QString numberText(double value);
/// `DecimalPlaces`, or as many more as `decimalsToTell` gives a small value.
int decimalsFor(double value, double beside = 0);
/// A limit, in a message or beside a field, with that many decimals. The end of a range goes `beside` the other.
QString limitText(double value, double beside = 0);

/// The length in the host's double-byte encoding: characters above 255 count twice.
int MultiByteLength(const QString& text);
/// As much of the beginning as has at most that `MultiByteLength`.
QString cutToBytes(QString text, int bytes);

}  // namespace gridman
