#include "platform/host_link.h"

#include <utility>

#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace platform {

HostLink HostLink::toRunningHost() {
    Dispatch* application = activeObject(applicationName);
    return HostLink(application ? application : activeObject(runtimeName));
}

Dispatch& HostLink::host() const {
    if (!host_) throw HostLost();
    return *host_;
}

void HostLink::run(const std::string& statement) const {
    host().invoke(doId, {statement});
}

bool HostLink::tryRun(const std::string& statement) const {
    try {
        run(statement);
        return true;
    } catch (const DispatchError&) {
        return false;
    }
}

std::string HostLink::eval(const std::string& expression) const {
    return host().invoke(evalId, {expression}).toText();
}

std::int32_t HostLink::evalInteger(const std::string& expression) const {
    return host().invoke(evalId, {expression}).toInteger();
}

double HostLink::evalReal(const std::string& expression) const {
    const std::string answer = eval(expression);
    if (const auto plain = parseReal(answer)) return *plain;
    const auto number = parseUserNumber(answer);
    return number ? *number : Value(answer).toReal();
}

bool HostLink::evalLogical(const std::string& expression) const {
    return equalsNoCase(trimmed(eval(expression)), "T");
}

std::int32_t HostLink::menuCommand(std::int32_t number) const {
    const Value answer = host().invoke("RunMenuCommand", {number});
    return answer.isEmpty() ? 0 : answer.toInteger();
}

std::string HostLink::lastErrorMessage() const {
    return host().invoke("lastErrorMessage").toText();
}

void HostLink::setCallBack(Dispatch* listener) const {
    host().invoke("SetCallBack", {listener ? listener : host_});
}

void HostLink::openTable(std::string_view path) const {
    run("Open Table " + hostText(path));
}

void HostLink::openAndMap(std::string_view path) const {
    openTable(path);
    run("Map from TableInfo(0,1)");
}

HostSession::~HostSession() {
    // Each attempt takes at least one thing off the list, so one failure doesn't keep the other tables closed.
    while (progressBarsHidden_ || reopeningIsExpected_ || !closedTables_.empty()) {
        try {
            restore();
        } catch (const DispatchError&) {
            continue;
        }
    }
}

void HostSession::hideProgressBars() {
    host_.run("Set ProgressBars off");
    progressBarsHidden_ = true;
}

std::string HostSession::closeTable(std::string_view name, Edits edits) {
    std::string path = host_.eval("TableInfo(" + hostText(name) + ",19)");
    if (!reopeningIsExpected_) reopeningIsExpected_ = host_.tryRun("Set Reopening On");
    host_.run("Close Table " + hostText(name) + (edits == Edits::Ask ? " Interactive" : ""));
    closedTables_.push_back(path);
    return path;
}

void HostSession::restore() {
    if (std::exchange(progressBarsHidden_, false)) host_.run("Set ProgressBars on");
    while (!closedTables_.empty()) {
        const std::string path = std::move(closedTables_.back());
        closedTables_.pop_back();
        if (fileExists(resolvePath(path))) host_.openTable(path);
    }
    if (std::exchange(reopeningIsExpected_, false)) host_.tryRun("Set Reopening Off");
}

}  // namespace platform
