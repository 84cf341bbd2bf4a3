#include "ui/frame/forms/field_limits.h"

#include "platform/ui/number_text.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

std::function<void()> telling(const QString& message, const TDoubleEdit* edit, double limit) {
    if (message.isEmpty()) return {};
    return [message, edit, limit] {
        const QString number = edit->IntegerMode() ? platform::ui::groupedText(limit, 0) : limitText(limit);
        plainNotice(TranslateText(message) + (message.endsWith(' ') ? number : ""));
    };
}

}  // namespace

void refuseBelow(TDoubleEdit* edit, double least, const QString& message) {
    edit->setMinimum(least, dMinLessThan);
    edit->OnMinVoid = telling(message, edit, least);
}

void refuseAbove(TDoubleEdit* edit, double most, const QString& message) {
    edit->setMaximum(most, dMaxMoreThan);
    edit->OnMaxVoid = telling(message, edit, most);
}

void refuseUpTo(TDoubleEdit* edit, double limit, const QString& message) {
    edit->setMinimum(limit, dMinLessThanEqualTo);
    edit->OnMinVoid = telling(message, edit, limit);
}

void refuseFrom(TDoubleEdit* edit, double limit, const QString& message) {
    edit->setMaximum(limit, dMaxMoreThanEqualTo);
    edit->OnMaxVoid = telling(message, edit, limit);
}

void propose(TDoubleEdit* edit, double value) {
    edit->setDigits(decimalsFor(value));
    edit->SetValueUnchecked(value);
}

}  // namespace gridman
