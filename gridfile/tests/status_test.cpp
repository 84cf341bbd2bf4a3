/*
 * Checks how result codes are built, turned into texts and produced from exceptions. The wrapper
 * functions catch what a call throws and record the code as the last error, while the text
 * functions look up the message number that the code contains. The last test scans a source tree
 * for such numbers and asks for a text for each.
 */
#include <cstdlib>
#include <filesystem>

#include "gridfile/format/message_file.h"
#include "gridfile/tests/grid_test.h"

namespace gridfile {
namespace {

TEST(Status, CodesComeApart) {
    // The last three hex digits are the message, the next ones the detail and the top six bits the
    // kind: 0x2817E000 splits into 0, 17E and 10.
    for (const auto& [code, message, detail] : {std::tuple(0x2817E000U, 0U, 0x17EU), {0x28000100, 0x100, 0}}) {
        EXPECT_EQ(luGetErrorInfo(code, 0), message);
        EXPECT_EQ(luGetErrorInfo(code, 1), detail);
        EXPECT_EQ(luGetErrorInfo(code, 2), 10U);
    }
}

TEST(Status, TheWrapperTurnsEveryFailureIntoACode) {
    EXPECT_EQ(guarded([] { throw std::bad_alloc(); }), 0x20000105U);
    EXPECT_EQ(guarded([] { platform::readWholeFile("/no/such/file"); }), 0x20000102U);
    EXPECT_EQ(guarded([] { throw 7; }), 0x200001DFU);
    EXPECT_EQ(guarded([] { return status::cancelled; }), 0x28000100U);
    EXPECT_EQ(guardedOr(-1, []() -> int { throw StatusError(status::tableFailure(5)); }), -1);
    EXPECT_EQ(guarded([] {}), 0U);
    // Success does not clear the last error, so the code of the failure before it remains, with
    // the 5 in its detail.
    EXPECT_EQ(platform::lastError(), 0x20005191U);
}

TEST(Status, TextsAreFoundByMessageNumber) {
    const harness::ScratchFolder folder;
    // Message 0x102 is 258, and the entry 25 must not match it. A line with a single ^ ends a
    // text.
    const std::string path = folder.write("m.msg", "^^^25 no\r\n^^^258 One\r\ntwo\r\n^ end\r\n^^^ 7 seven\n^^^8");
    EXPECT_EQ(messageFromFile(path, 0x20000102), "One\ntwo\n");
    EXPECT_EQ(messageFromFile(path, 0x28001102), "One\ntwo\n");
    EXPECT_EQ(messageFromFile(path, 7), "7 seven\n");
    EXPECT_EQ(messageFromFile(path, 8), "\n");
    EXPECT_EQ(messageFromFile(path, 0xFFFFFFFF), "Lumatra Error #-1");
    EXPECT_EQ(messageFromFile(folder.path("none"), 0x20000102), "Lumatra Error #536871170");

    char text[256];
    EXPECT_EQ(luGetErrorText(0x28000100, text), 0U);
    EXPECT_STREQ(text, "The operation was cancelled.\n");
    EXPECT_EQ(errorText(status::ok), "The operation was successful.");
    EXPECT_THAT(errorText(status::outsideGrid), HasSubstr("lies outside the grid"));
}

/// The message numbers that a source builds codes from.
std::vector<std::uint32_t> numbersIn(const std::string& source) {
    std::vector<std::uint32_t> numbers;
    for (const std::string maker : {"errorCode(0x", "noticeCode(0x"}) {
        for (std::size_t at = source.find(maker); at != std::string::npos; at = source.find(maker, at + 1)) {
            // Parsing starts behind the 0x and stops at the first character that is no hex digit.
            numbers.push_back(std::strtoul(&source[at + maker.size()], nullptr, 16));
        }
    }
    return numbers;
}

TEST(Status, EveryCodeInTheSourcesHasASentence) {
    const char* root = std::getenv("LUMATRA_SOURCE");
    if (root == nullptr) GTEST_SKIP() << "LUMATRA_SOURCE names no folder of sources";
    std::size_t checked = 0;
    for (std::filesystem::recursive_directory_iterator entry(root), end; entry != end; ++entry) {
        const std::filesystem::path& path = entry->path();
        // The iterator is told not to descend before it advances; the folder itself is then passed
        // over for want of a source extension.
        if (path.filename() == "build" || path.filename() == "tests" || path.filename() == ".git")
            entry.disable_recursion_pending();
        if (path.extension() != ".h" && path.extension() != ".cpp") continue;
        for (const std::uint32_t number : numbersIn(platform::readWholeFile(path.string()))) {
            EXPECT_THAT(errorText(number), testing::Not(HasSubstr("Lumatra Error"))) << path;
            ++checked;
        }
    }
    // Guards against passing because the folder held no sources.
    EXPECT_GT(checked, 25U);
}

}  // namespace
}  // namespace gridfile
