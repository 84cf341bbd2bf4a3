// The registry, output names, and what all readers promise alike.
#include <random>

#include "import/tests/hostile_input.h"
#include "import/tests/import_test.h"
#include "import/tests/sample_transfer.h"
#include "platform/module.h"
#include "platform/path.h"

namespace gridimport {
namespace {

using namespace samplefiles;

struct Sample {
    ImportReader reader;
    std::string bytes;
    LuErrorCode cancelAtFirst;
    LuErrorCode cancelAtLast;
};

class EveryReader : public ImportTest {
protected:
    EveryReader() {
        inputName = "nm17.dat";
        installKvgHandler(2);
    }

    /// Runs `check` with each sample described and an empty output folder.
    void forEachSample(const std::function<void(const Sample&)>& check) {
        for (const Sample& sample : samples) {
            if (sample.reader == ImportSdtsArchive) writeModules(input.path("7001"), Transfer{}.modules());
            reader = sample.reader;
            heard = {};
            ASSERT_EQ(describe(sample.bytes), 0U);
            SCOPED_TRACE(luGetImpTypeName(static_cast<int>(info.typeId)));
            check(sample);
            for (const std::string& name : output.names()) platform::removeFile(output.path(name));
        }
    }

    std::map<std::string, std::string> outputFiles() const {
        std::map<std::string, std::string> files;
        for (const std::string& name : output.names()) files[name] = output.read(name);
        return files;
    }

