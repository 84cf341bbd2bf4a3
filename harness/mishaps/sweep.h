#pragma once

#include <functional>
#include <string>
#include <vector>

namespace harness {

/// Something that changes the files of a folder.
struct SweptOperation {
    std::string folder;
    /// Does the operation, and throws when it fails.
    std::function<void()> run;
    /// Opens the files as their users would, and tells all that matters of them.
    std::function<std::string()> describe;
};

struct SweepResult {
    int calls = 0;    ///< The file calls of a run that goes well; each was made to fail.
    int crashes = 0;  ///< The different states of the folder in which a crash was tried.
    std::vector<std::string> faults;
};

/// Lets each file call of the operation fail in turn, and has the process die and the power fail before each. After a
/// failure that was reported, the folder must be described as before; after none, as after a good run; after a crash,
/// as either. Crashes are also tried while a failure is taken back and while an earlier crash is settled.
///
/// A kill leaves the folder as it is at that moment. A power loss leaves its names, and in each file what was synced.
SweepResult sweep(const SweptOperation& operation);

}  // namespace harness
