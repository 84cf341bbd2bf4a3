#include "tables/errors/export_frame.h"

#include <new>

namespace tabrix {

int errorIdOf(const platform::FileError& failure) {
    switch (failure.cause()) {
        case platform::FileFailure::Missing: return error::fileNotFound;
        case platform::FileFailure::Denied: return error::fileReadOnly;
        default: return error::fileNotOpened;
    }
}

void reportCurrentException() noexcept {
    try {
        throw;
    } catch (const TableError& failure) {
        PushError(failure.id(), failure.subject());
    } catch (const platform::FileError& failure) {
        PushError(errorIdOf(failure), failure.path());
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
    throw TableError(first.id, beginsWithNumber ? first.secondText : first.firstText);
}

}  // namespace tabrix