    const std::vector<Sample> samples{
        {ImportUsgsDem, Dem{}.bytes(), 0x100, 0x100},    {ImportAsciiGrid, asciiGrid, 0x100, 0x100},
        {ImportAsciiGrid, asciiClasses, 0x100, 0x100},   {ImportCrc500, Crc{}.bytes(), 0x80000100, 0x80000100},
        {ImportDted, Dted{}.bytes(), 0x100, 0x98000100}, {ImportGeosoftGrid, Geosoft{}.bytes(), 0x100, 0x100},
        {ImportGscText, gscText, 0x100, 0x100},          {ImportKvgGrid, kvgGrid, 0x100, 0x100},
        {ImportMonaText, monaText, 0x100, 0x100},        {ImportOsNtfDtm, Ntf{}.bytes(), 0x10000100, 0x10000100},
        {ImportSwedishGrid, swedishText, 0x100, 0x100},  {ImportSdtsArchive, "archive", 0xD0000100, 0xD0000100}};
};

TEST_F(EveryReader, LeavesOtherFormatsToTheNext) {
    for (const Sample& file : samples) {
        for (const Sample& other : samples) {
            if (other.reader == file.reader) continue;
            reader = other.reader;
            const std::uint32_t number = gridfile::messageNumber(describe(file.bytes));
            const bool belowGeosoftHeader = reader == ImportGeosoftGrid && file.bytes.size() < 512;
            EXPECT_EQ(number, belowGeosoftHeader ? 0x103U : 0x200U)
                << &file - &samples[0] << " to " << &other - &samples[0];
        }
    }
}

TEST_F(EveryReader, ACancelAtAnyPointLeavesTheOldGrid) {
    forEachSample([&](const Sample& sample) {
        ASSERT_EQ(import(), 0U);
        const auto before = outputFiles();
        const std::size_t reports = heard.percentages.size();
        platform::copyText(info.description, "changed");
        for (const std::size_t answers : {std::size_t{0}, std::size_t{1}, reports * 3 / 4, reports - 1}) {
            heard = {.answersBeforeCancel = answers};
            const LuErrorCode result = import();
            // A slow run repeats percentages, so this one may be over sooner.
            if (heard.percentages.size() <= answers) return;
            EXPECT_EQ(result, answers <= 1 ? sample.cancelAtFirst : sample.cancelAtLast) << answers;
            EXPECT_EQ(outputFiles(), before) << answers;
        }
    });
}

TEST_F(EveryReader, AFullDiskIsAFailureAndLeavesTheOldGrid) {
    forEachSample([&](const Sample&) {
        ASSERT_EQ(import(), 0U);
        const auto before = outputFiles();
        const std::size_t gridSize = before.begin()->second.size();
        for (const std::size_t room : {std::size_t{100}, gridSize - 1}) {
            {
                const harness::FileSizeLimit limit(room);
                EXPECT_THAT(gridfile::messageNumber(import()), testing::AnyOf(0x106, 0x109, 0x202));
            }
            EXPECT_EQ(outputFiles(), before) << room;
        }
    });
}

TEST_F(EveryReader, TakesTheTypedDescription) {
    forEachSample([&](const Sample&) {
        platform::copyText(info.description, "typed");
        EXPECT_EQ(imported().header.description, "typed");
        info.suppliedMask &= ~item::description;
        EXPECT_NE(imported().header.description, "typed");
    });
}

TEST(HostileInput, SeedsImportAndDamagedOnesDoNoHarm) {
    std::mt19937 random(16);
    for (const hostile::Target& target : hostile::targets()) {
        hostile::Trial trial(target);
        for (const std::string& seed : target.seeds) {
            ASSERT_EQ(trial.faultWith(seed), "") << target.name;
            ASSERT_EQ(trial.result(), 0U) << target.name;
            for (int round = 0; round < 40; ++round) {
                const std::size_t at = random() % seed.size();
                EXPECT_EQ(trial.faultWith(seed.substr(0, at)), "") << target.name << " cut at " << at;
                const std::string damage(1, "9-0 \xFF"[round % 5]);
                EXPECT_EQ(trial.faultWith(patched(seed, at + 1, damage)), "") << target.name << " changed at " << at;
            }
        }
    }
}

TEST(Registry, Types) {
    std::vector<int> ids(luGetImpTypeCnt());
    EXPECT_EQ(luGetImpTypes(ids.data()), 0);
    EXPECT_THAT(ids, ElementsAre(1, 8, 4, 7, 3, 6, 9, 12, 11, 5, 2));
    EXPECT_STREQ(luGetImpTypeName(12), "Kestova KVG");
    EXPECT_EQ(luGetImpTypeName(10), nullptr);

    const ImportReader* readers = nullptr;
    const std::size_t count = GetImpFns(&readers);
    EXPECT_THAT(std::vector(readers, readers + count),
                ElementsAre(ImportUsgsDem, ImportAsciiGrid, ImportCrc500, ImportDted, ImportGeosoftGrid, ImportGscText,
                            ImportKvgGrid, ImportMonaText, ImportOsNtfDtm, ImportSdtsArchive));
}

using Walk = ImportTest;

TEST_F(Walk, UnknownAndMissingFiles) {
    info.typeId = 77;
    EXPECT_EQ(describe("just some words"), 0x08000200U);
    EXPECT_EQ(+info.typeId, 0U);
    inputPath = input.path("missing");
    EXPECT_EQ(describeAgain(), 0x102U);
    EXPECT_EQ(luImport(describeMode, nullptr, nullptr, nullptr, nullptr, nullptr), 0x102U);
}

std::string calls;

/// Answers with the number in the file's name, throws for 1, and leaves other files as the readers before it did.
template <char Letter>
LuErrorCode foreignReader(std::uint16_t, IMPORTINFO*, const char* path, const char*, ImportCallback, void*) {
    if (!platform::hasExtension(path, ".foreign")) return 0x08000200;
    calls += Letter;
    const auto code = static_cast<LuErrorCode>(std::stoul(platform::fileNameOf(path), nullptr, 16));
    if (code == 1) throw std::runtime_error("failed");
    return code;
}

TEST_F(Walk, AddedReadersGoByTheirCodes) {
    for (const ImportReader added : {foreignReader<'a'>, foreignReader<'b'>, foreignReader<'a'>}) {
        EXPECT_EQ(luAddImportFn(added), 1);
    }
    const std::vector<std::tuple<LuErrorCode, const char*, LuErrorCode>> cases{
        {0, "a", 0},         {0x4000, "a", 0x4000}, {0x100, "a", 0x100},  {0x5201, "a", 0x5201},
        {0x202, "a", 0x202}, {0x200, "ab", 0x200},  {0x105, "ab", 0x105}, {1, "a", 0x08000200}};
    for (const auto& [answer, asked, result] : cases) {
        calls.clear();
        inputName = platform::formatted("%X.foreign", answer);
        EXPECT_EQ(describe("x"), result);
        EXPECT_EQ(calls, asked);
    }
}

TEST_F(Walk, ThroughTheBackDoor) {
    const platform::Module library = platform::loadModule("luimp.dll");
    for (const char* name : {"luImport", "luImportVarAStdCall", "luGetImpTypeCnt", "luGetImpTypes", "luGetImpTypeName",
                             "GetImpFns", "luAddImportFn", "GetName"}) {
        EXPECT_NE(library.proc(name), nullptr) << name;
    }
    auto* run = library.proc<decltype(luImportVarA)>("luImportVarA");
    const std::string path = input.write("Hills.DT1", Dted{}.bytes());
    calls.clear();
    const auto note = [](const char* text) { return static_cast<int>((calls += text).size()); };
    EXPECT_EQ(
        run(importMode, nullptr, path.c_str(), "", [](int percent) { return percent < 50 ? 1 : 0; }, note), 0x100U);
    EXPECT_EQ(calls, "Reading DTED file Hills.DT1");
    EXPECT_EQ(run(importMode, nullptr, path.c_str(), "", nullptr, nullptr), 0U);
    EXPECT_THAT(input.names(), ElementsAre("Hills.DT1", "Hills.grd", "Hills.tab"));
}

TEST_F(Walk, ClassesAvoidTheTableOfAContinuousGrid) {
    testgrids::makeGrid(input.path("soil.tab"), {{1, 2}, {3, 4}});
    const std::string path = input.write("soil.txt", asciiClasses);
    ASSERT_EQ(luImportVarA(importMode, nullptr, path.c_str(), "", nullptr, nullptr), 0U);
    EXPECT_THAT(input.names(), ElementsAre("soil-lu.grc", "soil-lu.tab", "soil.grd", "soil.tab", "soil.txt"));
}

TEST(OutputNames, GetName) {
    const harness::ScratchFolder folder;
    testgrids::makeGrid(folder.path("grid.tab"), {{1, 2}, {3, 4}});
    for (const char* name : {"points.tab", "both.TAB", "both-lu.tab", "sub/keep"}) folder.write(name, "!table\r\n");
    folder.write("foreign.grd", "DSAA");
    const char* const endings[] = {".dem", ".tar.gz"};
    const std::vector<std::tuple<const char*, const char*, std::uint32_t, const char*, int>> cases{
        {"a.dem", "points.TAB", 1, "points", 1},
        {"a.dem", "b.grd", 1, "b", 1},
        {"a.dem", "b.grd", 2, "b.grd", 1},
        {"a.dem", "b.xyz", 1, "b.xyz", 1},
        {"a.dem", "sub", 1, "sub/a", 1},
        {"a.dem", "new/", 1, "new/a", 1},
        {"A.DEM", nullptr, 1, "A", 1},
        {"a.TAR.gz", nullptr, 1, "a", 1},
        {"a.ntf", nullptr, 1, "a.ntf", 1},
        {"grid.dem", nullptr, 1, "grid", 1},
        {"grid.dem", nullptr, 2, "grid-lu", 1},
        {"points.dem", nullptr, 1, "points-lu", 1},
        {"both.dem", nullptr, 1, "both-lu", 0},
        {"foreign.dem", nullptr, 1, "foreign-lu", 1},
        {"foreign.dem", nullptr, 2, "foreign", 1}};
    for (const auto& [input, output, gridKind, base, isFree] : cases) {
        const char* result = nullptr;
        const std::string outputPath = output != nullptr ? folder.path(output) : "";
        EXPECT_EQ(GetName(folder.path(input).c_str(), outputPath.c_str(), endings, 2, &result, gridKind), isFree);
        EXPECT_EQ(result, folder.path(base));
    }
}

}  // namespace
}  // namespace gridimport
