/*
 * Joins a table's store with the working system in which its records are exchanged. `open` in Read
 * mode only attaches the store, and `load` opens it at the first need. A write goes through
 * `prepare` and then `put`, so a failed conversion leaves the row alone. `differs_` tells whether
 * records need converting, and is set anew whenever the store or the working system changes.
 */
#include "tables/geo/store/table_objects.h"

#include "tables/errors/cleanup.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/geo/systems/coord_transform.h"
#include "tables/table_error.h"

namespace tabrix::geo {

void TableObjects::open(const std::string& tabPath, StoreMode mode, int rowCount) {
    loadPending_ = mode == StoreMode::Read;
    if (hasObjectFile(tabPath)) {
        AttachObjectStore(store_, tabPath, rowCount);
        if (!loadPending_) OpenObjectStore(store_, mode);
    }
    compareSystems();
}

void TableObjects::load() {
    if (loadPending_) OpenObjectStore(store_, StoreMode::Read);
    // Cleared only after success, so that a failed load is tried again at the next call.
    loadPending_ = false;
}

void TableObjects::create(const std::string& tabPath, const CoordSysContext& system) {
    loadPending_ = false;
    try {
        CloseObjectStore(store_);
        CreateObjectStore(store_, tabPath, system);
    } catch (...) {
        // The old store was closed above, so it is opened again before the first failure is passed
        // on.
        attempt([&] { OpenObjectStore(store_, StoreMode::Update); });
        throw;
    }
    compareSystems();
    OpenObjectStore(store_, StoreMode::Update);
}

void TableObjects::close() {
    differs_ = false;
    FinishObjectStore(store_);
}

void TableObjects::setWorkingSystem(const CoordSysContext& system) {
    // Checked before the assignment, so a refusal keeps the previous system. Without a store any
    // system is taken, and a conflict shows only when a record is converted.
    if (hasStore()) requireConversion(system, GetStoreCoordSys(store_));
    working_ = system;
    compareSystems();
}

void TableObjects::read(int row, TbxlObject& record) {
    load();
    const ObjectRead result = ReadStoreObject(reader_, store_, row, read_);
    if (result != ObjectRead::Read) {
        record = {};
        // The record is zeroed for a damaged object too, before the error that names the row.
        require(result == ObjectRead::None, error::rowUnreadable, std::to_string(row));
    } else if (!ObjectToTbxl(read_, record, GetStoreCoordSys(store_), differingWorkingSystem(),
                             sharedObjectBuffers())) {
        failConversion();
    }
}

const MapObject& TableObjects::prepare(const TbxlObject& record) {
    require(hasStore(), error::noObjectStore);
    if (!ObjectFromTbxl(record, prepared_, differingWorkingSystem(), GetStoreCoordSys(store_))) failConversion();
    return prepared_;
}

void TableObjects::put(int row, const MapObject& object) {
    object.type == ObjectType::None ? DeleteStoreObject(store_, row) : ReplaceStoreObject(store_, object, row);
}

void TableObjects::compareSystems() {
    // True only with both a working system and a store; `differingWorkingSystem` and
    // `failConversion` rely on that when they dereference `working_`.
    differs_ = working_ && hasStore() && !IsSameCoordSys(*working_, GetStoreCoordSys(store_));
}

/// A store that came after the working system may be out of its reach; then that is the reason to name.
void TableObjects::failConversion() const {
    if (differs_) requireConversion(*working_, GetStoreCoordSys(store_));
    throw TableError(error::badArgument);
}

}  // namespace tabrix::geo
