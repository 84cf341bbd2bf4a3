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
    if (!std::string_view(error.what()).starts_with(wordless)) platform::noteFailureText(code, error.what());
    return code;
}

}  // namespace

StatusError::StatusError(LuErrorCode code, std::string_view text)
    : std::runtime_error(text.empty() ? platform::formatted("%s%08X", wordless, code) : std::string(text)),
      code_(code) {}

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
