#include "tables/geo/store/map_file.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>
#include <random>
#include <set>

#include "platform/path.h"
#include "tables/files/file_paths.h"
#include "tables/geo/store/bounds_tree.h"
#include "tables/geo/store/index_snapshot.h"
#include "tables/geo/store/map_log.h"
#include "tables/table_error.h"

namespace tabrix::geo {
namespace {

constexpr std::uint64_t deadBytesWorthCompacting = 1 << 20;
/// Building the tree costs as much as some dozens of passes over the index, so a few map clicks do without it.
constexpr int searchesBeforeTree = 8;
/// Beyond one row in so many, a pass over the index beats searching the tree and sorting what it finds.
constexpr std::size_t rowsPerTreeHit = 64;

/// A new pair of files, written beside their places.
class NewMapFiles {
public:
    NewMapFiles(const std::string& mapPath, const std::string& indexPath, const TbxlCoordSys& system)
        : map_(mapPath), snapshot_(indexPath, platform::Naming::Exact) {
        std::random_device random;
        generation_ = std::uniform_int_distribution<std::uint64_t>()(random);
        const platform::Bytes header = encodeMapHeader({generation_, system});
        map_.write(header.data(), header.size());
    }

    void add(int row, IndexEntry entry, ByteSpan record) {
        entry.offset = index_.liveSize();
        index_.set(row, entry);
        map_.write(record.data(), record.size());
    }

    /// A crash between the two renames leaves an .ID of another generation, which only means a rebuild.
    void commit() {
        map_.file().sync();
        map_.complete();
        writeIndexSnapshot(snapshot_, index_, generation_, index_.liveSize());
        map_.commit();
        snapshot_.commit();
        platform::syncFolder(platform::folderOf(map_.path()));
    }

private:
    platform::NewFile map_;
    platform::NewFile snapshot_;
    std::uint64_t generation_ = 0;
    ObjectIndex index_;
};

}  // namespace

struct MapFile::Access {
    Access(const std::string& path, StoreMode storeMode) : log(path, storeMode), mode(storeMode) {}

    MapLog log;
    StoreMode mode;
    bool snapshotStale = false;

