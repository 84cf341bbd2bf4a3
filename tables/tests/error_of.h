#pragma once

#include <concepts>

#include "tables/table_error.h"

namespace tabrix {

/// The id of the `TableError` that `work` throws; 0 when it throws none.
template <std::invocable Work>
int errorOf(Work work) {
    try {
        work();
    } catch (const TableError& failure) {
        return failure.id();
    }
    return 0;
}

}  // namespace tabrix
