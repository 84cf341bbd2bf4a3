#include "tables/table_state.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <thread>

#include "platform/path.h"
#include "platform/patience.h"
#include "tables/definition/registration.h"
#include "tables/files/table_names.h"

namespace tabrix {
namespace {

/// Two changes within one tick of the clock give a file the same time. Returns when the next one will give it another.
void awaitTickAfterChangeOf(const std::string& path) {
    const auto isOfThisTick = [changed = static_cast<std::uint64_t>(platform::FileStamp::of(path).changed)] {
        std::timespec now{};
        std::timespec tick{};
        clock_gettime(CLOCK_REALTIME_COARSE, &now);
        clock_getres(CLOCK_REALTIME_COARSE, &tick);
        const std::uint64_t ahead = changed - (now.tv_sec * 1'000'000'000ULL + now.tv_nsec);
        return ahead < static_cast<std::uint64_t>(tick.tv_nsec);
    };
    while (isOfThisTick()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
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
    : folder_(platform::folderOf(tabPath)),
      before_(platform::FileStamp::of(folder_)),
      begun_(std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count()) {}

bool CommitWatch::mayPass(const TableError& failure) const {
    using platform::FileFailure;
    if (failure.id() == error::changedMeanwhile) return true;
    const FileFailure reason = failure.fileFailure().value_or(FileFailure::Missing);
    if (failure.id() == error::fileReadOnly || (reason != FileFailure::Missing && reason != FileFailure::EndOfFile))
        return false;
    // A commit changes the folder, whose time may come from a server's clock. Two changes within one tick of the clock
    // have the same time.
    constexpr std::int64_t clockTick = 20'000'000;
    const platform::FileStamp now = platform::FileStamp::of(folder_);
    return now != before_ || now.changed >= begun_ - clockTick;
}

platform::NewFile claimTable(const std::string& tabPath) {
    return platform::patiently([&] { return platform::NewFile(placeOfTable(tabPath), platform::Naming::Exact); });
}

}  // namespace tabrix
