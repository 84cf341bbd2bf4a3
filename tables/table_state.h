#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "platform/file_set.h"
#include "platform/file_stamp.h"
#include "tables/definition/definition.h"
#include "tables/table_error.h"

// How a table is changed while other programs may be changing it too. `RowWriter` (a new table), `TableRewrite` (all
// rows of an older one) and `ColumnUpdate` (new values for columns) do the same four things:
//
// 1. A `TableState`, or of a column's rows just the `FileStamp`, is noted before the new files are made from them.
// 2. `claimTable` takes the table: of the programs that want to change it, one at a time gets through.
// 3. The state goes into the `FileSet`, whose commit compares it and lets nobody open the older files meanwhile.
// 4. Somebody else's change since then is refused as `error::changedMeanwhile`, and all files stay as they are.

namespace tabrix LU_DOOR {

/// The files that hold a table's rows and objects as they are at some moment, or a place without a table. Two states
/// are equal, and a commit goes through, whatever others have written to a database, since they share it.
class TableState {
public:
    TableState() = default;
    static TableState of(const std::string& tabPath);
    /// The same for a table whose files are known. `tabPath` is normalised.
    TableState(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

    /// Whether the files are still the same, and nobody has written to the table's database.
    bool isCurrent() const;
    /// Whether the files are the same whatever has become of the data.
    bool isCurrentBesides(const std::string& dataPath) const;
    /// Makes the commit of `files` fail unless the table still is in this state.
    void expectIn(platform::FileSet& files) const;
    bool operator==(const TableState& other) const { return files_ == other.files_; }

private:
    void note(const std::string& path) { files_.emplace_back(path, platform::FileStamp::of(path)); }

    std::vector<std::pair<std::string, platform::FileStamp>> files_;
    std::string database_;           ///< Its path, if the rows are in one.
    std::int64_t databaseTime_ = 0;  ///< When it was changed last.
};

/// Tells a failure that comes of another program's commit, which for a moment has files of the table aside, from one
/// that lasts. Make it before the attempt.
class CommitWatch {
public:
    explicit CommitWatch(const std::string& tabPath);
    bool mayPass(const TableError& failure) const;

private:
    std::string folder_;
    platform::FileStamp before_;
    std::int64_t begun_;
};

/// The result of `attempt`, which reads the table or opens it, between the commits of others.
template <class Attempt>
decltype(auto) betweenCommits(const std::string& tabPath, Attempt&& attempt) {
    constexpr int attempts = 200;  // each of which another program may win
    for (int number = 1;; ++number) {
        const CommitWatch watch(tabPath);
        try {
            return attempt();
        } catch (const TableError& failure) {
            if (number == attempts || !watch.mayPass(failure)) throw;
        }
    }
}

/// The new .TAB, yet to be written, which no other program of ours can begin while it lives. One that somebody else has
/// begun is waited for; then it is in use (825). Throws platform::FileError.
platform::NewFile claimTable(const std::string& tabPath);

}  // namespace tabrix
