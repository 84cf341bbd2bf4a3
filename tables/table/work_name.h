#pragma once

#include <string>

#include "platform/file.h"
#include "tables/table_error.h"

namespace tabrix {

/// A name for temporary files, beside those that they are to replace. Its end deletes all files of that name; what a
/// process left that was killed goes when the next one takes such a name in that folder. Failures throw.
class WorkName {
public:
    explicit WorkName(const std::string& folder);
    WorkName(WorkName&& other) noexcept = default;
    WorkName& operator=(WorkName&&) = delete;
    ~WorkName();

    std::string tabPath() const { return reservation_.path() + ".TAB"; }

    /// A failure as the user is to hear of it, who knows no work files but the table at `path`.
    static TableError named(const TableError& failure, const std::string& path);

private:
    /// The empty file "~MAP0001.new" keeps others from taking the name; its lock tells that it is in use.
    platform::File reservation_;
};

/// Runs `work`; a failure of its work files becomes one of the table at `path`.
template <class Work>
decltype(auto) naming(const std::string& path, Work&& work) {
    try {
        return work();
    } catch (const TableError& failure) {
        throw WorkName::named(failure, path);
    }
}

}  // namespace tabrix
