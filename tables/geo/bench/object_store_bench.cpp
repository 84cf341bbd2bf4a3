// The object store with points, and with regions of twenty points: "store-insert-points-1m" and its siblings.

#include <cmath>
#include <random>

#include "harness/workload.h"
#include "platform/file.h"
#include "tables/Tabrix.h"
#include "tables/geo/store/object_store.h"
#include "tables/geo/systems/units.h"

namespace tabrix::geo {
namespace {

// Times inserting into, finishing, opening, reading and searching an object store. BenchStore
// holds one store and one object that is filled anew for each row, and StoreWorkloads wraps each
// timed step twice, for points and for regions. Before a body runs, with() has filled, closed and
// reopened the store, so the body finds it open for reading; the setup function of a workload then
// brings it to the state that the timed step needs. Fixed random seeds repeat the same objects and
// queries in each round.
constexpr int gridReach = 900'000'000;

class BenchStore {
public:
    BenchStore(const harness::Run& run, ObjectType type)
        : folder_(run.folder()), rows_(static_cast<int>(run.size())), type_(type) {
        InitCoordSysProjection(system_, nonEarthProjection, nonEarthParams(unit::metre));
        // Twenty corners, 18 degrees apart, on a circle of 5000 steps about the origin; the second
        // is (4755, 1545) after truncation. The closing point is left out, as MapObject wants its
        // rings.
        for (std::size_t i = 0; i < ring_.size(); ++i) {
            const double angle = 360.0 * radiansPerDegree * i / ring_.size();
            ring_[i] = {static_cast<int>(5000 * std::cos(angle)), static_cast<int>(5000 * std::sin(angle))};
        }
    }

    void create() {
        CreateObjectStore(store_, tabPath(), system_);
        OpenObjectStore(store_, StoreMode::Update);
    }

    // Needs a store fresh from create(), because each call numbers its rows from 1 again.
    double insert() {
        std::minstd_rand random(1);
        std::uniform_int_distribution<int> anywhere(-gridReach, gridReach);
        for (int row = 1; row <= rows_; ++row) {
            place({anywhere(random), anywhere(random)});
            InsertStoreObject(store_, object_, row);
        }
        return objectCount();
    }

    void fill() {
        create();
        insert();
    }

    double close() {
        // The count has to be taken while the store is still open.
        const double count = objectCount();
        FinishObjectStore(store_);
        return count;
    }

    double open() {
        AttachObjectStore(store_, tabPath());
        OpenObjectStore(store_, StoreMode::Read);
        return objectCount();
    }

    void loseIndex() const { platform::removeFile(folder_.path("bench.ID")); }

    double read(bool atRandom) {
        std::minstd_rand random(2);
        ObjectReadContext reader;
        int count = 0;
        for (int i = 0; i < rows_; ++i) {
            // The remainder is 0 to rows_ - 1, so the row is 1 to rows_. Random rows may repeat,
            // which leaves others unread, but the number of reads is the same in both modes.
            const int row = 1 + (atRandom ? static_cast<int>(random() % rows_) : i);
            count += ReadStoreObject(reader, store_, row, object_) == ObjectRead::Read;
        }
        return count;
    }

    /// A thousand windows, each a ten-thousandth of the map.
    double search() const {
        std::minstd_rand random(3);
        std::uniform_int_distribution<int> anywhere(-gridReach, gridReach);
        double found = 0;
        for (int i = 0; i < 1000; ++i) {
            const IntPoint corner{anywhere(random), anywhere(random)};
            // A window is 18,000,000 steps wide on a map of 1,800,000,000, a hundredth each way.
            // With a million points that makes about 100 hits a window, slightly fewer because
            // windows near the upper edges stick out. The largest corner, 918,000,000, still fits
            // an int.
            const IntRect window = MakeIntRect(corner, {corner.x + gridReach / 50, corner.y + gridReach / 50});
            FindObjectsInRect(store_, window, [&](int, const IntRect&) { ++found; });
        }
        return found;
    }

private:
    std::string tabPath() const { return folder_.path("bench.TAB"); }
    int objectCount() const { return GetPointObjectCount(store_) + GetRegionObjectCount(store_); }

    void place(IntPoint centre) {
        InitObject(object_, type_);
        if (type_ == ObjectType::Point) {
            object_.first = centre;
        } else {
            object_.centre = centre;
            AppendObjectPoints(object_, 0, ring_);
            for (IntPoint& point : object_.points) point = {point.x + centre.x, point.y + centre.y};
        }
        // The centre set above lies within the ring's bounds, so CompleteObject keeps it and no
        // centroid is computed for regions.
        CompleteObject(object_);
    }

    // Held by reference: the folder has to outlive this object.
    const harness::ScratchFolder& folder_;
    int rows_;
    ObjectType type_;
    CoordSysContext system_;
    std::array<IntPoint, 20> ring_;
    ObjectStore store_;
    MapObject object_;
};

/// A workload for each kind of object.
struct StoreWorkloads {
    using Body = void (*)(harness::Run&, BenchStore&);

    StoreWorkloads(const std::string& name, Body body)
        : points("store-" + name + "-points", {"1m"}, "2k", with(ObjectType::Point, body)),
          regions("store-" + name + "-regions", {"1m"}, "2k", with(ObjectType::Region, body)) {}

    static std::function<void(harness::Run&)> with(ObjectType type, Body body) {
        // Captures by value, since the function runs after the constructor's arguments are gone.
        return [=](harness::Run& run) {
            BenchStore store(run, type);
            store.fill();
            store.close();
            store.open();
            body(run, store);
        };
    }

    harness::Workload points;
    harness::Workload regions;
};

const StoreWorkloads inserting("insert", [](harness::Run& run, BenchStore& store) {
    run.measure([&] { return store.insert(); }, [&] { store.create(); });
});
const StoreWorkloads closing("close", [](harness::Run& run, BenchStore& store) {
    run.measure([&] { return store.close(); }, [&] { store.fill(); });
});
// The store is open both after with() and after each round, so the setup closes it first.
const StoreWorkloads opening("open", [](harness::Run& run, BenchStore& store) {
    run.measure([&] { return store.open(); }, [&] { store.close(); });
});
const StoreWorkloads rebuilding("rebuild", [](harness::Run& run, BenchStore& store) {
    // The file is removed once, ahead of the rounds; the setup then only closes the store.
    store.loseIndex();
    run.measure([&] { return store.open(); }, [&] { store.close(); });
});
const StoreWorkloads reading("read", [](harness::Run& run, BenchStore& store) {
    run.measure([&] { return store.read(false); });
});
const StoreWorkloads jumping("random", [](harness::Run& run, BenchStore& store) {
    run.measure([&] { return store.read(true); });
});
const StoreWorkloads searching("search", [](harness::Run& run, BenchStore& store) {
    // Reopening makes each round start from a newly opened store rather than one that has already
    // been searched.
    run.measure([&] { return store.search(); }, [&] { store.close(), store.open(); });
});

}  // namespace
}  // namespace tabrix::geo
