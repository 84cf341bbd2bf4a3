// The whole life of a large table, through the front door and through the ordinals.
#include "platform/module.h"
#include "platform/text.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using testing::ElementsAre;

constexpr int rowCount = 100'000;

// Front calls the functions by name, Ordinals fetches them from the loaded module by number.
enum class Door { Front, Ordinals };

// The text has to be exactly what reading the row gives back, since readAll() compares the two.
// Names repeat every 40'000 rows, so rows 7, 40'007 and 80'007 are all "site 7", while the third
// field, -row, is unique. The remainder by 30'000 keeps the fourth value within a Smallint, and
// the last one, up to 10^14, needs more than 32 bits.
std::string textOfRow(int row) {
    return platform::formatted(
        "\"site %d\"\t%d.25\t%d\t%d\t\"%d0517\"\t\"%c\"\t%d.5\t\"0930%02d250\"\t\"2009051709%02d00250\"\t%d000000000",
        row % 40'000, row, -row, row % 30'000, 1900 + row % 200, "TF"[row % 2], row, row % 60, row % 60, row);
}

class LifeCycle : public TableFixture, public testing::WithParamInterface<Door> {
protected:
    // The named function also supplies the type for the ordinal's pointer. Nothing checks that the
    // two belong together, so a wrong number would call another function with these arguments.
    template <class Function>
    Function* bind(Function* frontDoor, int ordinal) const {
        return GetParam() == Door::Front ? frontDoor : module.proc<Function>(ordinal);
    }

    void create() {
        using enum FieldType;
        const TbxlFieldInfo fields[] = {makeFieldInfo("Site", Char, 12), makeFieldInfo("b", Decimal, 10, 2),
                                        makeFieldInfo("Key", Integer),   makeFieldInfo("d", Smallint),
                                        makeFieldInfo("e", Date),        makeFieldInfo("f", Logical),
                                        makeFieldInfo("g", Float),       makeFieldInfo("h", Time),
                                        makeFieldInfo("i", DateTime),    makeFieldInfo("j", LargeInt)};
        const TbxlCoordSys system = samples::coordSysOf();
        handle = bind(TbxlCreateTable, 106)(folder.path("sites.TAB").c_str(), fields, 10, &system, nativeKind);
        // This index exists before the first row and grows with every insert, while the one on
        // field 3 is built afterwards from all the rows. Both ways are tested by the searches
        // later.
        ASSERT_TRUE(bind(TbxlCreateFieldIndex, 104)(handle, 1));

        const auto insert = bind(TbxlInsertRow, 134);
        for (int row = 1; row <= rowCount; ++row) {
            const samples::Path ring = samples::rectangleRing(row, 0, row + 1, 1);
            // The remainder by 3 picks the object: 0 a point, 1 a polyline, 2 a region. The types
            // in readAll() follow the same order. Each object starts at x = row, so it can be told
            // which row it came from.
            const auto shape = row % 3 == 1 ? samples::Shape::polyline({ring}) : samples::Shape::region({ring});
            const TbxlObject point = samples::pointAt(row, 0);
            int inserted = 0;
            ASSERT_TRUE(insert(handle, textOfRow(row).c_str(), row % 3 == 0 ? &point : shape.object(), &inserted));
            ASSERT_EQ(inserted, row);
        }
        ASSERT_TRUE(bind(TbxlCreateFieldIndex, 104)(handle, 3));
        ASSERT_TRUE(bind(TbxlSetMetadataValue, 141)(handle, "\\Survey\\Year", "2009"));
        ASSERT_TRUE(bind(TbxlSaveMetadata, 146)(handle));
    }

    // The handle is replaced, so earlier copies of it are of no use. A failed assertion leaves
    // only this function, which is why the test wraps the call in ASSERT_NO_FATAL_FAILURE.
    void reopen(std::string_view name, int mode) {
        ASSERT_TRUE(bind(TbxlCloseTable, 102)(handle));
        handle = bind(TbxlOpenTable, 135)(folder.path(name).c_str(), mode);
        ASSERT_NE(handle, 0) << bind(TbxlGetLastError, 121)();
    }

    // Takes whatever is neither point nor polyline for a region, so the type has to be checked
    // first, as readAll() does.
    static TbxlPoint firstPointOf(const TbxlObject& object) {
        if (object.isPoint()) return object.point.position;
        return object.type == TbxlObjectType::Polyline ? object.polyline.points[0]
                                                       : object.region.sections[0].points[0];
    }

