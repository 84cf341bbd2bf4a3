#include "tables/table_state.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "platform/file_clock.h"
#include "platform/path.h"
#include "platform/patience.h"
#include "tables/definition/registration.h"
#include "tables/files/table_names.h"

namespace tabrix {
namespace {

/// Returns when the next change of a file will give it another time.
void awaitTickAfterChangeOf(const std::string& path) {
    const std::int64_t changed = platform::FileStamp::of(path).changed;
    while (platform::isOfThisTick(changed)) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

}  // namespace

TableState TableState::of(const std::string& tabPath) {
    const std::string settled = settledPath(tabPath);
    if (platform::fileExists(settled)) {
        try {
            const TableDefinition definition =
                betweenCommits(settled, [&] { return ReadDefinition(settledPath(settled)); });
            return {definition, settled, dataPathOf(definition, settled)};
        } catch (const TableError&) {
            // A grid's table, a view or something damaged
        }
    }
    TableState state;
    state.note(settled);
    return state;
}

TableState::TableState(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath) {
    if (definition.data.type == TableDataType::Access) {
        database_ = dataPath;
        databaseTime_ = lastDataChange(dataPath);
    } else {
        const std::string rows = behindLink(dataPath);
        awaitTickAfterChangeOf(rows);
        note(rows);
    }
    const std::string objects = platform::resolvePath(ChangeExtensionByKind(placeOfTable(tabPath), FileKind::Map));
    awaitTickAfterChangeOf(objects);
    note(objects);
}

bool TableState::isCurrent() const {
    return isCurrentBesides({}) && (database_.empty() || lastDataChange(database_) == databaseTime_);
}

bool TableState::isCurrentBesides(const std::string& dataPath) const {
    const std::string rows = behindLink(dataPath);
    return std::ranges::all_of(files_, [&](const auto& file) {
        return file.first == rows || platform::FileStamp::of(file.first) == file.second;
    });
}

void TableState::expectIn(platform::FileSet& files) const {
    for (const auto& [path, stamp] : files_) files.expect(path, stamp);
}

CommitWatch::CommitWatch(const std::string& tabPath)
    : folder_(platform::folderOf(tabPath)), before_(platform::FileStamp::of(folder_)), begun_(platform::fileClock()) {}

bool CommitWatch::mayPass(const TableError& failure) const {
    using platform::FileFailure;
    if (failure.id() == error::changedMeanwhile) return true;
    const FileFailure reason = failure.fileFailure().value_or(FileFailure::Missing);
    if (failure.id() == error::fileReadOnly || (reason != FileFailure::Missing && reason != FileFailure::EndOfFile))
        return false;
    // A commit changes the folder. Its time may come from a server's clock, and stays the same within a tick.
    const platform::FileStamp now = platform::FileStamp::of(folder_);
    return now != before_ || now.changed >= begun_ - platform::fileClockMargin;
}

platform::NewFile claimTable(const std::string& tabPath) {
    return platform::patiently([&] { return platform::NewFile(placeOfTable(tabPath), platform::Naming::Exact); });
}

}  // namespace tabrix
