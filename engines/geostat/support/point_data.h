#pragma once

#include <cmath>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engines/geometry/box.h"
#include "engines/geometry/predicates.h"
#include "engines/geostat/support/nets.h"
#include "engines/geostat/support/point_table.h"
#include "platform/door.h"

namespace geostat LU_DOOR {

using T_point_XY = geometry::Point2;

template <class Element>
using BlkArr = std::vector<Element>;

/// What thinning made of a point.
struct T_ps {
    std::int32_t index = 0;
    std::int32_t cellX = 0;
    std::int32_t cellY = 0;
    std::uint8_t keep = 1;
};

/// The extent of some points; 1e25 to -1e25 for none.
geometry::Box MaxMinT_point_XY(std::span<const T_point_XY> points);

/// Whether a value is not the one that marks a missing value.
inline bool isPresent(double value, float valueNull) {
    return std::abs(value - valueNull) >= 1e-5;
}

/// Points with their values, on the net over which they are analysed or estimated. Copies share places and labels.
struct T_point_data : T_net_parm {
    std::string pointSetName;
    std::shared_ptr<const BlkArr<std::string>> names;  ///< null without labels
    std::shared_ptr<const BlkArr<T_point_XY>> points;  ///< null while the set is empty
    BlkArr<float> values;
    std::int32_t tag = 0;
    float valueNull = 0;

    std::span<const T_point_XY> places() const { return points ? *points : std::span<const T_point_XY>(); }

    /// Both fill the set and give it its default net: from a table, or with other values on the places of another set.
    void AcceptTable(const TTable& table);
    void Init(std::string name, std::int32_t ownTag, float ownNull, const T_point_data& sharing,
              BlkArr<float> ownValues);
    void Done() { *this = {}; }

    /// Set the net's extent to that of the points, and its range to that of the values (1e25 to -1e25 for none).
    void MaxMinXY();
    void MaxMinZ();

    /// The default net: square cells, 100 nodes along the longer side of the points.
    void SetScale();

    /// The default lag size of a variogram: a 500th of the net's diagonal.
    float DefineVarXlag() const;

    /// How many points with a value lie in each of columns by rows parts of the net, row after row from the south.
    std::vector<int> ArealDistribution(int columns, int rows) const;

    /// Keeps one point of each cell of a size above 0, in four lattices shifted by half a cell. Returns how many.
    int ThinOut_init(double cellSize, BlkArr<T_ps>& marks) const;
};

}  // namespace geostat
