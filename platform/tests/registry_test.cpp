/*
 * Writes settings through RegKey into a scratch folder and checks the text of the file, lookups
 * that ignore case, the listing of subkeys, several writers at once, and what is left after damage
 * or a failed write. The fixture chooses the folder through LUMATRA_SETTINGS, and a test can call
 * useFolder() again to have a prepared file read by the keys it opens next. What the platform
 * reports about files lands in `reports`.
 */
#include "platform/registry.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "harness/scratch.h"
#include "platform/file.h"
#include "platform/system.h"

namespace platform {
namespace {

using testing::ElementsAre;

/// Settings of its own for each test, with the reports collected.
struct Registry : testing::Test {
    Registry() {
        useFolder(folder);
        setRegistryReporter([this](const std::string& message) { reports.push_back(message); });
    }
    ~Registry() override {
        // The reporter holds `this`, so it is taken away before the members it writes to are
        // destroyed.
        setRegistryReporter({});
        setenv("LUMATRA_SETTINGS", before.c_str(), 1);
    }
    static void useFolder(const harness::ScratchFolder& other) { setenv("LUMATRA_SETTINGS", other.path().c_str(), 1); }

    // Set before the constructor's body changes the variable, so it still holds the folder to go
    // back to.
    std::string before = settingsFolder();
    harness::ScratchFolder folder;
    std::vector<std::string> reports;
};

constexpr std::string_view sample = R"(Lumatra settings 1

["Software\Maps"]
"Count" = number -12
"Raw" = binary 00ff10
"Say %22=%22" = text "100%25%0aü"

end
)";

TEST_F(Registry, ValuesKeepTheirTypesInAReadableFile) {
    RegKey key = RegKey::create(RegRoot::User, "Software\\Maps\\");
    EXPECT_TRUE(key.created());
    key.setNumber("Count", -12);
    key.setBinary("Raw", Bytes{0, 255, 16});
    key.setText("Say \"=\"", "100%\nü");
    key.close();
    EXPECT_EQ(folder.read("user.settings"), sample);

    const harness::ScratchFolder other;
    other.write("user.settings", sample);
    useFolder(other);
    const RegKey read = RegKey::create(RegRoot::User, "SOFTWARE\\maps");
    EXPECT_FALSE(read.created());
    EXPECT_EQ(read.number("COUNT"), -12);
    EXPECT_EQ(read.text("count"), std::nullopt);
    // A number can be read as its four bytes, lowest first: -12 is 0xFFFFFFF4. It is not turned
    // into text, though.
    EXPECT_EQ(read.binary("count"), (Bytes{0xF4, 0xFF, 0xFF, 0xFF}));
    EXPECT_EQ(read.type("raw"), RegType::Binary);
    EXPECT_EQ(read.text("say \"=\""), "100%\nü");
    EXPECT_FALSE(RegKey::open(RegRoot::Machine, "Software"));
    EXPECT_THAT(reports, testing::IsEmpty());
}

TEST_F(Registry, SubkeysAreListedAndDeletedWhole) {
    RegKey tools = RegKey::create(RegRoot::Machine, "Tools");
    for (const char* path : {"b\\deep", "A", "b 2"}) tools.create(path);
    // The name merely begins like "Tools", so its subkey must not show up in the list.
    RegKey::create(RegRoot::Machine, "Tools2\\c");
    EXPECT_THAT(tools.subkeys(), ElementsAre("A", "b", "b 2"));
    tools.deleteSubkey("B");
    EXPECT_THAT(tools.subkeys(), ElementsAre("A", "b 2"));
    EXPECT_FALSE(tools.open("b\\deep"));
}

TEST_F(Registry, ProcessesWritingAtOnceLoseNothing) {
    constexpr int writers = 4, values = 20;
    for (int writer = 0; writer < writers; ++writer) {
        if (fork() != 0) continue;
        for (int value = 0; value < values; ++value)
            RegKey::create(RegRoot::User, "Shared").setNumber(std::to_string(writer * values + value), value);
        // Ends the child at once, so the fixture's destructor and the exit handlers run only in
        // the parent. Names are writer * 20 + value, so the four children write 0 to 79 without a
        // clash.
        _exit(0);
    }
    while (wait(nullptr) > 0) continue;
    EXPECT_EQ(RegKey::open(RegRoot::User, "Shared")->valueNames().size(), std::size_t(writers * values));
}

TEST_F(Registry, ACutOrDamagedFileIsReportedAndKeptAside) {
    std::vector<std::string> damaged;
    // The longest cut loses the "d" of "end" as well; a text that lacks just the last line feed is
    // not among the damaged ones.
    for (std::size_t length = 0; length < sample.size() - 1; ++length) damaged.emplace_back(sample.substr(0, length));
    damaged.push_back(std::string(sample).replace(sample.find("00ff"), 2, "zz"));
    for (const std::string& text : damaged) {
        const harness::ScratchFolder other;
        other.write("user.settings", text);
        useFolder(other);
        reports.clear();
        const auto key = RegKey::open(RegRoot::User, "Software\\Maps");
        EXPECT_THAT(reports, ElementsAre(testing::HasSubstr("user.settings.damaged-1"))) << text;
        EXPECT_EQ(other.read("user.settings.damaged-1"), text);
        // What stands before the damage is kept, but a line counts only when something follows it:
        // a text that ends right after the line feed of "Count" must not yield the number.
        if (text.size() > sample.find("\"Raw\""))
            EXPECT_EQ(key->number("Count"), -12) << text;
        else
            EXPECT_FALSE(key && key->number("Count")) << text;
    }
}

TEST_F(Registry, AFullDiskLeavesTheSettingsAsTheyWere) {
    folder.write("user.settings", sample);
    RegKey key = RegKey::create(RegRoot::User, "Software\\Maps");
    key.setNumber("Count", 5);
    {
        const harness::FileSizeLimit limit(10);
        EXPECT_THROW(key.close(), FileError);
    }
    EXPECT_EQ(folder.read("user.settings"), sample);
    // The failed close() also drops the 5 from the key, which shows the stored value again.
    EXPECT_EQ(key.number("Count"), -12);
}

}  // namespace
}  // namespace platform
