/*
 * Passes texts and percentages to the caller's callback and turns a cancel into a thrown
 * StatusError. A pass opened by begin sets the code to throw, and step and percent throw it
 * through proceedIf; the callback's answer to a text is ignored.
 */
#include "import/reporter.h"

#include "platform/text.h"

namespace gridimport {

Reporter::Reporter(ImportCallback callback, void* context) : callback_(callback), context_(context) {
    if (callback == nullptr) return;
    progress_ = platform::Progress::calling(
        [=](int percent) { return callback(context, static_cast<std::uintptr_t>(percent), percentReport) != 0; });
}

void Reporter::say(const std::string& text) const {
    if (callback_ != nullptr) callback_(context_, reinterpret_cast<std::uintptr_t>(text.c_str()), textReport);
}

void Reporter::say(TextId id, std::initializer_list<std::string_view> inserts) const {
    say(platform::formatInserts(LoadResourceText(id), inserts));
}

void Reporter::begin(LuErrorCode cancelCode) {
    cancelCode_ = cancelCode;
    percent(0);
}

void Reporter::begin(TextId id, std::string_view name, LuErrorCode cancelCode) {
    say(id, {name});
    begin(cancelCode);
}

void Reporter::step(std::uint64_t done, std::uint64_t total) {
    // Adds one half before the division cuts off: 1 of 8 gives 208 / 16 = 13. The total must not
    // be zero.
    percent(static_cast<int>((200 * done + total) / (2 * total)));
}

void Reporter::percent(int percent) {
    proceedIf(progress_.reportPercent(percent));
}

}  // namespace gridimport
