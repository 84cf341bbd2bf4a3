#pragma once

#include <optional>
#include <span>

#include "tables/geo/systems/coordsys_context.h"

namespace tabrix::geo {

/// The way between a caller's coordinates and the grid of a store: direct, or through geographic coordinates when the
/// caller works in another system. Every conversion tells whether it has a result.
class GridPassage {
public:
    GridPassage(const CoordSysContext& store, const CoordSysContext* working) : store_(store), working_(working) {}

    bool in(std::span<const TbxlPoint> points, IntPoint* out) const;
    bool in(const TbxlPoint& point, IntPoint& out) const { return in({&point, 1}, &out); }
    bool in(const TbxlRect& rect, IntRect& out) const;

    bool out(std::span<const IntPoint> points, TbxlPoint* out) const;
    bool out(const IntPoint& point, TbxlPoint& result) const { return out({&point, 1}, &result); }
    bool out(const IntRect& rect, TbxlRect& out) const;

    /// Which axes are reversed on the way, about a rectangle in the caller's coordinates.
    struct Mirror {
        bool x = false;
        bool y = false;
    };
    std::optional<Mirror> mirrorAt(TbxlRect rect) const;

private:
    const CoordSysContext& store_;
    const CoordSysContext* working_;
};

}  // namespace tabrix::geo
