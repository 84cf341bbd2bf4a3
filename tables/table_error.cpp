#include "tables/table_error.h"

namespace tabrix {
namespace {

std::string describe(int id, std::string_view subject, std::string_view detail = {}) {
    std::string text = "Table error " + std::to_string(id);
    if (!subject.empty()) text.append(": ").append(subject);
    if (!detail.empty()) text.append(" (").append(detail).append(")");
    return text;
}

}  // namespace

int errorIdOf(const platform::FileError& failure) {
    switch (failure.cause()) {
        case platform::FileFailure::Missing: return error::fileNotFound;
        case platform::FileFailure::Denied:
        case platform::FileFailure::InUse: return error::fileReadOnly;
        case platform::FileFailure::Changed: return error::changedMeanwhile;
        default: return error::fileNotOpened;
    }
}

TableError::TableError(int id, std::string_view subject, std::optional<FileCause> cause)
    : std::runtime_error(describe(id, subject)), id_(id), subject_(subject), cause_(std::move(cause)) {}

TableError::TableError(int id, std::string_view subject, std::string_view detail)
    : std::runtime_error(describe(id, subject, detail)), id_(id), subject_(subject), detail_(detail) {}

TableError::TableError(const platform::FileError& failure)
    : TableError(errorIdOf(failure), failure.path(), FileCause::of(failure)) {}

}  // namespace tabrix
