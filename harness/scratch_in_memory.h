#pragma once

#include <unistd.h>

#include <cstdlib>
#include <string>

#include "platform/system.h"

namespace harness {

/// While it lives, scratch folders are made in memory where the machine has such a file system. For tests that write
/// small files thousands of times and would spend their time waiting for the disk; a killed process leaves the same
/// files behind in both.
class ScratchInMemory {
public:
    ScratchInMemory() {
        if (access(memoryFolder, W_OK) == 0) setenv("TMPDIR", memoryFolder, 1);
    }
    ScratchInMemory(const ScratchInMemory&) = delete;
    ScratchInMemory& operator=(const ScratchInMemory&) = delete;
    ~ScratchInMemory() { setenv("TMPDIR", before_.c_str(), 1); }

private:
    static constexpr const char* memoryFolder = "/dev/shm";

    std::string before_ = platform::tempFolder();
};

}  // namespace harness
