#pragma once

#include <optional>
#include <string>

#include "platform/door.h"
#include "tables/geo/objects/object_record.h"
#include "tables/geo/store/object_store.h"

namespace tabrix LU_DOOR {
namespace geo {

/// The objects of an open table as its handle sees them: the store, the working system, and records in and out.
/// Failures throw `TableError`.
class TableObjects {
public:
    /// Opens the store beside a .TAB; a table without a .MAP just has none.
    void open(const std::string& tabPath, StoreMode mode, int rowCount);
    /// For reading, `open` takes only the coordinate system, so that it costs the same for any number of objects. This
    /// loads their index, as counts and searches in `store()` need it; `read` does so by itself.
    void load();
    /// Gives the table a new, empty store, open for update. When that fails the old one stays.
    void create(const std::string& tabPath, const CoordSysContext& system);
    /// Writes what is pending and lets the store go, also when that fails. The working system stays.
    void close();

    bool hasStore() const { return GetRecordKind(store_) == StoreKind::MapFiles; }
    const ObjectStore& store() const { return store_; }

    /// From now on records are exchanged in this system. Refused when it cannot be converted to the store's.
    void setWorkingSystem(const CoordSysContext& system);

    /// Reads a row's object; a record of zeros when it has none or there is no store.
    void read(int row, TbxlObject& record);

    /// The first half of a write, which changes nothing: converts a record, or fails for want of a store or a way.
    /// Codes 0 and 200 give an object of type None. The object lasts until the next call of this function.
    const MapObject& prepare(const TbxlObject& record);
    /// The second half: gives the row the prepared object; one of type None deletes the row's.
    void put(int row, const MapObject& object);

private:
    const CoordSysContext* differingWorkingSystem() const { return differs_ ? &*working_ : nullptr; }
    void compareSystems();
    [[noreturn]] void failConversion() const;

    ObjectStore store_;
    std::optional<CoordSysContext> working_;
    bool differs_ = false;
    bool loadPending_ = false;
    ObjectReadContext reader_;
    MapObject read_;
    MapObject prepared_;
};

}  // namespace geo
}  // namespace tabrix
