#pragma once

// Between the records of the interface and the objects inside the library. A working system is the caller's, given
// when it differs from the store's.

#include <cstddef>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/geo/objects/map_object.h"
#include "tables/geo/objects/object_record.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// What records point to on their way out. They only grow, and are used again by the next conversion.
struct ObjectBuffers {
    std::vector<TbxlPoint> points;
    std::vector<TbxlSection> sections;
    std::string text;
};

/// The buffers behind every record that the library's operations give out.
ObjectBuffers& sharedObjectBuffers();

/// Makes room in the buffers for an object; false when it is too large to cross the interface.
bool ReservePointBuffers(ObjectBuffers& buffers, std::size_t pointCount, std::size_t sectionCount);

/// Converts a record; false for an unknown code, bad counts, missing points, and coordinates that don't convert or lie
/// outside the store's grid.
bool ObjectFromTbxl(const TbxlObject& record, MapObject& object, const CoordSysContext* working,
                    const CoordSysContext& store);

/// Converts an object into a record, which points into `buffers`. After a failure the record is all zero.
bool ObjectToTbxl(const MapObject& object, TbxlObject& record, const CoordSysContext& store,
                  const CoordSysContext* working, ObjectBuffers& buffers);

}  // namespace geo
}  // namespace tabrix
