// What must hold whatever a file contains. The fuzzer looks for bytes that break it; the tests try some of their own.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "harness/scratch.h"
#include "import/luImp.h"

namespace hostile {

struct Target {
    std::string name;
    gridimport::ImportReader reader;
    std::vector<std::string> seeds;  ///< Sound files. The modules of a transfer stand in one, with marks between them.
};

/// One for each reader.
const std::vector<Target>& targets();
/// Null for an unknown name.
const Target* findTarget(std::string_view name);

/// Describes and imports one file after the other, in folders of its own.
class Trial {
public:
    explicit Trial(const Target& target);

    /// What went wrong; empty when the bytes became the grid that was described, or an error and no file.
    std::string faultWith(std::string_view bytes);
    /// Of the last import.
    gridimport::LuErrorCode result() const { return result_; }

private:
    std::string writeInput(std::string_view bytes) const;
    std::string faultOfOutput(const gridimport::IMPORTINFO& info) const;

    const Target& target_;
    harness::ScratchFolder input_;
    harness::ScratchFolder output_;
    gridimport::LuErrorCode result_ = 0;
};

}  // namespace hostile
