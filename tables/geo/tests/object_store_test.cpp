/*
 * Tests the store that keeps map objects by row number in t.MAP, a file of checksummed records,
 * with t.ID as an index to them. The fixture creates an empty store and opens it for update; tests
 * change it, open it again and compare content() with the expected objects. Many rewrite the files
 * between openings, to show that the map alone is enough to recover the objects and that a wrong
 * index does no harm. Others limit the file size, open several stores at once or search on many
 * threads.
 */
#include "tables/geo/store/object_store.h"

#include <sys/resource.h>

#include <map>
#include <random>

#include "harness/scratch.h"
#include "platform/bytes.h"
#include "platform/file.h"
#include "platform/parallel.h"
#include "platform/path.h"
#include "tables/geo/store/crc32.h"
#include "tables/geo/store/map_format.h"
#include "tables/geo/tests/geo_fixtures.h"
#include "tables/tests/error_of.h"

namespace tabrix::geo {
namespace {

using testing::ElementsAre;
using Objects = std::map<int, MapObject>;

std::uint32_t crcOf(std::string_view bytes) {
    return crc32({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
}

// The points run from (0, y) to (pointCount - 1, y). The count sets how large the record gets, and
// y tells one line from another.
MapObject longLine(int pointCount, int y) {
    std::vector<IntPoint> points;
    for (int x = 0; x < pointCount; ++x) points.push_back({x, y});
    return shapeOf(ObjectType::Polyline, {points});
}

class Store : public StartedLibrary {
protected:
    void SetUp() override {
        CreateObjectStore(store, tab, plane());
        OpenObjectStore(store, StoreMode::Update);
    }

    void insert(const Objects& objects) {
        for (const auto& [row, object] : objects) InsertStoreObject(store, object, row);
    }

    /// Leaves the files as they are, as a crash does.
    void reopen(StoreMode mode, int rowCount = anyRowCount) {
        AttachObjectStore(store, tab, rowCount);
        OpenObjectStore(store, mode);
    }

    // Only rows that hold an object are collected, so an unexpected one makes a comparison fail
    // too. Rows past rowCount aren't looked at. One MapObject serves all reads, so leftovers of an
    // earlier row would show.
    Objects content(int rowCount = 10) {
        Objects objects;
        MapObject object;
        for (int row = 1; row <= rowCount; ++row) {
            const ObjectRead result = ReadStoreObject(reader, store, row, object);
            EXPECT_NE(result, ObjectRead::Damaged) << "row " << row;
            if (result == ObjectRead::Read) objects[row] = object;
        }
        return objects;
    }

    const Objects three{{1, pointOf(1, 2)},
                        {2, shapeOf(ObjectType::Polyline, {{{0, 0}, {9, 9}}, {{5, 5}, {6, 7}, {-3, 8}}})},
                        {4, shapeOf(ObjectType::Region, {square(0, 100), square(10, 20)})}};
    const harness::ScratchFolder folder;
    const std::string tab = folder.path("t.TAB");
    ObjectStore store;
    ObjectReadContext reader;
};

TEST_F(Store, KeepsObjectsSystemCountsAndExtent) {
    insert(three);
    EXPECT_EQ(content(), three);
    FinishObjectStore(store);
    EXPECT_EQ(GetRecordKind(store), StoreKind::None);
    EXPECT_THAT(folder.names(), ElementsAre("t.ID", "t.MAP"));

    reopen(StoreMode::Update);
    EXPECT_EQ(content(), three);
    EXPECT_TRUE(AreCoordSysIdentical(GetStoreCoordSys(store), plane()));
    // The -3 comes from the polyline, the 100 from the region. Once a point replaces the region,
    // the extent must shrink to (9, 9).
    EXPECT_EQ(GetStoreExtent(store), (IntRect{-3, 0, 100, 100}));

    ReplaceStoreObject(store, pointOf(7, 7), 4);
    // Row 3 is empty and row 99 was never used; deleting either does nothing.
    DeleteStoreObject(store, 3);
    DeleteStoreObject(store, 99);
    EXPECT_EQ(GetStoreExtent(store), (IntRect{-3, 0, 9, 9}));
    EXPECT_THAT((std::array{GetPointObjectCount(store), GetLineObjectCount(store), GetRegionObjectCount(store),
                            GetTextObjectCount(store)}),
                ElementsAre(2, 1, 0, 0));
    EXPECT_EQ(errorOf([&] { InsertStoreObject(store, pointOf(0, 0), 0); }), error::badArgument);
}

TEST_F(Store, WritesExactBytes) {
    EXPECT_EQ(crcOf("123456789"), 0xCBF43926);
    EXPECT_EQ(crcOf("The quick brown fox jumps over the lazy dog"), 0x414FA339U);
    insert({{2, pointOf(1, -2)}});
    FinishObjectStore(store);
    const auto words = [](const std::string& file, std::size_t offset, std::size_t count) {
        std::vector<std::int32_t> values;
        for (std::size_t i = 0; i < count; ++i) values.push_back(platform::get<std::int32_t>(&file[offset + 4 * i]));
        return values;
    };

    const std::string map = folder.read("t.MAP");
    const TbxlCoordSys system = recordOf(plane());
    ASSERT_EQ(map.size(), 568U);
    EXPECT_EQ(map.substr(0, 8), "TBXLMAP1");
    EXPECT_THAT(words(map, 8, 2), ElementsAre(512, 1));
    EXPECT_EQ(map.substr(32, 288), std::string(reinterpret_cast<const char*>(&system), 288));
    EXPECT_EQ(platform::get32(&map[508]), crcOf(map.substr(0, 508)));
    EXPECT_EQ(platform::get32(&map[512]), crcOf(map.substr(516)));
    // After the checksum come body length, row, type and bounds, which complete a head of 32
    // bytes; the body of 24 begins with the point. With the header of 512 that makes 568.
    EXPECT_THAT(words(map, 516, 13), ElementsAre(24, 2, 1, 1, -2, 1, -2, 1, -2, 34 << 8, 5 << 24, 0, 0));

    const std::string id = folder.read("t.ID");
    ASSERT_EQ(id.size(), 192U);
    EXPECT_EQ(id.substr(0, 8), "TBXLIDX1");
    EXPECT_THAT(words(id, 8, 2), ElementsAre(1, 2));
    EXPECT_EQ(id.substr(16, 8), map.substr(16, 8));
    EXPECT_THAT(words(id, 24, 12), ElementsAre(568, 0, 0, 0, 1, 0, 0, 0, 1, -2, 1, -2));
    EXPECT_EQ(platform::get32(&id[124]), crcOf(id.substr(0, 124) + id.substr(128)));
    // Each row takes 32 bytes after a header of 128. Row 1 has no object and stays zero; row 2
    // gives the record's offset 512 in eight bytes, its bounds, body length and type.
    EXPECT_THAT(words(id, 128, 16), ElementsAre(0, 0, 0, 0, 0, 0, 0, 0, 512, 0, 1, -2, 1, -2, 24, 1));
}

TEST_F(Store, SurvivesACutAtAnyByteWithAnyIndex) {
    const std::string firstIndex = folder.read("t.ID");
    // Maps a length of t.MAP to the content at that length; 512 bytes are the header alone.
    std::map<std::size_t, Objects> stateAt{{512, {}}};
    for (const auto& [row, object] : std::vector<std::pair<int, MapObject>>{
             {1, three.at(1)}, {2, three.at(2)}, {1, three.at(4)}, {2, MapObject()}, {3, three.at(1)}}) {
        InsertStoreObject(store, object, row);
        CloseObjectStore(store);
        reopen(StoreMode::Update);
        stateAt[folder.read("t.MAP").size()] = content();
    }
    const std::string map = folder.read("t.MAP");
    const std::string lastIndex = folder.read("t.ID");

    for (std::size_t size = 512; size <= map.size(); ++size) {
        SCOPED_TRACE(size);
        // Takes the last state whose records fit completely: a cut one byte before the end of the
        // second record gives the content after the first insertion.
        Objects expected = std::prev(stateAt.upper_bound(size))->second;
        // No index, one older than all records and one that knows the whole file must lead to the
        // same content.
        for (const std::string& index : {std::string(), firstIndex, lastIndex}) {
            DestroyObjectStore(store);
            folder.write("t.MAP", map.substr(0, size));
            folder.write("t.ID", index);
            reopen(StoreMode::Read);
            ASSERT_EQ(content(), expected);
        }
        if (size % 13 != 0) continue;  // syncing is slow
        reopen(StoreMode::Update);
        InsertStoreObject(store, expected[5] = pointOf(5, 5), 5);
        FinishObjectStore(store);
        // Now the new record has to be found from the map alone, even though it was added after a
        // cut.
        ASSERT_TRUE(platform::removeFile(folder.path("t.ID")));
        reopen(StoreMode::Read);
        ASSERT_EQ(content(), expected);
    }
}

TEST_F(Store, AnIndexAheadOfItsCutMapIsNotBelievedWhenTheMapGrowsAgain) {
    insert(three);
    FinishObjectStore(store);
    // Leaves eight bytes of the first record and thus no object, while the index still describes
    // three.
    folder.write("t.MAP", folder.read("t.MAP").substr(0, 520));
    reopen(StoreMode::Update);
    insert({{3, longLine(140'000, 0)}, {5, pointOf(0, 0)}});  // the second pushes the first out of the buffer
    // The point in row 5 was still in the buffer and is lost. The map is now longer than the index
    // expects, so its length alone doesn't give the index away.
    reopen(StoreMode::Read);
    EXPECT_TRUE(content() == (Objects{{3, longLine(140'000, 0)}}));
}

TEST_F(Store, DamageAtAnyByteHarmsOneObjectAtMost) {
    insert(three);
    FinishObjectStore(store);
    const std::string map = folder.read("t.MAP");
    const std::string index = folder.read("t.ID");
    const auto flipped = [](std::string bytes, std::size_t at) {
        bytes[at] = static_cast<char>(bytes[at] ^ 0x10);
        return bytes;
    };

    for (std::size_t at = 0; at < index.size(); ++at) {
        folder.write("t.ID", flipped(index, at));
        reopen(StoreMode::Read);
        ASSERT_EQ(content(), three) << at;
    }
    for (std::size_t at = 0; at < map.size(); ++at) {
        SCOPED_TRACE(at);
        folder.write("t.MAP", flipped(map, at));
        folder.write("t.ID", index);
        // Damage in the header makes the file unusable; damage behind it is noticed only when the
        // row is read.
        ASSERT_EQ(errorOf([&] { reopen(StoreMode::Read); }), at >= 512 ? 0 : error::dataFileUnusable);
        if (at < 512) continue;

        Objects others = three;
        MapObject object;
        std::erase_if(others, [&](const auto& each) {
            return ReadStoreObject(reader, store, each.first, object) == ObjectRead::Damaged;
        });
        ASSERT_EQ(others.size(), 2U);
        folder.write("t.ID", "");
        // Without an index the damaged row is simply absent. The other two must be found even if
        // the changed byte belongs to a record's length, so the search has to go on past a bad
        // record.
        reopen(StoreMode::Read);
        ASSERT_EQ(content(), others);
    }
}

TEST_F(Store, NonsenseUnderARightChecksumIsHarmless) {
    MapObject collection;
    InitObject(collection, ObjectType::Collection);
    SetCollectionPart(collection, three.at(2));
    SetCollectionPart(collection, three.at(4));
    CompleteObject(collection);
    insert({{1, collection}});
    FinishObjectStore(store);
    const std::string map = folder.read("t.MAP");

    std::mt19937 random(3);
    int refused = 0;
    for (int round = 0; round < 2000; ++round) {
        std::string bytes = map;
        // Byte 524 is the type of the only record, and its body starts at 544. The checksum is
        // then set to match, so the reader must judge the values themselves.
        if (round % 2) bytes[524] = static_cast<char>(1 + random() % 14);
        for (int i = 0; i < 4; ++i) bytes[544 + random() % (map.size() - 544)] = static_cast<char>(random());
        platform::put32(&bytes[512], crcOf(bytes.substr(516)));
        folder.write("t.MAP", bytes);
        reopen(StoreMode::Read);
        MapObject object;
        refused += ReadStoreObject(reader, store, 1, object) == ObjectRead::Damaged;
        // Must hold whether or not the record was refused: the last section ends where the points
        // end, so a walk over the sections stays inside them.
        ASSERT_EQ(object.sectionEnds.empty() ? 0 : object.sectionEnds.back(), object.points.size());
    }
    EXPECT_GT(refused, 200);
}

TEST_F(Store, RowsAddedAfterACrashInheritNoObject) {
    insert(three);
    FinishObjectStore(store);
    const Objects first{{1, three.at(1)}};
    // With one row in the table, the objects of rows 2 and 4 are ignored. Opening for update must
    // make this permanent, or they would return when the table has ten rows.
    reopen(StoreMode::Read, 1);
    EXPECT_EQ(content(), first);
    reopen(StoreMode::Update, 1);
    reopen(StoreMode::Read, 10);
    EXPECT_EQ(content(), first);

    reopen(StoreMode::Update, 1);
    insert(three);
    CloseObjectStore(store);
    // There is no new attachment, so the row count of 1 must have grown with the insertions.
    OpenObjectStore(store, StoreMode::Update);
    EXPECT_EQ(content(), three);
}

TEST_F(Store, CompactsWhatIsMostlyDead) {
    const std::string oldIndex = folder.read("t.ID");
    // Each line takes at least 40'000 bytes, so more than 1.6 million are written and only the
    // last line stays live. The limit of 42'000 below has no room for a second one.
    for (int round = 0; round < 40; ++round) insert({{3, longLine(5000, round)}});
    insert(three);
    const Objects live = content();
    FinishObjectStore(store);
    EXPECT_LT(folder.read("t.MAP").size(), 42'000U);
    EXPECT_THAT(folder.names(), ElementsAre("t.ID", "t.MAP"));
    reopen(StoreMode::Read);
    EXPECT_TRUE(content() == live);

    folder.write("t.ID", oldIndex);  // a crash between the renames
    reopen(StoreMode::Read);
    EXPECT_TRUE(content() == live);
}

TEST_F(Store, AFullDiskIsReportedAndHarmsNothing) {
    Objects expected = three;
    insert(three);
    insert({{5, expected[5] = longLine(140'000, 0)}});
    {
        // The next insertion has to write the long line out of the buffer, which this limit
        // prevents. It must fail without changing row 1 or losing the line from memory.
        const harness::FileSizeLimit limit(4000);
        EXPECT_EQ(errorOf([&] { InsertStoreObject(store, pointOf(0, 0), 1); }), error::objectNotInserted);
        EXPECT_TRUE(content() == expected);
        EXPECT_EQ(errorOf([&] { FinishObjectStore(store); }), error::rowNotWritten);
    }
    {
        const harness::FileSizeLimit limit(100);
        EXPECT_EQ(errorOf([&] { CreateObjectStore(store, tab, plane()); }), error::dataNotCreated);
    }
    EXPECT_THAT(folder.names(), ElementsAre("t.ID", "t.MAP"));
    reopen(StoreMode::Update);
    // The long line never reached the disk whole, so it is missing, and the failed creation left
    // the old files in place.
    EXPECT_EQ(content(), three);
}

TEST_F(Store, AWriterIsAloneButForSnapshots) {
    insert(three);
    // The store has to give up update mode before another writer can open; as a snapshot it may
    // stay open beside one.
    CloseObjectStore(store);
    OpenObjectStore(store, StoreMode::Snapshot);
    ObjectStore writer;
    ObjectStore other;
    AttachObjectStore(writer, tab);
    OpenObjectStore(writer, StoreMode::Update);
    AttachObjectStore(other, tab);
    EXPECT_EQ(errorOf([&] { OpenObjectStore(other, StoreMode::Read); }), error::fileReadOnly);

    DeleteStoreObject(writer, 1);
    FinishObjectStore(writer);
    // Even creating the store anew must not change what the open snapshot reads.
    CreateObjectStore(writer, tab, plane());
    EXPECT_EQ(content(), three);
    EXPECT_EQ(errorOf([&] { DeleteStoreObject(store, 1); }), error::tableReadOnly);

    platform::setReadOnly(folder.path("t.ID"), true);
    EXPECT_EQ(errorOf([&] { OpenObjectStore(other, StoreMode::Update); }), error::fileReadOnly);
    OpenObjectStore(other, StoreMode::Read);
}

TEST_F(Store, SearchesAndReadsOnManyThreads) {
    std::mt19937 random(11);
    // Halving keeps coordinates within about 2^30, so adding a line's 9'000'000 or a window's 2^29
    // can't overflow an int.
    const auto anywhere = [&] { return IntPoint{static_cast<int>(random()) / 2, static_cast<int>(random()) / 2}; };
    Objects objects;
    for (int row = 1; row <= 30'000; ++row) {
        const IntPoint at = anywhere();
        if (row % 7 == 0) continue;
        objects[row] =
            row % 3 ? pointOf(at.x, at.y) : shapeOf(ObjectType::Polyline, {{at, {at.x + 9'000'000, at.y - 500}}});
    }
    insert(objects);
    CloseObjectStore(store);
    OpenObjectStore(store, StoreMode::Read);

    std::vector<IntRect> windows{{}, {INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX}};
    for (int i = 0; i < 120; ++i) {
        // 7 * i + 1 is no multiple of 7, so that row was filled. Window sides run from 0, a single
        // point, to 2^29 - 1.
        const IntPoint at = i % 2 ? anywhere() : GetRectCenter(objects.at(7 * i + 1).bounds);
        windows.push_back(MakeIntRect(at, {at.x + (1 << i % 30) - 1, at.y + (1 << i % 30) - 1}));
    }
    // Shares of size 1 make begin the index of a window. The store is shared, but each call has
    // its own read context. The lists are compared in order, so the search must report rows
    // ascending.
    platform::parallelFor(windows.size(), 1, [&](platform::Share share) {
        std::vector<int> expected;
        for (const auto& [row, object] : objects) {
            if (object.bounds.meets(windows[share.begin])) expected.push_back(row);
        }
        std::vector<int> found;
        ObjectReadContext own;
        MapObject object;
        FindObjectsInRect(store, windows[share.begin], [&](int row, const IntRect& bounds) {
            ReadStoreObject(own, store, row, object);
            if (object == objects.at(row) && bounds == object.bounds) found.push_back(row);
        });
        EXPECT_EQ(found, expected);
    });
}

TEST_F(Store, ARowThatTheTableLacksTakesNoMemory) {
    insert(three);
    FinishObjectStore(store);
    std::string record(recordHeadSize, '\0');
    // At 32 bytes for each row, an index up to this row would take 384 million bytes, far above
    // the limit below. The checksum is right, so the row number itself has to be doubted.
    platform::put32(&record[8], 12'000'000);
    record[12] = static_cast<char>(ObjectType::Point);
    platform::put32(record.data(), crcOf(record.substr(4)));
    folder.write("t.MAP", folder.read("t.MAP") + record);

    const auto peakMegabytes = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        // Linux gives the peak in kilobytes. It doesn't fall when memory is released, so
        // short-lived use counts as well.
        return usage.ru_maxrss / 1024;
    };
    const long peakBefore = peakMegabytes();
    for (const auto& [mode, rowCount] :
         {std::pair(StoreMode::Read, 4), {StoreMode::Update, 4}, {StoreMode::Read, anyRowCount}}) {
        reopen(mode, rowCount);
        EXPECT_EQ(content(), three);
        FinishObjectStore(store);
    }
    EXPECT_LT(peakMegabytes() - peakBefore, 100);
}

TEST_F(Store, AFileFullOfFalseRecordsIsRefusedAndLeftAsItIs) {
    FinishObjectStore(store);
    std::string head(16, '\0');
    // Each head claims 524'288 bytes. For some 32'000 of them the file is long enough, so testing
    // every checksum would mean reading about 16 GiB.
    platform::put32(&head[4], 1 << 19);
    platform::put32(&head[8], 1);
    std::string bytes = folder.read("t.MAP");
    while (bytes.size() < 1 << 20) bytes += head;
    folder.write("t.MAP", bytes);
    EXPECT_EQ(errorOf([&] { reopen(StoreMode::Update); }), error::dataFileUnusable);
    EXPECT_TRUE(folder.read("t.MAP") == bytes);
}

}  // namespace
}  // namespace tabrix::geo
