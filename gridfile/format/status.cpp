#include "gridfile/format/status.h"

#include <new>

#include "platform/file.h"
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

}  // namespace

StatusError::StatusError(LuErrorCode code, std::string_view text)
    : std::runtime_error(text.empty() ? platform::formatted("status 0x%08X", code) : std::string(text)), code_(code) {}

LuErrorCode reported(LuErrorCode code) noexcept {
    if (code != status::ok) platform::setLastError(code);
    return code;
}

LuErrorCode statusOfCurrentException() noexcept {
    try {
        throw;
    } catch (const StatusError& error) {
        return error.code();
    } catch (const platform::FileError& error) {
        return statusOf(error);
    } catch (const std::bad_alloc&) {
        return status::outOfMemory;
    } catch (const std::length_error&) {
        return status::outOfMemory;
    } catch (...) {
        return status::stepFailed;
    }
}

}  // namespace gridfile
