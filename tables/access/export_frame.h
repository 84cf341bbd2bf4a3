#pragma once

#include "tables/access/errors.h"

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

}  // namespace tabrix
