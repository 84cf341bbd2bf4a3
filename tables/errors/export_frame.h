#pragma once

#include "tables/errors/error_list.h"
#include "tables/table_error.h"

namespace tabrix {

/// True between the first `TbxlInitialize` and the last `TbxlTerminate`.
bool isLibraryStarted();

/// Lists the exception being handled as an error of the running operation.
void reportCurrentException() noexcept;

/// Runs `work` and gives its result, or `failure` when it throws. For operations that neither need a started library
/// nor empty the error list.
template <class Result, class Work>
Result runGuarded(Result failure, Work&& work) noexcept {
    try {
        return static_cast<Result>(work());
    } catch (...) {
        reportCurrentException();
        return failure;
    }
}

/// The frame of an operation: `failure` before the start; else the error list is emptied and `work` runs guarded.
/// Operations never call each other, so nothing empties the list from inside.
template <class Result, class Work>
Result runExport(Result failure, Work&& work) noexcept {
    if (!isLibraryStarted()) return failure;
    ClearErrors();
    return runGuarded(failure, work);
}

/// Throws the first error of the list as a `TableError`.
[[noreturn]] void throwFirstError();

/// The frame of a class's method: the result of `work`. Whatever goes wrong is thrown as a `TableError`, that of the
/// first error when more than one was listed.
template <class Work>
decltype(auto) throwing(Work&& work) {
    if (!isLibraryStarted()) throw TableError(error::notStarted);
    ClearErrors();
    try {
        return work();
    } catch (...) {
        reportCurrentException();
    }
    throwFirstError();
}

/// The frame of an operation whose work fails only by throwing: true when it didn't.
template <class Work>
bool runStep(Work&& work) noexcept {
    return runExport(false, [&] {
        work();
        return true;
    });
}

/// Where a caller wants a result; a null pointer is the error 644.
template <class Value>
Value& output(Value* pointer) {
    if (!pointer) throw TableError(error::badArgument);
    return *pointer;
}

/// Runs `work` so that it neither throws nor changes the error list: for cleaning up in a destructor.
template <class Work>
void runQuietly(Work&& work) noexcept {
    const ErrorMark mark;
    runGuarded(false, [&] {
        work();
        return true;
    });
    mark.dropErrors();
}

}  // namespace tabrix
