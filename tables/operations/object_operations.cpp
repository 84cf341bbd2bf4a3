// The objects of a table as a whole, and their coordinate system.
#include "tables/errors/export_frame.h"
#include "tables/operations.h"
#include "tables/table/table_slots.h"
#include "tables/table/work_table.h"

namespace tabrix {

TbxlFlag TbxlGetTableCoordSys(TbxlHandle handle, TbxlCoordSys* out) {
    return runStep([&] {
        const TableObject& table = tableOf(handle);
        require(table.objects.hasStore(), error::noObjectStore, table.path());
        output(out) = geo::recordOf(geo::GetStoreCoordSys(table.objects.store()));
    });
}

TbxlFlag TbxlSetTableCoordSys(TbxlHandle handle, const TbxlCoordSys* coordSys) {
    return runStep([&] {
        TableObject& table = changeableTableOf(handle);
        require(coordSys != nullptr, error::badArgument);
        table.objects.create(table.path(), storeContextOf(*coordSys));
    });
}

TbxlFlag TbxlSetWorkingCoordSys(TbxlHandle handle, const TbxlCoordSys* coordSys) {
    return runStep([&] {
        TableObject& table = changeableTableOf(handle);
        require(coordSys != nullptr, error::badArgument);
        table.objects.setWorkingSystem(geo::CoordSysFromTbxl(*coordSys));
    });
}

TbxlFlag TbxlCloseObjectStore(TbxlHandle handle) {
    return runStep([&] { changeableTableOf(handle).objects.close(); });
}

TbxlFlag TbxlGetObjectCounts(TbxlHandle handle, int* points, int* lines, int* regions, int* others) {
    return runStep([&] {
        TableObject& table = tableOf(handle);
        table.objects.load();
        const geo::ObjectStore& store = table.objects.store();
        if (points) *points = geo::GetPointObjectCount(store);
        if (lines) *lines = geo::GetLineObjectCount(store);
        if (regions) *regions = geo::GetRegionObjectCount(store);
        if (others) *others = geo::GetTextObjectCount(store);
    });
}

}  // namespace tabrix
