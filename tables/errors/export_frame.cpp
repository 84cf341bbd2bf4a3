#include "tables/errors/export_frame.h"

#include <new>

namespace tabrix {

void reportCurrentException() noexcept {
    try {
        throw;
    } catch (const TableError& failure) {
        PushError(failure);
    } catch (const platform::FileError& failure) {
        PushError(TableError(errorIdOf(failure), failure.path(), FileCause::of(failure)));
    } catch (const std::bad_alloc&) {
        PushError(error::outOfMemory);
    } catch (...) {
        PushError(error::fatalFailure);
    }
}

void throwFirstError() {
    if (!isLibraryStarted()) throw TableError(error::notStarted);
    if (pendingErrors().empty()) throw TableError(error::badArgument);
    const ErrorEntry& first = pendingErrors().front();
    // The text of that message begins with the system's number.
    const bool beginsWithNumber = first.id == error::fileNotOpened && !first.secondText.empty();
    throw TableError(first.id, beginsWithNumber ? first.secondText : first.firstText, first.cause);
}

}  // namespace tabrix
