#include "tables/geo/store/table_objects.h"

#include "tables/errors/error_list.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/geo/systems/coord_transform.h"
#include "tables/table_error.h"

namespace tabrix::geo {

bool TableObjects::open(const std::string& tabPath, StoreMode mode, int rowCount) {
    loadPending_ = mode == StoreMode::Read;
    const bool opened = !hasObjectFile(tabPath) || (AttachObjectStore(store_, tabPath, rowCount) &&
                                                    (loadPending_ || OpenObjectStore(store_, mode)));
    if (!opened) DestroyObjectStore(store_);
    compareSystems();
    return opened;
}

bool TableObjects::load() {
    if (loadPending_) loadPending_ = !OpenObjectStore(store_, StoreMode::Read);
    return !loadPending_;
}

bool TableObjects::create(const std::string& tabPath, const CoordSysContext& system) {
    loadPending_ = false;
    const bool created = CloseObjectStore(store_) && CreateObjectStore(store_, tabPath, system);
    const bool opened = OpenObjectStore(store_, StoreMode::Update);
    compareSystems();
    return created && opened;
}

bool TableObjects::close() {
    differs_ = false;
    return FinishObjectStore(store_);
}

void TableObjects::setWorkingSystem(const CoordSysContext& system) {
    if (hasStore()) requireConversion(system, GetStoreCoordSys(store_));
    working_ = system;
    compareSystems();
}

bool TableObjects::read(int row, TbxlObject& record) {
    const ObjectRead result = load() ? ReadStoreObject(reader_, store_, row, read_) : ObjectRead::Damaged;
    if (result == ObjectRead::Read) {
        return ObjectToTbxl(read_, record, GetStoreCoordSys(store_), differingWorkingSystem(), sharedObjectBuffers()) ||
               failConversion();
    }
    record = {};
    if (result == ObjectRead::Damaged) PushError(error::rowUnreadable, std::to_string(row));
    return result == ObjectRead::None;
}

const MapObject* TableObjects::prepare(const TbxlObject& record) {
    if (!hasStore()) {
        PushError(error::noObjectStore);
        return nullptr;
    }
    const bool converted =
        ObjectFromTbxl(record, prepared_, differingWorkingSystem(), GetStoreCoordSys(store_)) || failConversion();
    return converted ? &prepared_ : nullptr;
}

bool TableObjects::put(int row, const MapObject& object) {
    return object.type == ObjectType::None ? DeleteStoreObject(store_, row) : ReplaceStoreObject(store_, object, row);
}

void TableObjects::compareSystems() {
    differs_ = working_ && hasStore() && !IsSameCoordSys(*working_, GetStoreCoordSys(store_));
}

/// A store that came after the working system may be out of its reach; then that is the reason to name.
bool TableObjects::failConversion() const {
    if (differs_) requireConversion(*working_, GetStoreCoordSys(store_));
    PushError(error::badArgument);
    return false;
}

}  // namespace tabrix::geo
