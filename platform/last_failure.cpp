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
    std::optional<FileFailure> fileFailure;
};

thread_local LastFailure last;

}  // namespace

void noteFailureText(std::uint32_t status, std::string_view text) noexcept {
    last.status = status;
    last.length = text.copy(last.text.data(), last.text.size());
}

std::string failureText(std::uint32_t status) {
    if (status != last.status) return {};
    return namingPlace({last.text.data(), last.length});
}

void noteFileFailure(FileFailure cause) noexcept {
    last.fileFailure = cause;
}

std::optional<FileFailure> lastFileFailure() {
    return last.fileFailure;
}

void forgetFailures() noexcept {
    last.status = 0;
    last.length = 0;
    last.fileFailure.reset();
}

}  // namespace platform
