#include "gridfile/format/status.h"

#include <new>

#include "platform/file.h"
#include "platform/last_failure.h"
#include "platform/module.h"
#include "platform/text.h"

namespace gridfile {
namespace {

LuErrorCode statusOf(const platform::FileError& error) {
    if (error.cause() == platform::FileFailure::DiskFull) return status::writeFailed;
    switch (error.step()) {
        case platform::FileStep::Open: return status::cannotOpen;
        case platform::FileStep::Read: return status::readFailed;
        default: return status::writeFailed;
    }
}

/// How the text of a StatusError begins that was given none.
constexpr const char* wordless = "status 0x";

LuErrorCode noted(LuErrorCode code, const std::exception& error) {
    const bool hasText = !std::string_view(error.what()).starts_with(wordless);
    if (hasText || causeOf(error)) platform::noteFailure(code, hasText ? error.what() : "", causeOf(error));
    return code;
}

}  // namespace

StatusError::StatusError(LuErrorCode code, std::string_view text, std::optional<platform::FileFailure> cause)
    : std::runtime_error(text.empty() ? platform::formatted("%s%08X", wordless, code) : std::string(text)),
      code_(code),
      cause_(cause) {}

std::optional<platform::FileFailure> causeOf(const std::exception& error) noexcept {
    if (const auto* file = dynamic_cast<const platform::FileError*>(&error)) return file->cause();
    if (const auto* status = dynamic_cast<const StatusError*>(&error)) return status->cause();
    return std::nullopt;
}

LuErrorCode reported(LuErrorCode code) noexcept {
    if (code != status::ok) platform::setLastError(code);
    return code;
}

LuErrorCode statusOfCurrentException() noexcept {
    try {
        throw;
    } catch (const StatusError& error) {
        return noted(error.code(), error);
    } catch (const platform::FileError& error) {
        return noted(statusOf(error), error);
    } catch (const std::bad_alloc&) {
        return status::outOfMemory;
    } catch (const std::length_error&) {
        return status::outOfMemory;
    } catch (...) {
        return status::stepFailed;
    }
}

}  // namespace gridfile
