/*
 * Holds one failure per thread in fixed storage, which each new note overwrites; readers must name
 * its status to get the words or the cause.
 */
#include "platform/last_failure.h"

#include <array>

#include "platform/work_names.h"

namespace platform {
namespace {

/// Of fixed size, since a lack of memory is among the failures.
struct LastFailure {
    std::uint32_t status = 0;
    std::array<char, 1024> text{};
    std::size_t length = 0;
    std::optional<FileFailure> cause;
};

thread_local LastFailure last;

}  // namespace

void noteFailure(std::uint32_t status, std::string_view text, std::optional<FileFailure> cause) noexcept {
    last.status = status;
    // Copies at most the size of the array, so longer words are cut, and nothing is allocated that
    // could throw here.
    last.length = text.copy(last.text.data(), last.text.size());
    last.cause = cause;
}

std::string failureText(std::uint32_t status) {
    if (status != last.status) return {};
    return namingPlace({last.text.data(), last.length});
}

std::optional<FileFailure> failureCause(std::uint32_t status) {
    return status == last.status ? last.cause : std::nullopt;
}

void forgetFailures() noexcept {
    noteFailure(0, {});
}

}  // namespace platform
