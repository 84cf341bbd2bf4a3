// lumatra-bench [KIND-SIZE ...]   measures those workloads, or all; one that it doesn't know prints nothing
// lumatra-bench --list            names the workloads
// lumatra-bench --brief           runs every workload once, small
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <string>
#include <vector>

#include "harness/workload.h"
#include "platform/numbers.h"

namespace {

using harness::Workload;

std::vector<std::string> allNames(bool brief) {
    std::vector<std::string> names;
    for (const Workload* workload : Workload::all())
        for (const std::string& size : brief ? std::vector{workload->briefSize} : workload->sizes)
            names.push_back(workload->kind + "-" + size);
    return names;
}

// Splits at the last dash, so a kind may hold dashes itself but a size may not: "a-b-10" is the
// kind "a-b" with the size "10".
void runWorkload(const std::string& name, int repetitions) {
    const std::size_t dash = name.rfind('-');
    if (dash == std::string::npos) return;
    for (const Workload* workload : Workload::all()) {
        if (workload->kind != name.substr(0, dash)) continue;
        harness::Run run(workload->kind, name.substr(dash + 1), repetitions);
        workload->body(run);
    }
}

}  // namespace

int main(int argc, char** argv) {
    std::vector<std::string> names(argv + 1, argv + argc);
    // The whole argument list is compared, so the option counts only when it stands alone. Next to
    // other arguments it is taken for the name of a workload.
    if (names == std::vector<std::string>{"--list"}) {
        for (const std::string& name : allNames(false)) std::puts(name.c_str());
        return 0;
    }
    const bool brief = names == std::vector<std::string>{"--brief"};
    if (brief || names.empty()) names = allNames(brief);
    const char* wish = std::getenv("BENCH_REPS");
    // BENCH_REPS counts only without --brief. A value below 1 becomes 1, and without the variable
    // each workload gets 5.
    const int repetitions = brief ? 1 : wish ? std::max(1, int(platform::leadingInteger(wish))) : 5;

    // Declared before the loop so that the folder outlives every workload that runs in it.
    const harness::ScratchFolder home;
    harness::confineTo(home);
    // The 0 keeps a platform that the caller has already set.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    for (const std::string& name : names) {
        try {
            // The first workload that throws ends the program with 1, and the names after it are
            // not run.
            runWorkload(name, repetitions);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s failed: %s\n", name.c_str(), error.what());
            return 1;
        }
    }
    return 0;
}
