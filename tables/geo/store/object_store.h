#pragma once

// The objects of one table: a .MAP file, which is a log and the only truth, and an .ID file, a snapshot of the index
// over it that can always be made anew. A crash loses the last objects written, and damages none.
//
//     ObjectStore store;
//     AttachObjectStore(store, tabPath);
//     OpenObjectStore(store, StoreMode::Snapshot);
//     ObjectReadContext reader;               // one for each thread
//     FindObjectsInRect(store, gridWindow(view, GetStoreCoordSys(store)), [&](int row, const IntRect& bounds) {
//         if (ReadStoreObject(reader, store, row, object) == ObjectRead::Read) ...
//     });
//
// Reading and searching share nothing that changes and don't throw: many threads may do so at once while none writes.
// The other operations throw `TableError` when they fail, and belong to the thread that calls the library.

#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/geo/objects/map_object.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

class MapFile;

enum class StoreKind : std::int16_t { None = 0, MapFiles = 1 };

enum class StoreMode {
    Read = 1,    ///< together with other readers
    Update = 2,  ///< alone
    /// Reads the objects as they are now and keeps nobody out: what is written later does not show. For maps on screen.
    Snapshot,
};

enum class ObjectRead { None, Read, Damaged };

/// The objects of one table. Destroying a store never writes.
struct ObjectStore {
    ObjectStore();
    ObjectStore(ObjectStore&&) noexcept;
    ObjectStore& operator=(ObjectStore&&) noexcept;
    ~ObjectStore();

    std::unique_ptr<MapFile> file;
    /// The system of a store without files, where it was given one.
    std::optional<CoordSysContext> memorySystem;
};

/// A reader's window onto the .MAP. It may be kept as long as wanted, and used with any store.
struct ObjectReadContext {
    std::uint64_t opening = 0;  ///< tells which opening of which file the bytes are from
    std::uint64_t offset = 0;
    std::size_t size = 0;
    std::vector<std::uint8_t> bytes;
};

/// Makes empty files beside a .TAB; existing ones go only when the new ones are complete. The store is then closed.
void CreateObjectStore(ObjectStore& store, const std::string& tabPath, const CoordSysContext& context);

inline constexpr int anyRowCount = std::numeric_limits<int>::max();

/// Whether a .MAP lies beside a .TAB.
bool hasObjectFile(const std::string& tabPath);

/// Reads the head of the .MAP beside a .TAB. The next opening for update deletes the objects of rows above `rowCount`,
/// so that a row added after a crash inherits none.
void AttachObjectStore(ObjectStore& store, const std::string& tabPath, int rowCount = anyRowCount);

/// Opens an attached store in that mode. Does nothing to a store of kind None.
void OpenObjectStore(ObjectStore& store, StoreMode mode);
/// Writes what is pending and closes the files, also when that fails. A .MAP that is mostly dead is compacted.
void CloseObjectStore(ObjectStore& store);
/// Closes the store when that is still needed and leaves it of kind None.
void FinishObjectStore(ObjectStore& store);
void DestroyObjectStore(ObjectStore& store);

StoreKind GetRecordKind(const ObjectStore& store);
/// The coordinate system of a store, which must have files or a `memorySystem`.
const CoordSysContext& GetStoreCoordSys(const ObjectStore& store);

ObjectRead ReadStoreObject(ObjectReadContext& reader, const ObjectStore& store, int row, MapObject& object);

/// Stores a complete object for a row, in place of any that it has.
void InsertStoreObject(ObjectStore& store, const MapObject& object, int row);
inline void ReplaceStoreObject(ObjectStore& store, const MapObject& object, int row) {
    InsertStoreObject(store, object, row);
}
/// Deletes a row's object, if it has one.
void DeleteStoreObject(ObjectStore& store, int row);

/// Counts points and multipoints.
int GetPointObjectCount(const ObjectStore& store);
/// Counts lines, arcs and polylines.
int GetLineObjectCount(const ObjectStore& store);
/// Counts regions, rectangles, rounded rectangles and ellipses.
int GetRegionObjectCount(const ObjectStore& store);
/// Counts all other objects, not only texts.
int GetTextObjectCount(const ObjectStore& store);

/// The box of all objects; empty when there are none.
IntRect GetStoreExtent(const ObjectStore& store);

using ObjectVisitor = std::function<void(int row, const IntRect& bounds)>;

/// Visits, in row order, every object whose bounds meet a rectangle. It reads no file; the bounds of a point are the
/// point itself.
void FindObjectsInRect(const ObjectStore& store, const IntRect& rect, const ObjectVisitor& visit);

}  // namespace geo
}  // namespace tabrix
