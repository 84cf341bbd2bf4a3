#pragma once

#include <optional>

#include "platform/door.h"
#include "tables/table_error.h"

namespace tabrix LU_DOOR {

/// True between the first `TbxlInitialize` and the last `TbxlTerminate`.
bool isLibraryStarted();

/// The exception being handled, as a failure of the library.
TableError failureInHand();

/// Why the last operation failed, for whoever asks with `TbxlGetLastError`; nothing when it didn't.
std::optional<TableError>& lastFailure();

/// The frame of an operation: the result of `work`, or `failure` before the start and when it throws. Operations never
/// call each other.
template <class Result, class Work>
Result runExport(Result failure, Work&& work) noexcept {
    if (!isLibraryStarted()) return failure;
    lastFailure().reset();
    try {
        return static_cast<Result>(work());
    } catch (...) {
        lastFailure() = failureInHand();
        return failure;
    }
}

/// The frame of an operation whose work fails only by throwing: true when it didn't.
template <class Work>
bool runStep(Work&& work) noexcept {
    return runExport(false, [&] {
        work();
        return true;
    });
}

/// The frame of an operation that neither needs a started library nor tells why it failed.
template <class Work>
bool runAtAnyTime(Work&& work) noexcept {
    try {
        return work();
    } catch (...) {
        return false;
    }
}

/// The frame of a class's method: the result of `work`. Whatever goes wrong is thrown as a `TableError`.
template <class Work>
decltype(auto) throwing(Work&& work) {
    require(isLibraryStarted(), error::notStarted);
    try {
        return work();
    } catch (...) {
        throw failureInHand();
    }
}

/// Where a caller wants a result; a null pointer is the error 644.
template <class Value>
Value& output(Value* pointer) {
    require(pointer != nullptr, error::badArgument);
    return *pointer;
}

}  // namespace tabrix
