#pragma once

#include <concepts>
#include <optional>

#include "tables/table_error.h"

namespace tabrix {

/// The `TableError` that `work` throws, if it does.
template <std::invocable Work>
std::optional<TableError> failureOf(Work work) {
    try {
        work();
    } catch (const TableError& failure) {
        return failure;
    }
    return std::nullopt;
}

/// Its id; 0 when `work` throws none.
template <std::invocable Work>
int errorOf(Work work) {
    const std::optional<TableError> failure = failureOf(work);
    return failure ? failure->id() : 0;
}

}  // namespace tabrix
