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

}  // namespace
}  // namespace tabrix
