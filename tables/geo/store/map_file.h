#pragma once

#include <memory>
#include <string>

#include "tables/geo/store/object_index.h"
#include "tables/geo/store/object_store.h"

namespace tabrix::geo {

/// The engine beneath an object store: the .MAP, its index in memory, and the .ID that saves making that anew.
/// Failures throw `platform::FileError` or `TableError`.
///
/// Whenever the process dies, the files stay sound: the .MAP is only appended to, and reaches the disk before an .ID
/// speaks of it; all else is written beside its place and renamed; an .ID of another generation is never believed.
class MapFile {
public:
    /// Writes the files of an empty store.
    static std::unique_ptr<MapFile> CreateMapFile(const std::string& tabPath, const CoordSysContext& system);
    /// Reads the header of an existing one. Objects of rows above `rowCount` don't count.
    static std::unique_ptr<MapFile> OpenMapFile(const std::string& tabPath, int rowCount);

    MapFile(const std::string& tabPath, int rowCount);
    ~MapFile();

    const CoordSysContext& system() const { return system_; }
    /// The index of the objects: empty until the first access, and then as the last one left it.
    const ObjectIndex& index() const { return index_; }

    /// Opens the files in that mode, after ending an access in another.
    void BeginMapFileAccess(StoreMode mode);
    /// Flushes, and closes the files even when that fails.
    void EndMapFileAccess();

    ObjectRead ReadMapObject(ObjectReadContext& reader, int row, MapObject& object) const;
    /// Replaces the row's object, if it has one, in a single step.
    void InsertMapObject(const MapObject& object, int row);
    void DeleteMapObject(int row);

    void find(const IntRect& rect, const ObjectVisitor& visit) const;

private:
    struct Access;

    void loadIndex(Access& access);
    void append(Access& access, const MapObject& object, int row);
    void FlushMapFile(Access& access) const;
    void compact(const Access& access) const;

    std::string mapPath_;
    std::string indexPath_;
    int rowCount_;
    CoordSysContext system_;
    ObjectIndex index_;
    std::unique_ptr<Access> access_;
};

}  // namespace tabrix::geo
