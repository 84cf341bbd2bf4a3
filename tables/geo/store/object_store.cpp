#include "tables/geo/store/object_store.h"

#include "platform/file.h"
#include "platform/path.h"
#include "tables/errors/error_list.h"
#include "tables/errors/export_frame.h"
#include "tables/files/file_paths.h"
#include "tables/geo/store/map_file.h"

namespace tabrix::geo {
namespace {

/// Runs work of the engine. A file that is read-only or in use is listed as such, any other failure of one as
/// `failureId`.
template <class Work>
bool reported(int failureId, Work work) {
    try {
        work();
        return true;
    } catch (const TableError& failure) {
        PushError(failure);
    } catch (const platform::FileError& failure) {
        const int id = errorIdOf(failure);
        PushError(TableError(id == error::fileReadOnly ? id : failureId, failure.path(), FileCause::of(failure)));
    }
    return false;
}

MapFile& engineOf(const ObjectStore& store) {
    if (!store.file) throw TableError(error::noObjectStore);
    return *store.file;
}

int countOf(const ObjectStore& store, ObjectGroup group) {
    return store.file ? store.file->index().count(group) : 0;
}

}  // namespace

ObjectStore::ObjectStore() = default;
ObjectStore::ObjectStore(ObjectStore&&) noexcept = default;
ObjectStore& ObjectStore::operator=(ObjectStore&&) noexcept = default;
ObjectStore::~ObjectStore() = default;

bool CreateObjectStore(ObjectStore& store, const std::string& tabPath, const CoordSysContext& context) {
    return reported(error::dataNotCreated, [&] { store.file = MapFile::CreateMapFile(tabPath, context); });
}

bool hasObjectFile(const std::string& tabPath) {
    return platform::fileExists(BuildFilePath(tabPath, FileKind::Map));
}

bool AttachObjectStore(ObjectStore& store, const std::string& tabPath, int rowCount) {
    DestroyObjectStore(store);
    return reported(error::dataFileUnusable, [&] { store.file = MapFile::OpenMapFile(tabPath, rowCount); });
}

bool OpenObjectStore(ObjectStore& store, StoreMode mode) {
    return !store.file || reported(error::dataFileUnusable, [&] { store.file->BeginMapFileAccess(mode); });
}

bool CloseObjectStore(ObjectStore& store) {
    return !store.file || reported(error::rowNotWritten, [&] { store.file->EndMapFileAccess(); });
}

bool FinishObjectStore(ObjectStore& store) {
    const bool closed = CloseObjectStore(store);
    DestroyObjectStore(store);
    return closed;
}

void DestroyObjectStore(ObjectStore& store) {
    store = {};
}

StoreKind GetRecordKind(const ObjectStore& store) {
    return store.file ? StoreKind::MapFiles : StoreKind::None;
}

const CoordSysContext& GetStoreCoordSys(const ObjectStore& store) {
    return !store.file && store.memorySystem ? *store.memorySystem : engineOf(store).system();
}

ObjectRead ReadStoreObject(ObjectReadContext& reader, const ObjectStore& store, int row, MapObject& object) {
    ObjectRead result = ObjectRead::None;
    try {
        if (store.file) result = store.file->ReadMapObject(reader, row, object);
    } catch (const platform::FileError&) {
        result = ObjectRead::Damaged;
    }
    if (result != ObjectRead::Read) ResetObjectType(object);
    return result;
}

bool InsertStoreObject(ObjectStore& store, const MapObject& object, int row) {
    return reported(error::objectNotInserted, [&] { engineOf(store).InsertMapObject(object, row); });
}

bool DeleteStoreObject(ObjectStore& store, int row) {
    return reported(error::rowNotWritten, [&] { engineOf(store).DeleteMapObject(row); });
}

int GetPointObjectCount(const ObjectStore& store) {
    return countOf(store, ObjectGroup::Points);
}

int GetLineObjectCount(const ObjectStore& store) {
    return countOf(store, ObjectGroup::Lines);
}

int GetRegionObjectCount(const ObjectStore& store) {
    return countOf(store, ObjectGroup::Regions);
}

int GetTextObjectCount(const ObjectStore& store) {
    return countOf(store, ObjectGroup::Others);
}

IntRect GetStoreExtent(const ObjectStore& store) {
    return store.file ? store.file->index().extent() : IntRect{};
}

void FindObjectsInRect(const ObjectStore& store, const IntRect& rect, const ObjectVisitor& visit) {
    if (store.file) store.file->find(rect, visit);
}

}  // namespace tabrix::geo
