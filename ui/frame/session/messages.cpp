#include "ui/frame/session/messages.h"

#include <algorithm>

#include "platform/ui/number_text.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/preferences.h"

namespace gridman {
namespace {

bool agrees(const QString& question, const QString& detail, MessageButton agreeing, MessageButton safe) {
    return ShowLuMessage({.text = TranslateText(question),
                          .detail = detail,
                          .kind = MessageKind::Warning,
                          .buttons = {agreeing, safe},
                          .defaultButton = safe,
                          .cancelButton = safe}) == platform::ui::resultOf(agreeing);
}

}  // namespace

QString TranslateText(const QString& text) {
    return IvBinaryDictionary1.translate(text);
}

ModalResult ShowLuMessage(platform::ui::Message message) {
    message.translate = TranslateText;
    return platform::ui::messageBox(message);
}

ModalResult ShowLuMessagePos(platform::ui::Message message, int left, int top) {
    message.left = left;
    message.top = top;
    return ShowLuMessage(std::move(message));
}

void notice(const QString& text, const QString& detail) {
    plainNotice(TranslateText(text), detail);
}

void plainNotice(const QString& text, const QString& detail) {
    ShowLuMessage({.text = text, .detail = detail});
}

bool ask(const QString& question, const QString& detail) {
    return agrees(question, detail, MessageButton::Yes, MessageButton::No);
}

bool confirm(const QString& question) {
    return agrees(question, {}, MessageButton::Ok, MessageButton::Cancel);
}

QString numberText(double value) {
    return platform::ui::groupedText(value, DecimalPlaces);
}

int decimalsFor(double value, double beside) {
    return platform::ui::decimalsToTell(value, DecimalPlaces, beside);
}

QString limitText(double value, double beside) {
    return platform::ui::groupedText(value, decimalsFor(value, beside));
}

int MultiByteLength(const QString& text) {
    return static_cast<int>(text.size() + std::ranges::count_if(text, [](QChar c) { return c.unicode() > 255; }));
}

QString cutToBytes(QString text, int bytes) {
    text.truncate(bytes);
    while (!text.isEmpty() && (MultiByteLength(text) > bytes || text.back().isHighSurrogate())) text.chop(1);
    return text;
}

}  // namespace gridman
