// The libFuzzer target of the table reader that FUZZ_READER names. It writes sound files into the folder FUZZ_CORPUS to
// start from. Run it through scripts/fuzz.
#include <cstdint>
#include <cstdio>

#include "tables/tests/hostile_tables.h"

namespace {

tabrix::TableReader chosenReader() {
    const char* name = std::getenv("FUZZ_READER");
    for (const tabrix::TableReader& reader : tabrix::tableReaders()) {
        if (name == nullptr) std::puts(reader.name.c_str());
        if (name != nullptr && reader.name == name) return reader;
    }
    std::exit(name != nullptr ? EXIT_FAILURE : EXIT_SUCCESS);
}

}  // namespace

/// Without a reader's name it lists them all, and ends.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    const tabrix::TableReader reader = chosenReader();
    const char* corpus = std::getenv("FUZZ_CORPUS");
    for (std::size_t i = 0; corpus != nullptr && i < reader.soundFiles.size(); ++i) {
        platform::writeWholeFile(platform::joinPath(corpus, "seed-" + std::to_string(i)), reader.soundFiles[i]);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const tabrix::TableReader reader = chosenReader();
    static const harness::ScratchFolder folder;
    const std::string path = folder.write("data", {reinterpret_cast<const char*>(data), size});
    for (const tabrix::TypeOptions& options : reader.options) {
        const tabrix::ReadingOutcome outcome = tabrix::readHostileTable(path, reader.type, options);
        if (outcome.fault.empty()) continue;
        std::fprintf(stderr, "%s (error %d)\n", outcome.fault.c_str(), outcome.error);
        std::abort();
    }
    return 0;
}
