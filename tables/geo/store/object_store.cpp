/*
 * Offers a table's objects as plain functions over the `MapFile` that a store owns. A store
 * without one is of kind None: opening, closing, counting and searching then do nothing or give
 * nothing, while inserting and deleting throw. Operations that touch the files run inside
 * `telling`, which turns a file failure into a `TableError`; reading an object reports it as
 * `Damaged` instead.
 */
#include "tables/geo/store/object_store.h"

#include <utility>

#include "platform/file.h"
#include "platform/path.h"
#include "tables/files/file_paths.h"
#include "tables/geo/store/map_file.h"
#include "tables/table_error.h"

namespace tabrix::geo {
namespace {

/// Runs work of the engine. The failure of a file that is read-only or in use is told as such, any other as
/// `failureId`.
template <class Work>
void telling(int failureId, Work work) {
    try {
        work();
    } catch (const platform::FileError& failure) {
        const int id = errorIdOf(failure);
        // Only file failures are translated. A `TableError` from the work, such as `noObjectStore`
        // from `engineOf`, passes with its own id.
        throw TableError(id == error::fileReadOnly ? id : failureId, failure.path(), FileCause::of(failure));
    }
}

MapFile& engineOf(const ObjectStore& store) {
    if (!store.file) throw TableError(error::noObjectStore);
    return *store.file;
}

int countOf(const ObjectStore& store, ObjectGroup group) {
    return store.file ? store.file->index().count(group) : 0;
}

}  // namespace

// These are defined here because `MapFile` is incomplete in the header, and the `unique_ptr` needs
// the whole type to destroy it.
ObjectStore::ObjectStore() = default;
ObjectStore::ObjectStore(ObjectStore&&) noexcept = default;
ObjectStore& ObjectStore::operator=(ObjectStore&&) noexcept = default;
ObjectStore::~ObjectStore() = default;

void CreateObjectStore(ObjectStore& store, const std::string& tabPath, const CoordSysContext& context) {
    // The assignment comes after the new files are made, so the store keeps its old `MapFile` when
    // that throws.
    telling(error::dataNotCreated, [&] { store.file = MapFile::CreateMapFile(tabPath, context); });
}

bool hasObjectFile(const std::string& tabPath) {
    return platform::fileExists(BuildFilePath(tabPath, FileKind::Map));
}

void AttachObjectStore(ObjectStore& store, const std::string& tabPath, int rowCount) {
    // The old `MapFile` goes before the files are opened. When opening fails, the store is
    // therefore left of kind None.
    DestroyObjectStore(store);
    telling(error::dataFileUnusable, [&] { store.file = MapFile::OpenMapFile(tabPath, rowCount); });
}

void OpenObjectStore(ObjectStore& store, StoreMode mode) {
    if (store.file) telling(error::dataFileUnusable, [&] { store.file->BeginMapFileAccess(mode); });
}

void CloseObjectStore(ObjectStore& store) {
    if (store.file) telling(error::rowNotWritten, [&] { store.file->EndMapFileAccess(); });
}

void FinishObjectStore(ObjectStore& store) {
    // The store is emptied before the closing that may throw. Whatever happens there, the caller
    // holds a store of kind None, and the old one goes with `finished`.
    ObjectStore finished = std::exchange(store, {});
    CloseObjectStore(finished);
}

void DestroyObjectStore(ObjectStore& store) {
    store = {};
}

StoreKind GetRecordKind(const ObjectStore& store) {
    return store.file ? StoreKind::MapFiles : StoreKind::None;
}

const CoordSysContext& GetStoreCoordSys(const ObjectStore& store) {
    // The system of the files wins over `memorySystem`; with neither, `engineOf` throws
    // `noObjectStore`.
    return !store.file && store.memorySystem ? *store.memorySystem : engineOf(store).system();
}

ObjectRead ReadStoreObject(ObjectReadContext& reader, const ObjectStore& store, int row, MapObject& object) {
    ObjectRead result = ObjectRead::None;
    try {
        if (store.file) result = store.file->ReadMapObject(reader, row, object);
    } catch (const platform::FileError&) {
        result = ObjectRead::Damaged;
    }
    // A read that broke off may have filled some fields, so the object is reset for any result but
    // `Read`.
    if (result != ObjectRead::Read) ResetObjectType(object);
    return result;
}

void InsertStoreObject(ObjectStore& store, const MapObject& object, int row) {
    telling(error::objectNotInserted, [&] { engineOf(store).InsertMapObject(object, row); });
}

void DeleteStoreObject(ObjectStore& store, int row) {
    telling(error::rowNotWritten, [&] { engineOf(store).DeleteMapObject(row); });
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
