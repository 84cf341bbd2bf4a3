#include "desk/desk_object.h"

#include "desk/language/interpreter.h"
#include "platform/host_link.h"

namespace desk {
namespace {

using platform::HostLink;
using Answer = platform::Value;

// Callers know these three only by name.
constexpr std::int32_t runMenuCommandId = 1;
constexpr std::int32_t setCallBackId = 2;
constexpr std::int32_t lastErrorMessageId = 3;

}  // namespace

DeskObject::DeskObject(Session& session) {
    offerMethod("Eval", HostLink::evalId, [&](const Answer& text) { return evaluate(session, text.toText()); });
    offerMethod("Do", HostLink::doId, [&](const Answer& text) {
        runStatements(session, text.toText());
        return Answer();
    });
    offerMethod("RunMenuCommand", runMenuCommandId, [&](const Answer& number) {
        session.controls.runCommand(number.toInteger());
        return Answer(0);
    });
    offerMethod("SetCallBack", setCallBackId, [this, &session](const Answer& listener) {
        session.controls.setStatusListener(listener.toObject() == this ? nullptr : listener.toObject());
        return Answer();
    });
    offer("lastErrorMessage", lastErrorMessageId, 0, [this](platform::Arguments) { return Answer(lastError_); });
    platform::registerObject(HostLink::applicationName, *this);
}

void DeskObject::offerMethod(std::string name, std::int32_t id, std::function<Answer(const Answer&)> body) {
    offer(std::move(name), id, 1, [this, body = std::move(body)](platform::Arguments arguments) {
        try {
            return body(arguments[0]);
        } catch (const std::exception& error) {
            lastError_ = error.what();
            throw platform::DispatchError(lastError_);
        }
    });
}

}  // namespace desk
