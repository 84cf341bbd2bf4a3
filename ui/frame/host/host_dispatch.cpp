#include "ui/frame/host/host_dispatch.h"

namespace gridman {
namespace {

std::string withAllDigits(const std::string& expression) {
    return "format$(" + expression + R"(, "###############.###############"))";
}

}  // namespace

platform::HostLink HostDispatch;

void runQuietly(const std::string& statement) {
    try {
        HostDispatch.run("Set ProgressBars off " + statement + " Set ProgressBars on");
    } catch (const platform::DispatchError&) {
        HostDispatch.tryRun("Set ProgressBars on");
        throw;
    }
}

double evalAllDigits(const std::string& expression) {
    return HostDispatch.evalReal(withAllDigits(expression));
}

std::string evalAllDigitsText(const std::string& expression) {
    return HostDispatch.eval(withAllDigits(expression));
}

int hostVersion() {
    return HostDispatch.evalInteger("SystemInfo(3)");
}

std::string hostTempFileName() {
    return HostDispatch.eval(R"(TempFileName$(""))");
}

}  // namespace gridman
