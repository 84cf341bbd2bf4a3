#include "gridfile/exports.h"
#include "gridfile/tests/grid_test.h"
#include "platform/path.h"

namespace gridfile {
namespace {

/// A copy of the library, bound by name as a foreign caller does, so that it can also be unloaded.
class BackDoor : public GridTest {
protected:
    BackDoor() {
        platform::copyFile(platform::findModule("VKGridApi").modulePath(), folder.path("Foreign.so"));
        library = platform::loadModule(folder.path("Foreign.so"));
    }

    platform::Module library;
};

#define BOUND(name) library.proc<decltype(::name)>(#name)

TEST_F(BackDoor, MakesQueriesAndRecoloursContinuousGrids) {
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        GridHeader* grid = nullptr;
        ASSERT_EQ(BOUND(luCreateGridStdCall)(&grid, table.c_str(), "", 0, 2, 0, 1, 3, 2, GridType::Continuous, storage,
                                             "hill"),
                  0U);
        grid->surface->zmin = 0.1;
        grid->surface->zmax = 9.7;
        float heights[] = {0.1F, 3.3F, 9.7F, 5.5F, 1.25F, 8};
        ASSERT_EQ(BOUND(luWriteGRDRow)(grid, 0, 0, 3, heights), 0U);
        ASSERT_EQ(BOUND(luWriteGRDBlockStdCall)(grid, 1, 0, 1, 3, heights + 3), 0U);
        ASSERT_EQ(BOUND(luFinishGridCreate)(grid), 0U);
        ASSERT_EQ(BOUND(luAddMetaDataStdCall)(table.c_str(), "\\Lu\\Method", "typed"), 0U);

        const std::intptr_t id = BOUND(luOpenGrid)(table.c_str(), 1);
        grid = BOUND(luGetGridHeaderFromID)(static_cast<GridId>(id));
        float back[6];
        ASSERT_EQ(BOUND(luReadGRCBlock)(grid, 0, 0, 2, 3, back), 0U);
        EXPECT_THAT(back,
                    testing::Pointwise(testing::FloatNear(static_cast<float>(grid->coding().step() / 2)), heights));
        PointStatus found{};
        double value = 0;
        const char* text = nullptr;
        EXPECT_EQ(BOUND(luGetGridValueStdCall)(0.5, 1, grid, &found, &value, &text), 0U);
        EXPECT_NEAR(value, 1.7, 1e-4);

        const double stop = 2;
        const std::int32_t blue = 0x0000FF;
        EXPECT_EQ(BOUND(QxSetInflections)(grid, 1, &stop, &blue), 0U);
        EXPECT_EQ(BOUND(luHillShadeGRDStdCall)(grid, 315, 45, 127, 30, nullptr), 0U);
        EXPECT_EQ(BOUND(luCloseGridStdCall)(id), 0U);

        const auto content = readGrid(table);
        EXPECT_THAT(content.header.stops(), ElementsAre(ColourInflection{2, 0, 0, 255}));
        EXPECT_EQ(content.header.flags, 0x60);
        EXPECT_EQ(content.metadataValue("\\Lu\\Method"), "typed");
    }
}

TEST_F(BackDoor, MakesQueriesAndRecoloursClassifiedGrids) {
    for (const int kind : {0, 2, 16, 18}) {
        const auto storage = static_cast<StorageKind>(kind);
        GridHeader* grid = nullptr;
        ASSERT_EQ(
            BOUND(luCreateGrid)(&grid, table.c_str(), "", 0, 1, 0, 1, 2, 2, GridType::Classified, storage, "land"), 0U);
        std::uint16_t row[2] = {};
        ASSERT_EQ(BOUND(luAddGRCDictItem)(grid, &row[1], "wood", 2.5, 0), 0U);
        ASSERT_EQ(BOUND(luWriteGRCRowStdCall)(grid, 0, 0, 2, row), 0U);
        ASSERT_EQ(BOUND(luWriteGRCNullRow)(grid, 1), 0U);
        ASSERT_EQ(BOUND(luFinishGridCreateStdCall)(grid), 0U);

        const std::intptr_t address = BOUND(luOpenGridStdCall)(table.c_str(), 0);
        grid = reinterpret_cast<GridHeader*>(address);
        PointStatus found{};
        double value = 0;
        const char* text = nullptr;
        char copied[16];
        EXPECT_EQ(BOUND(luGetGridValue)(1, 1, grid, &found, &value, &text), 0U);
        EXPECT_EQ(BOUND(VBDoubleCharPtrToStringStdCall)(&text, copied), 0U);
        EXPECT_EQ(value, hasNumericClasses(storage) ? 2.5 : 1);
        EXPECT_STREQ(copied, hasNumericClasses(storage) ? "" : "wood");
        QxGridProps props{};
        EXPECT_EQ(BOUND(VBGetGridPropsStdCall)(grid, &props), 0U);
        EXPECT_EQ(std::pair(props.storage, props.classCount), std::pair(kind, 1));
        EXPECT_EQ(BOUND(QxUpdateClassColor)(grid, 1, 0x010203), 0U);
        EXPECT_EQ(BOUND(luCloseGrid)(address), 0U);
        EXPECT_EQ(readGrid(table).entries.at(0).colour, (Rgb{1, 2, 3}));
    }
}

TEST_F(BackDoor, UnloadingWritesWhatIsDirtyAndDropsWhatIsUnfinished) {
    auto* grid = reinterpret_cast<GridHeader*>(BOUND(luOpenGrid)(values({{1, 2}, {3, 4}}).c_str(), 0));
    grid->setDescription("kept");
    grid->dirty = 1;
    ASSERT_EQ(
        BOUND(luCreateGrid)(&grid, folder.path("b.tab").c_str(), "", 0, 1, 0, 1, 2, 2, GridType::Continuous, {}, ""),
        0U);
    platform::freeModule(library);
    EXPECT_EQ(readGrid(table).header.description, "kept");
    EXPECT_THAT(folder.names(), ElementsAre("Foreign.so", "a.grd", "a.tab"));
}

TEST_F(BackDoor, SmallEntriesAnswer) {
    EXPECT_EQ(BOUND(luGetRevisionStdCall)(), 3.5);
    EXPECT_EQ(BOUND(luUpdateChecksum)(), 0U);
    double wide = 0;
    float narrow = 0;
    BOUND(QxDoubleToSingle)(0.1, &narrow);
    BOUND(QxSingleToDouble)(narrow, &wide);
    EXPECT_EQ(wide, double{0.1F});

    const std::intptr_t address = BOUND(luOpenGrid)(values({{1, 2}, {3, 4}}).c_str(), 0);
    const std::string before = folder.read("a.grd");
    EXPECT_EQ(BOUND(luAddChecksum)(reinterpret_cast<GridHeader*>(address)), 0U);
    EXPECT_EQ(folder.read("a.grd"), before + std::string(4, '\0'));
}

}  // namespace
}  // namespace gridfile
