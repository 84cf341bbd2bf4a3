#include "ui/host/field_limits.h"

#include "ui/host/messages.h"

namespace gridman {
namespace {

std::function<void()> telling(const QString& message, double limit) {
    if (message.isEmpty()) return {};
    return [message, limit] { plainNotice(TranslateText(message) + (message.endsWith(' ') ? limitText(limit) : "")); };
}

}  // namespace

void refuseBelow(TDoubleEdit* edit, double least, const QString& message) {
    edit->setMinimum(least, dMinLessThan);
    edit->OnMinVoid = telling(message, least);
}

void refuseAbove(TDoubleEdit* edit, double most, const QString& message) {
    edit->setMaximum(most, dMaxMoreThan);
    edit->OnMaxVoid = telling(message, most);
}

void refuseUpTo(TDoubleEdit* edit, double limit, const QString& message) {
    edit->setMinimum(limit, dMinLessThanEqualTo);
    edit->OnMinVoid = telling(message, limit);
}

void refuseFrom(TDoubleEdit* edit, double limit, const QString& message) {
    edit->setMaximum(limit, dMaxMoreThanEqualTo);
    edit->OnMaxVoid = telling(message, limit);
}

void propose(TDoubleEdit* edit, double value) {
    edit->setDigits(decimalsFor(value));
    edit->SetValueUnchecked(value);
}

}  // namespace gridman
