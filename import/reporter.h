#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "import/luImp.h"
#include "import/texts.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace gridimport LU_DOOR {

/// Tells the caller what a reader is doing and how far it is. A cancel ends the reader: it is thrown as a StatusError
/// with the code of the present pass.
class Reporter {
public:
    /// The callback may be null.
    Reporter(ImportCallback callback, void* context);

    void say(const std::string& text) const;
    void say(TextId id, std::initializer_list<std::string_view> inserts) const;

    /// Begins a pass at 0 percent.
    void begin(LuErrorCode cancelCode = message::cancelled);
    /// Says the text, then begins a pass.
    void begin(TextId id, std::string_view name, LuErrorCode cancelCode = message::cancelled);

    /// Reports that `done` of `total` steps are made; the percentage is rounded.
    void step(std::uint64_t done, std::uint64_t total);
    void percent(int percent);

    /// The present pass, for loops that report by themselves. Hand their result to proceedIf.
    platform::Progress& progress() { return progress_; }
    void proceedIf(bool notCancelled) const { gridfile::require(notCancelled, cancelCode_, "Cancelled"); }

private:
    ImportCallback callback_;
    void* context_;
    platform::Progress progress_;
    LuErrorCode cancelCode_ = message::cancelled;
};

}  // namespace gridimport