    void readAll() {
        constexpr TbxlObjectType types[] = {TbxlObjectType::Point, TbxlObjectType::Polyline, TbxlObjectType::Region};
        const auto read = bind(TbxlReadRow, 113);
        for (int row = 1; row <= rowCount; ++row) {
            char text[rowTextSize];
            TbxlObject object;
            ASSERT_TRUE(read(handle, row, text, &object));
            ASSERT_EQ(text, textOfRow(row));
            ASSERT_EQ(object.type, types[row % 3]);
            ASSERT_NEAR(firstPointOf(object).x, row, 1e-3);
        }
    }

    void checkStructure() {
        int fieldCount = 0;
        ASSERT_TRUE(bind(TbxlGetFieldCount, 125)(handle, &fieldCount));
        // TbxlGetFieldInfo is not told how long the array is, so the count must be certain before
        // it fills the ten entries.
        ASSERT_EQ(fieldCount, 10);
        TbxlFieldInfo fields[10];
        ASSERT_TRUE(bind(TbxlGetFieldInfo, 115)(handle, fields));
        EXPECT_STREQ(fields[2].name, "Key");
        EXPECT_EQ(fields[1].decimals, 2);
        for (int field = 0; field < fieldCount; ++field) {
            // Fields count from 0 here but from 1 in the index calls: 0 and 2 are the indexed
            // fields 1 and 3.
            EXPECT_EQ(fields[field].indexed != 0, field == 0 || field == 2) << field;
        }
        TbxlCoordSys system;
        ASSERT_TRUE(bind(TbxlGetTableCoordSys, 116)(handle, &system));
        EXPECT_EQ(system.projectionId, samples::coordSysOf().projectionId);
    }

    // Asks for the first match while the list is empty and for the next one after that. Any answer
    // but keyFound ends the search, so an error looks like the end of the matches.
    std::vector<int> find(int field, const char* key) {
        std::vector<int> rows;
        int row = 0;
        while (bind(TbxlFindByKey, 132)(handle, field, key, rows.empty() ? findFirst : findNext, &row) == keyFound) {
            rows.push_back(row);
        }
        return rows;
    }

    const platform::Module module = platform::loadModule("Tabrix");
    TbxlHandle handle = 0;
};

TEST_P(LifeCycle, ATableIsCreatedSearchedChangedRenamedAndDeleted) {
    ASSERT_NO_FATAL_FAILURE(create());
    ASSERT_NO_FATAL_FAILURE(reopen("sites.TAB", readMode));
    ASSERT_NO_FATAL_FAILURE(checkStructure());
    ASSERT_NO_FATAL_FAILURE(readAll());
    EXPECT_THAT(find(1, "site 7"), ElementsAre(7, 40'007, 80'007));
    EXPECT_THAT(find(3, "-99999"), ElementsAre(99'999));

    ASSERT_NO_FATAL_FAILURE(reopen("sites.TAB", updateMode));
    const TbxlObject point = samples::pointAt(-5, -5);
    // Row 40'007 takes over the values of row 99'999. It leaves "site 7" for "site 19999" and
    // shares the key -99999, so both indexes have to drop an old entry and add a new one. Its
    // region also becomes a point.
    ASSERT_TRUE(bind(TbxlUpdateRow, 143)(handle, 40'007, textOfRow(99'999).c_str(), &point));
    ASSERT_TRUE(bind(TbxlRenameTable, 138)(handle, "places.TAB"));
    ASSERT_NO_FATAL_FAILURE(reopen("places.TAB", readMode));
    EXPECT_THAT(find(1, "site 7"), ElementsAre(7, 80'007));
    EXPECT_THAT(find(3, "-99999"), ElementsAre(40'007, 99'999));

    int counts[4] = {};
    ASSERT_TRUE(bind(TbxlGetObjectCounts, 126)(handle, counts, counts + 1, counts + 2, counts + 3));
    // Created were 33'333 points, 33'334 polylines and 33'333 regions; the update moved one from
    // the regions to the points.
    EXPECT_THAT(counts, ElementsAre(33'334, 33'334, 33'332, 0));
    char year[8];
    ASSERT_TRUE(bind(TbxlGetMetadataValue, 123)(handle, "\\Survey\\Year", year, sizeof year));
    EXPECT_STREQ(year, "2009");

    ASSERT_NO_FATAL_FAILURE(reopen("places.TAB", updateMode));
    ASSERT_TRUE(bind(TbxlDeleteTable, 110)(handle));
    // Deleting takes all files of the table with it, indexes included, and makes the handle
    // invalid.
    EXPECT_THAT(folder.names(), ElementsAre());
    EXPECT_EQ(errorOf(bind(TbxlGetRowCount, 127)(handle, counts)), 644);
}

INSTANTIATE_TEST_SUITE_P(Doors, LifeCycle, testing::Values(Door::Front, Door::Ordinals));

}  // namespace
}  // namespace tabrix
