#include "platform/ui/reported_host.h"

#include "platform/ui/app.h"

namespace platform::ui {
namespace {

void callReported(const HostLink& host, const std::function<void()>& call) {
    if (host) {
        runReported(call);
    } else {
        messageBox({.text = "Fatal OLE Exception!"});
    }
}

}  // namespace

void RunHostCommandReported(const HostLink& host, const std::string& statement) {
    callReported(host, [&] { host.run(statement); });
}

std::string EvaluateHostExpressionReported(const HostLink& host, const std::string& expression) {
    std::string answer;
    callReported(host, [&] { answer = host.eval(expression); });
    return answer;
}

}  // namespace platform::ui
