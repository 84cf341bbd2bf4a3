// For the tests of every engine that reads a point file.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <vector>

#include "gridfile/format/status.h"
#include "harness/scratch.h"
#include "platform/file.h"

namespace enginetest {

/// Has a file name the table "wells.TAB" as the source of its points: a point file at 53, a TIN at 131.
inline void nameSource(const harness::ScratchFolder& folder, const std::string& file, std::size_t offset = 53) {
    std::string bytes = platform::readWholeFile(file);
    const std::string source = folder.path("wells.TAB");
    bytes.replace(offset, source.size() + 1, source.c_str(), source.size() + 1);
    platform::writeWholeFile(file, bytes);
}

/// Expects a run to refuse outputs that are files of the table "wells.TAB", and to accept its neighbour.
inline void expectSourceToStay(const harness::ScratchFolder& folder,
                               const std::function<gridfile::LuErrorCode(const std::string& output)>& run,
                               std::vector<std::string> outputs, const std::string& neighbour) {
    for (const char* name : {"wells.TAB", "wells.DAT", "wells.MAP"}) folder.write(name, "!table");
    ASSERT_EQ(symlink(folder.path("wells.TAB").c_str(), folder.path("link.tab").c_str()), 0);
    const std::vector<std::string> before = folder.names();
    for (const std::string& output : outputs) {
        EXPECT_EQ(run(folder.path(output)), gridfile::status::outOfRange) << output;
        EXPECT_EQ(folder.names(), before) << output;
    }
    EXPECT_EQ(run(folder.path(neighbour)), 0U);
    for (const char* name : {"wells.TAB", "wells.DAT", "wells.MAP"}) EXPECT_EQ(folder.read(name), "!table");
}

inline const std::vector<std::string> spellingsOfSource{"wells.TAB", "WELLS.tab", "wells.grd", "./wells.tab",
                                                        "link.tab"};

}  // namespace enginetest
