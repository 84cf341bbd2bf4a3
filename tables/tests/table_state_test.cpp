#include "tables/table_state.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "harness/scratch.h"

namespace tabrix {
namespace {

/// The times in a shared folder are those of its server, whose clock may be slow.
TEST(CommitWatch, KnowsACommitWhateverTheServersClockSays) {
    const harness::ScratchFolder folder;
    const auto setTime = [&](std::chrono::minutes ago) {
        std::filesystem::last_write_time(folder.path(), std::filesystem::file_time_type::clock::now() - ago);
    };
    const TableError missing(error::fileNotFound, folder.path("wells.DAT"));
    setTime(std::chrono::minutes(9));
    const CommitWatch watch(folder.path("wells.TAB"));
    EXPECT_FALSE(watch.mayPass(missing)) << "nobody has changed the folder";
    setTime(std::chrono::minutes(8));
    EXPECT_TRUE(watch.mayPass(missing));
}

/// Such a clock may also be a little slow, and give two changes one time.
TEST(CommitWatch, TakesAChangeOfTheMomentForACommit) {
    const harness::ScratchFolder folder;
    const TableError missing(error::fileNotFound, folder.path("wells.DAT"));
    const auto mayPassAtOnce = [&] {
        constexpr std::chrono::milliseconds slow(10);
        std::filesystem::last_write_time(folder.path(), std::filesystem::file_time_type::clock::now() - slow);
        return CommitWatch(folder.path("wells.TAB")).mayPass(missing);
    };
    // A busy machine may stop between the two.
    bool mayPass = false;
    for (int attempt = 0; attempt < 100 && !mayPass; ++attempt) mayPass = mayPassAtOnce();
    EXPECT_TRUE(mayPass);
}

}  // namespace
}  // namespace tabrix