    std::atomic<int> searches = 0;
    std::once_flag treeBuilt;
    std::optional<BoundsTree> tree;
};

std::unique_ptr<MapFile> MapFile::CreateMapFile(const std::string& tabPath, const CoordSysContext& system) {
    auto file = std::make_unique<MapFile>(tabPath, anyRowCount);
    file->system_ = system;
    NewMapFiles(file->mapPath_, file->indexPath_, recordOf(system)).commit();
    return file;
}

std::unique_ptr<MapFile> MapFile::OpenMapFile(const std::string& tabPath, int rowCount) {
    auto file = std::make_unique<MapFile>(tabPath, rowCount);
    file->system_ = contextOf(MapLog(file->mapPath_, StoreMode::Snapshot).header().system);
    return file;
}

MapFile::MapFile(const std::string& tabPath, int rowCount)
    : mapPath_(BuildFilePath(tabPath, FileKind::Map)),
      indexPath_(BuildFilePath(tabPath, FileKind::Id)),
      rowCount_(std::max(rowCount, 0)) {}

MapFile::~MapFile() = default;

void MapFile::BeginMapFileAccess(StoreMode mode) {
    if (access_ && access_->mode == mode) return;
    EndMapFileAccess();
    auto access = std::make_unique<Access>(mapPath_, mode);
    // Found out now rather than when the work is done.
    if (mode == StoreMode::Update && platform::isReadOnly(indexPath_)) {
        throw TableError(error::fileReadOnly, platform::fileNameOf(indexPath_));
    }
    system_ = contextOf(access->log.header().system);
    loadIndex(*access);
    access_ = std::move(access);
}

void MapFile::loadIndex(Access& access) {
    MapLog& log = access.log;
    auto snapshot = readIndexSnapshot(indexPath_, log.header().generation, log.size());
    const std::uint64_t covered = snapshot ? snapshot->coveredSize : mapHeaderSize;
    index_ = snapshot ? std::move(snapshot->index) : ObjectIndex();
    // The index has an entry for every row up to the highest, so rows that the table lacks are kept out of it.
    std::set<int> surplusRows;
    for (int row = index_.rowCount(); row > rowCount_; --row) {
        if (index_.find(row)) surplusRows.insert(row);
    }
    index_.dropRowsAbove(rowCount_);
    const std::uint64_t end = log.replay(covered, [&](std::uint64_t offset, const RecordHead& head) {
        if (head.row <= rowCount_) {
            index_.apply(offset, head);
        } else if (head.type == ObjectType::None) {
            surplusRows.erase(head.row);
        } else {
            surplusRows.insert(head.row);
        }
    });

    if (access.mode == StoreMode::Update) {
        // An .ID that covers more than the .MAP holds would look sound again once the .MAP has grown.
        if (!snapshot && platform::fileExists(indexPath_)) {
            if (!platform::removeFile(indexPath_)) throw TableError(error::notDeleted, indexPath_);
            platform::syncFolder(platform::folderOf(indexPath_));
        }
        log.cutAt(end);
        access.snapshotStale = !snapshot || end != covered || !surplusRows.empty();

        // These deletions must be on the disk before the table gets rows of those numbers.
        for (const int row : surplusRows) log.append(MapObject(), row);
        if (log.size() != end) log.sync();
        rowCount_ = anyRowCount;
    }
}

void MapFile::EndMapFileAccess() {
    if (const auto access = std::move(access_)) FlushMapFile(*access);
}

void MapFile::FlushMapFile(Access& access) const {
    if (!access.snapshotStale) return;
    MapLog& log = access.log;
    log.sync();

    const std::uint64_t dead = log.size() - index_.liveSize();
    if (dead > deadBytesWorthCompacting && dead > log.size() / 2) {
        try {
            return compact(access);
        } catch (const platform::FileError&) {
            // Without room for a second copy the .MAP just stays as large as it is.
        }
    }
    platform::NewFile snapshot(indexPath_, platform::Naming::Exact);
    writeIndexSnapshot(snapshot, index_, log.header().generation, log.size());
    snapshot.commit();
}

void MapFile::compact(const Access& access) const {
    NewMapFiles files(mapPath_, indexPath_, access.log.header().system);
    ObjectReadContext reader;
    for (int row = 1; row <= index_.rowCount(); ++row) {
        if (const IndexEntry* entry = index_.find(row)) {
            files.add(row, *entry, access.log.read(reader, entry->offset, entry->recordSize()));
        }
    }
    files.commit();
}

ObjectRead MapFile::ReadMapObject(ObjectReadContext& reader, int row, MapObject& object) const {
    if (!access_) return ObjectRead::Damaged;
    const IndexEntry* entry = index_.find(row);
    if (!entry) return ObjectRead::None;
    const ByteSpan record = access_->log.read(reader, entry->offset, entry->recordSize());
    return decodeRecord(record, row, object) ? ObjectRead::Read : ObjectRead::Damaged;
}

void MapFile::InsertMapObject(const MapObject& object, int row) {
    if (!access_ || access_->mode != StoreMode::Update) throw TableError(error::tableReadOnly, mapPath_);
    if (row < 1 || row > highestObjectRow) throw TableError(error::badArgument, std::to_string(row));
    if (object.type != ObjectType::None || index_.find(row)) append(*access_, object, row);
}

void MapFile::DeleteMapObject(int row) {
    InsertMapObject(MapObject(), row);
}

void MapFile::append(Access& access, const MapObject& object, int row) {
    index_.reserve(row);
    const std::uint64_t offset = access.log.size();
    index_.apply(offset, access.log.append(object, row));
    access.snapshotStale = true;
}

void MapFile::find(const IntRect& rect, const ObjectVisitor& visit) const {
    const auto entries = index_.entries();
    if (access_ && access_->mode != StoreMode::Update && access_->searches >= searchesBeforeTree) {
        std::call_once(access_->treeBuilt, [&] { access_->tree.emplace(index_); });
        if (std::vector<int> rows; access_->tree->search(rect, entries.size() / rowsPerTreeHit, rows)) {
            std::ranges::sort(rows);
            for (const int row : rows) visit(row, entries[row - 1].bounds);
            return;
        }
    } else if (access_) {
        ++access_->searches;
    }
    // By number, since a visitor may change the store.
    for (int row = 1; row <= index_.rowCount(); ++row) {
        if (const IntRect bounds = index_.entries()[row - 1].bounds; bounds.meets(rect)) visit(row, bounds);
    }
}

}  // namespace tabrix::geo
