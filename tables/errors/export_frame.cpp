/*
 * Sorts the exception in hand into a `TableError` by rethrowing it, and holds the last failure in
 * one shared static.
 */
#include "tables/errors/export_frame.h"

#include <new>

namespace tabrix {

TableError failureInHand() {
    try {
        // Needs an exception in hand; without one this ends the program.
        throw;
    } catch (const TableError& failure) {
        return failure;
    } catch (const platform::FileError& failure) {
        return TableError(failure);
    } catch (const std::bad_alloc&) {
        return TableError(error::outOfMemory);
    } catch (...) {
        return TableError(error::fatalFailure);
    }
}

std::optional<TableError>& lastFailure() {
    static std::optional<TableError> last;
    return last;
}

}  // namespace tabrix
