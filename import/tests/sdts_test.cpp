#include "import/readers/sdts_module.h"
#include "import/tests/import_test.h"
#include "import/tests/sample_transfer.h"

namespace gridimport {
namespace {

using namespace samplefiles;

class Sdts : public ImportTest {
protected:
    LuErrorCode describe(const Modules& modules) {
        inputPath = writeModules(input.path("7001"), modules);
        return describeAgain();
    }
    testgrids::GridContent imported(const Transfer& transfer) {
        EXPECT_EQ(describe(transfer.modules()), 0U);
        return ImportTest::imported();
    }
    /// All subfields of a module's one field, as "label=bytes".
    std::vector<std::string> subfieldsOf(const std::string& labels, const std::string& formats,
                                         const std::string& data) {
        const SdtsModule module(input.write("a.ddf", module8211({"TEST", "Test", labels, formats}, {data})));
        std::vector<std::string> found;
        iso8211::SubfieldCursor cursor(*CollectModuleFields(module, "TEST").front());
        for (iso8211::Subfield subfield; cursor.next(subfield);) {
            found.push_back(std::string(subfield.label) + '=' + std::string(subfield.bytes));
        }
        return found;
    }
};

Modules withModule(const std::string& code, const std::function<std::string(std::string)>& change) {
    Modules modules = Transfer{}.modules();
    modules[code] = change(modules[code]);
    return modules;
}

Modules withText(const std::string& code, std::string_view from, std::string_view to) {
    return withModule(code, [=](std::string module) { return replaced(std::move(module), from, to); });
}

TEST_F(Sdts, Transfer) {
    for (const Transfer& transfer :
         {Transfer{}, Transfer{.referenceField = "Internal Spacial Reference"}, Transfer{.oneDirectory = true}}) {
        heard = {};
        const auto grid = imported(transfer);
        EXPECT_THAT(describedCodes(), ElementsAre(2, 0, 0, 7));
        EXPECT_EQ(grid.lattice, (Lattice{500010, 500070, 4000020, 4000050, 3, 2}));
        EXPECT_EQ(grid.header.coordSys, R"(CoordSys Earth Projection 8, 74, "m", -81, 0, 0.9996, 500000, 0)");
        EXPECT_EQ(grid.header.zUnits, "metres");
        EXPECT_EQ(grid.header.zmax, 100);
        expectValues(grid, {{1, 2, 3}, {4, null, 6}});
        EXPECT_THAT(heard.texts, ElementsAre("Writing out..."));
    }
}

TEST_F(Sdts, TheRasterLiesWhereItSaysNotWhereTheDomainWouldPutIt) {
    const auto withOrigin = [](const Transfer& transfer, const std::string& x, const std::string& y) {
        Modules modules = transfer.modules();
        modules["RSDF"] = module8211({"SADR", "Spatial Address", "X!Y", "(2R)"}, {units({x, y})});
        return modules;
    };
    const Lattice nodes{500010, 500070, 4000020, 4000050, 3, 2};
    const Transfer aMillimetreMore{.corners = {"500005", "4000015", "500100.001", "4000080.001"}};
    for (const Modules& modules : {withOrigin(aMillimetreMore, "500010.0", "4000050.0"), withOrigin({}, "", "north"),
                                   withOrigin({}, "50001000", "400005000")}) {
        ASSERT_EQ(describe(modules), 0U);
        const auto grid = ImportTest::imported();
        EXPECT_EQ(grid.lattice, nodes);
        expectValues(grid, {{1, 2, 3}, {4, null, 6}});
    }
}

TEST_F(Sdts, AllTenFormats) {
    const std::vector<std::pair<std::string, float>> cases{
        {"BI8", -100},    {"BI16", -30000},  {"BI24", -8000000}, {"BI32", -2e9F}, {"BUI8", 200},
        {"BUI16", 60000}, {"BUI24", 1.6e7F}, {"BUI32", 4e9F},    {"BFP32", -0.5}, {"BFP64", 1234.5}};
    for (const auto& [format, far] : cases) {
        SCOPED_TRACE(format);
        // 30 is also the field terminator.
        const Transfer transfer{.domain = {{"VALUE", "99"}, {"VALUE", "7"}, {"VALUE", "8"}},
                                .format = format,
                                .rows = {{far, 99, 30}, {7, 8, 31}}};
        expectValues(imported(transfer), {{far, null, 30}, {null, null, 31}});
    }
}

TEST_F(Sdts, TheToldRangeCountsWhenItIsOne) {
    expectValues(imported({.domain = {{"MIN", "2"}, {"MAX", "4.5"}}}), {{null, 2, 3}, {4, null, null}});
    expectValues(imported({.domain = {{"MIN", "5"}, {"MAX", "5"}}}), {{1, 2, 3}, {4, 99, 6}});
}

TEST_F(Sdts, UnitsAndDatums) {
    const std::vector<std::tuple<std::string, std::string, int, std::string, std::string>> cases{
        {"Feet", "NAS", 3, "feet", "8, 62,"},
        {"DECIMETERS", "WGC", 65, "DECIMETERS", "8, 103,"},
        {"", "", 65, "", "8, 104,"}};
    for (const auto& [unit, datum, code, name, clause] : cases) {
        const auto grid = imported({.datum = datum, .unit = unit});
        EXPECT_EQ(static_cast<int>(grid.header.valueKind), code);
        EXPECT_EQ(grid.header.zUnits, name);
        EXPECT_THAT(grid.header.coordSys, testing::HasSubstr(clause));
    }
}

TEST_F(Sdts, RowsTooLongForALeader) {
    const std::vector<double> row(13000, 5);
    const auto grid = imported({.corners = {"0", "0", "389970", "30"}, .format = "BFP64", .rows = {row, row}});
    expectValuesOf(grid, [](int, int) { return 5; });
}

TEST_F(Sdts, AnyFileOfTheFolderSelectsTheTransferButAModuleItsOwn) {
    writeModules(input.path("7001"), Transfer{}.modules());
    writeModules(input.path("7002"), Transfer{.zone = "18"}.modules());
    platform::renameFile(input.path("7001XREF.DDF"), input.path("7001xref.ddf"));
    inputPath = input.path("7002CEL0.DDF");
    ASSERT_EQ(describeAgain(), 0U);
    EXPECT_THAT(info.coordSys, testing::HasSubstr("-75"));

    const std::string archive = input.write("hills.tar.gz", "packed");
    ASSERT_EQ(luImportVarA(importMode, nullptr, archive.c_str(), "", nullptr, nullptr), 0U);
    EXPECT_THAT(testgrids::readGrid(input.path("hills.grd")).header.coordSys, testing::HasSubstr("-81"));
}

TEST_F(Sdts, OnePrefixMayBeginAnother) {
    const std::vector<std::pair<std::string, std::string>> meridians{
        {writeModules(input.path("dem1"), Transfer{}.modules()), "-81"},
        {writeModules(input.path("dem10"), Transfer{.zone = "18"}.modules()), "-75"},
        {writeModules(input.path("dem1x"), Transfer{.zone = "19"}.modules()), "-69"}};
    for (const auto& [path, meridian] : meridians) {
        inputPath = path;
        ASSERT_EQ(describeAgain(), 0U);
        EXPECT_THAT(info.coordSys, testing::HasSubstr(meridian)) << path;
    }
}

TEST_F(Sdts, WithoutAllModulesTheBlockStaysAsItWas) {
    reader = ImportSdtsArchive;
    Modules modules = Transfer{}.modules();
    modules.erase("CEL0");
    info.typeId = 77;
    EXPECT_EQ(describe(modules), 0x08000200U);
    EXPECT_EQ(+info.typeId, 77U);
}

TEST_F(Sdts, ADamagedFileOfAnotherFormatBesideItIsNotTakenForIt) {
    writeModules(input.path("7001"), Transfer{}.modules());
    expectRefusals({{"DTED with a lost sentinel", patched(Dted{}.bytes(), 3429, "x"), 0x98000201},
                    {"DEM without an extent", patched(Dem::onUtm().bytes(), 1024 + 13, "?"), 0x4201}});
    ASSERT_EQ(ImportTest::describe(gscText), 0U);
    EXPECT_EQ(luImport(importMode, &info, inputPath.c_str(), output.path("none/x.tab").c_str(), nullptr, nullptr),
              0x28000102U);
}

TEST_F(Sdts, Refusals) {
    reader = ImportSdtsArchive;
    const auto cutBy = [](std::size_t bytes) {
        return [=](std::string text) { return text.erase(text.size() - bytes); };
    };
    const std::vector<std::tuple<const char*, Modules, LuErrorCode>> cases{
        {"name in capitals", withText("IDEN", "Identification", "IDENTIFICATION"), 0x00002200},
        {"endless module", withModule("IDEN", [](std::string text) { return text.append(5 << 20, '^'); }), 0x00002200},
        {"no NCOL", withText("LDEF", "NCOL", "NCOX"), 0x00002200},
        {"domain cut short", withModule("SPDM", cutBy(3)), 0xC0002200},
        {"corner that is no number", Transfer{.corners = {"1", "x"}}.modules(), 0xC0002200},
        {"no YHRS", withText("IREF", "YHRS", "ZHRS"), 0xC4002200},
        {"resolution 0", Transfer{.resolution = "0"}.modules(), 0xC4002200},
        {"no zone", Transfer{.zone = ""}.modules(), 0xC8002200},
        {"zone 61", Transfer{.zone = "61"}.modules(), 0xC8002200},
        {"no entry", Transfer{.domain = {}}.modules(), 0xCC002200},
        {"unknown entry", Transfer{.domain = {{"MEAN", "1"}}}.modules(), 0xCC002200},
        {"too many columns", Transfer{.resolution = "0.001"}.modules(), 0x201},
        {"unknown format", withText("DDSH", "BI16", "BI12"), 0x80000000},
        {"other width than the format's", withText("DDSH", "BI16", "BI32"), 0xD0000201},
        {"far more cells than bytes", Transfer{.resolution = "0.002"}.modules(), 0xD0000201},
        {"short row", Transfer{.rows = {{1, 2, 3}, {4, 5}}}.modules(), 0xD0000201},
        {"long row", Transfer{.rows = {{1, 2, 3, 4}, {4, 5, 6}}}.modules(), 0xD0000201},
        {"a row missing", Transfer{.rows = {{1, 2, 3}}}.modules(), 0xD0000201},
        {"a row too many", Transfer{.rows = {{1, 2, 3}, {1, 2, 3}, {1, 2, 3}}}.modules(), 0xD0000201},
        {"cells cut short", withModule("CEL0", cutBy(3)), 0xD0000103},
        {"field outside its record", withText("CEL0", "CVLS000007000007", "CVLS000007900007"), 0xD0000103},
    };
    for (const auto& [what, modules, code] : cases) {
        const LuErrorCode described = describe(modules);
        EXPECT_EQ(described != 0 ? described : import(), code) << what;
        EXPECT_THAT(output.names(), IsEmpty()) << what;
    }
}

TEST_F(Sdts, FormatControls) {
    EXPECT_THAT(subfieldsOf("A!B!C!D", "(A(2),2(I(1)),R)", "ab123.5"), ElementsAre("A=ab", "B=1", "C=2", "D=3.5"));
    EXPECT_THAT(subfieldsOf("N\\\\!*X!Y", "(A,I(,),I(;))",
                            "n\x1F"
                            "1,2;3,4;"),
                ElementsAre("N\\\\=n", "X=1", "Y=2", "X=3", "Y=4"));
    EXPECT_THAT(subfieldsOf("A!B", "(2A)", units({"a", ""})), ElementsAre("A=a", "B="));
    EXPECT_THAT(subfieldsOf("*V", "(999999999(999999999A(1)))", "ab"), ElementsAre("V=a", "V=b"));
    for (const std::string& malformed :
         {std::string("(Q)"), std::string("(B(12))"), std::string("(A(0))"), std::string(5000, '(')}) {
        EXPECT_THAT(subfieldsOf("A", malformed, "ab"), IsEmpty()) << malformed;
    }
}

TEST_F(Sdts, Lookups) {
    writeModules(input.path("7001"), Transfer{}.modules());
    const SdtsModule identification(input.path("7001IDEN.DDF"));
    const iso8211::Subfield id = GetModuleSubfield(identification, "Identification", "DAID");
    EXPECT_EQ(id.text(), "7.5 MINUTE DEM");
    EXPECT_EQ(id.number(), std::nullopt);
    EXPECT_EQ(FindFieldSubfield(identification.fields().back(), "NONE").text(), std::nullopt);
    EXPECT_EQ(CollectModuleSubfields(SdtsModule(input.path("7001SPDM.DDF")), "Domain Spatial Address", "X").size(), 3U);

    const auto fails = [](const std::string& text) {
        return testing::ThrowsMessage<sio_Exception>(testing::StrEq(text));
    };
    EXPECT_THAT([&] { GetModuleSubfield(identification, "Identification", "Z"); },
                fails("Field Identification does not contain a subfield Z"));
    EXPECT_THAT([&] { CollectModuleSubfields(identification, "Identification", "Z"); },
                fails("Field Identification is not found in the file " + identification.path()));
    EXPECT_THAT([&] { CollectModuleFields(identification, "DDOM"); },
                fails("No subfields DDOM are found in the file " + identification.path()));
    EXPECT_THAT([&] { SdtsModule(input.path("none")); }, fails("Couldn't open file " + input.path("none")));
}

}  // namespace
}  // namespace gridimport
