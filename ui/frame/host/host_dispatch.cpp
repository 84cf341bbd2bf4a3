/*
 * Defines the one link to the host that the other functions share, with a few general calls on it.
 */
#include "ui/frame/host/host_dispatch.h"

namespace gridman {
platform::HostLink HostDispatch;

void runQuietly(const std::string& statement) {
    try {
        HostDispatch.run("Set ProgressBars off " + statement + " Set ProgressBars on");
    } catch (const platform::DispatchError&) {
        // After a failure the closing "on" may not have run. It is sent alone, and the first error
        // is passed on.
        HostDispatch.tryRun("Set ProgressBars on");
        throw;
    }
}

double evalAllDigits(const std::string& expression) {
    return HostDispatch.evalReal("format$(" + expression + R"(, "###############.###############"))");
}

int hostVersion() {
    return HostDispatch.evalInteger("SystemInfo(3)");
}

std::string hostTempFileName() {
    return HostDispatch.eval(R"(TempFileName$(""))");
}

}  // namespace gridman
