// The libFuzzer target of the reader that FUZZ_READER names. It writes sound files into the folder FUZZ_CORPUS to
// start from. Run it through scripts/fuzz.
#include <cstdint>
#include <cstdio>
#include <cstdlib>

#include "import/tests/hostile_input.h"
#include "platform/file.h"
#include "platform/path.h"

namespace {

const hostile::Target& chosenTarget() {
    const char* name = std::getenv("FUZZ_READER");
    if (const hostile::Target* target = hostile::findTarget(name != nullptr ? name : "")) return *target;
    for (const hostile::Target& target : hostile::targets()) std::printf("%s\n", target.name.c_str());
    std::exit(name != nullptr ? EXIT_FAILURE : EXIT_SUCCESS);
}

}  // namespace

/// Without a reader's name it lists them all, and ends.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    const hostile::Target& target = chosenTarget();
    if (const char* corpus = std::getenv("FUZZ_CORPUS")) {
        for (std::size_t i = 0; i < target.seeds.size(); ++i) {
            platform::writeWholeFile(platform::joinPath(corpus, "seed-" + std::to_string(i)), target.seeds[i]);
        }
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static hostile::Trial trial(chosenTarget());
    const std::string fault = trial.faultWith({reinterpret_cast<const char*>(data), size});
    if (!fault.empty()) {
        std::fprintf(stderr, "%s (result 0x%08X)\n", fault.c_str(), trial.result());
        std::abort();
    }
    return 0;
}
