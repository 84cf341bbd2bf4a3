/*
 * Tests the shell through its exports, as a caller would reach them: the forwarders with and
 * without the libraries behind them, the clamping block writer, and the registering of tools.
 * Function types come from the declarations in the headers, and the functions themselves from the
 * loaded modules. The tool tests read the registry back to see what a call left there.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <sstream>

#include "apishell/luApi.h"
#include "apishell/tests/export_names.h"
#include "gridfile/exports.h"
#include "harness/scratch.h"
#include "platform/module.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "spatial/exports.h"

#define CALL(module, name) (module).proc<decltype(::name)>(#name)

namespace apishell {
namespace {

using platform::loadModule;
using platform::Module;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

TEST(Forwarders, EachHasItsOperationBehindIt) {
    const Module shell = loadModule("luApi.dll");
    int count = 0;
    // Each listed name must exist both in the shell and in its library, because the shell's export
    // resolves even with nothing behind it.
    for (const auto& [library, names] :
         {std::pair("VKGridApi.dll", namesOfVKGridApi), {"vkSpatial.dll", namesOfVkSpatial}}) {
        const Module target = loadModule(library);
        std::istringstream words(names);
        for (std::string name; words >> name; ++count) {
            EXPECT_NE(shell.proc(name.c_str()), nullptr) << name;
            EXPECT_NE(target.proc(name.c_str()), nullptr) << name;
        }
    }
    EXPECT_EQ(count, 208);
    EXPECT_EQ(shell.proc("GetCharSetName"), nullptr);
    EXPECT_EQ(shell.moduleVersion(), "3, 5, 0, 31");
}

TEST(Forwarders, DoWithoutTheirLibrariesUntilThoseAppearBesideTheShell) {
    const harness::ScratchFolder folder;
    // The shell looks for its libraries in its own folder, so a lone copy finds none.
    platform::copyFile(platform::applicationFolder() + "luApi.so", folder.path("luApi.so"));
    Module shell = loadModule(folder.path("luApi.dll"));
    platform::setLastError(7);
    // The failure value depends on the export: unbound for a status, 0 for a count, id or pointer,
    // and a number of its own for luGetValueForPercentile.
    EXPECT_EQ(CALL(shell, luCloseGrid)(1), unbound);
    EXPECT_EQ(CALL(shell, luAreGridsJoinable)(nullptr, nullptr), 0u);
    EXPECT_EQ(CALL(shell, luAreGridsJoinableStdCall)(nullptr, nullptr), unbound);
    EXPECT_EQ(CALL(shell, luCheckForDiskSpace)(folder.path().c_str(), 1), 0);
    EXPECT_EQ(CALL(shell, luOpenGrid)("hills.grd", 0), 0);
    EXPECT_EQ(CALL(shell, luGetGridHeaderFromID)(1), nullptr);
    EXPECT_EQ(CALL(shell, luGetRevision)(), 0.0);
    EXPECT_EQ(CALL(shell, luGetValueForPercentile)(nullptr, 50), -3.4028234663852886e38);
    // The failed loads in between must not show in the caller's last error.
    EXPECT_EQ(platform::lastError(), 7u);

    std::filesystem::create_symlink(platform::applicationFolder() + "VKGridApi.so", folder.path("VKGridApi.so"));
    // The same forwarder answered 0 before; it must not have kept that failure.
    EXPECT_GT(CALL(shell, luGetRevision)(), 0.0);
    platform::freeModule(shell);
    // Freeing the shell also releases the grid library that it loaded.
    EXPECT_FALSE(platform::findModule("VKGridApi.dll"));
}

TEST(RowWriter, MovesValuesOntoTheRange) {
    const harness::ScratchFolder folder;
    const Module shell = loadModule("luApi.dll");
    gridfile::GridHeader* grid = nullptr;
    ASSERT_EQ(CALL(shell, luCreateGrid)(&grid, folder.path("a.tab").c_str(), "CoordSys NonEarth Units \"m\"", 0, 2, 0,
                                        1, 3, 2, gridfile::GridType::Continuous, gridfile::StorageKind::Codes16, ""),
              0u);
    grid->surface->zmin = -0.1;
    grid->surface->zmax = 0.1;
    const auto writeBlock = CALL(shell, luWriteGRDBlock);
    float values[] = {-5, 0.1f, 5, -2e37f, NAN, 0};
    // Columns 1 to 3 are asked of a grid that has 0 to 2; the next call is an empty block just
    // past the last row.
    EXPECT_EQ(writeBlock(grid, 0, 1, 2, 3, values), gridfile::status::outOfRange);
    EXPECT_EQ(writeBlock(grid, 2, 0, 0, 3, values), gridfile::status::outOfRange);
    EXPECT_EQ(writeBlock(nullptr, 0, 0, 2, 3, values), gridfile::status::invalidGrid);
    EXPECT_EQ(writeBlock(grid, 1, 0, 0, 0, values), 0u);
    // Neither the refused calls nor the empty one may touch the values.
    EXPECT_EQ(values[0], -5);

    // The low 16 bits of 0x70000 are 0, so this writes from row 0.
    EXPECT_EQ(writeBlock(grid, 0x70000, 0, 2, 3, values), 0u);
    EXPECT_THAT(values, ElementsAre(-0.1f, 0.1f, 0.1f, -1e37f, -1e37f, 0));
    std::uint16_t codes[6];
    ASSERT_EQ(CALL(shell, luGetRawNodeRows16)(grid, 0, 2, codes), 0u);
    // Code 0 is null and 1 to 65535 span the range, so the middle value 0 becomes 1 + 65534 / 2 =
    // 32768.
    EXPECT_THAT(codes, ElementsAre(1, 65535, 65535, 0, 0, 32768));
    EXPECT_EQ(CALL(shell, luCancelGridCreate)(grid), 0u);
}

struct Tools : testing::Test {
    int enter(const char* title, const char* location, int mode, const char* description = "grids") {
        return shell.proc<decltype(luRegisterTool)>("luRegisterTool")(title, description, location, nullptr, 1, version,
                                                                      mode);
    }
    int remove(const char* title) {
        return shell.proc<decltype(luUnRegisterTool)>("luUnRegisterTool")(title, "anywhere", version);
    }

    /// "title@location" of each entry.
    std::vector<std::string> listed(std::string key = "") const {
        if (key.empty()) key = R"(Software\Kestova\Kestova\Professional\)" + std::to_string(version) + "\\Tools";
        const auto tools = platform::RegKey::create(platform::RegRoot::User, key);
        std::vector<std::string> entries;
        for (const std::string& name : tools.subkeys()) {
            EXPECT_THAT(name, testing::MatchesRegex("[12][0-9]{4}"));
            const auto entry = tools.open(name);
            EXPECT_EQ(entry->number("Autoload"), 1);
            entries.push_back(*entry->text("Title") + "@" + *entry->text("Location"));
        }
        return entries;
    }

    // Shared by the tests, so that each gets a version, and with it a list of tools, of its own.
    static inline int nextVersion = 1000;
    int version = nextVersion++;
    Module shell = loadModule("luApi.dll");
};

TEST_F(Tools, TheModeDecidesWhatBecomesOfEntriesOfTheSameTitle) {
    // Locations are compared without regard to case, so "B" counts as already listed and four
    // calls leave three entries.
    for (const char* location : {"a", "b", "B", "c"}) EXPECT_EQ(enter("Grids", location, 0), 1);
    EXPECT_EQ(enter("Other", "a", 0), 1);
    EXPECT_THAT(listed(), UnorderedElementsAre("Grids@a", "Grids@b", "Grids@c", "Other@a"));

    EXPECT_EQ(enter("GRIDS", "z", registration::replaceAll, nullptr), 0);
    EXPECT_EQ(enter(nullptr, "z", 0), 0);
    EXPECT_EQ(listed().size(), 4u) << "a refused call removes nothing";

    // "B" matches the entry at "b", which stays in its old spelling, while those at "a" and "c"
    // go.
    EXPECT_EQ(enter("GRIDS", "B", registration::replaceOtherLocations), 1);
    EXPECT_THAT(listed(), UnorderedElementsAre("Grids@b", "Other@a"));
    // Here even the entry at the same location goes, so the new spelling appears.
    EXPECT_EQ(enter("GRIDS", "B", registration::replaceAll), 1);
    EXPECT_THAT(listed(), UnorderedElementsAre("GRIDS@B", "Other@a"));
    EXPECT_EQ(remove("grids"), 0);
    EXPECT_THAT(listed(), ElementsAre("Other@a"));
}

TEST_F(Tools, EntriesWithCutTitlesOrAHomeOfTheirOwnAreFoundAgain) {
    auto common = platform::RegKey::create(platform::RegRoot::Machine, R"(Software\Kestova\Kestova\Common)");
    common.setText("ToolsHome", "Home\\Tools");
    const std::string title(200, 't');
    // The second round must recognise the title although only its first 128 characters are stored;
    // otherwise there would be two entries.
    for (int round = 0; round < 2; ++round) EXPECT_EQ(enter(title.c_str(), "a", 0), 1);
    EXPECT_THAT(listed("Home\\Tools"), ElementsAre(title.substr(0, 128) + "@a"));
    remove(title.c_str());
    EXPECT_THAT(listed("Home\\Tools"), ElementsAre());
    // The setting would otherwise redirect the lists of later tests.
    common.deleteValue("ToolsHome");
}

}  // namespace
}  // namespace apishell
