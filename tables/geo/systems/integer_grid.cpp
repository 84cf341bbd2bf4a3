/*
 * Turns coordinates into grid steps, by subtracting the grid's centre and multiplying by its
 * scale, and steps back into coordinates. Points and object rectangles go to the nearest step and
 * are refused outside the 32-bit range, while a search window is rounded outwards and clamped. Two
 * opposite corners are enough for a rectangle here, since each axis is scaled by itself.
 */
#include "tables/geo/systems/integer_grid.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tabrix::geo {
namespace {

constexpr double lowestStep = std::numeric_limits<std::int32_t>::min();
constexpr double highestStep = std::numeric_limits<std::int32_t>::max();

TbxlPoint stepsOf(TbxlPoint point, const IntegerGrid& grid) {
    return {(point.x - grid.centre.x) * grid.scale, (point.y - grid.centre.y) * grid.scale};
}

/// False for NaN, too.
bool fitsGrid(double steps) {
    // The half step admits what still rounds to an end of the range: 2147483647.4 becomes
    // 2147483647, but 2147483647.5 would round one too far.
    return steps > lowestStep - 0.5 && steps < highestStep + 0.5;
}

/// std::round without the call: adding the largest double below a half rounds every case alike.
std::int32_t roundSteps(double steps) {
    // A plain 0.5 would lift 0.49999999999999994 to 1; with this constant it stays 0, and 2.5
    // still reaches 3.
    return static_cast<std::int32_t>(steps + std::copysign(0.49999999999999994, steps));
}

// The clamp must come before the cast, which is undefined for a double outside the integer's
// range.
std::int32_t cutToGrid(double steps) {
    return static_cast<std::int32_t>(std::clamp(steps, lowestStep, highestStep));
}

}  // namespace

bool CoordToMapPoints(std::span<const TbxlPoint> in, IntPoint* out, const CoordSysContext& context) {
    for (const TbxlPoint& point : in) {
        const TbxlPoint steps = stepsOf(point, context.grid);
        if (!fitsGrid(steps.x) || !fitsGrid(steps.y)) return false;
        *out++ = {roundSteps(steps.x), roundSteps(steps.y)};
    }
    return true;
}

bool CoordToMapRect(const TbxlRect& in, IntRect& out, const CoordSysContext& context) {
    const std::array<TbxlPoint, 2> corners{{{in.xMin, in.yMin}, {in.xMax, in.yMax}}};
    std::array<IntPoint, 2> mapped;
    if (!CoordToMapPoints(corners, mapped.data(), context)) return false;
    // Puts the corners in order, as the input may have its ends either way round.
    out = MakeIntRect(mapped[0], mapped[1]);
    return true;
}

void MapToCoordPoints(std::span<const IntPoint> in, TbxlPoint* out, const CoordSysContext& context) {
    for (const IntPoint point : in) *out++ = mapToCoord(point, context);
}

void MapToCoordRect(const IntRect& in, TbxlRect& out, const CoordSysContext& context) {
    const TbxlPoint low = mapToCoord({in.xMin, in.yMin}, context);
    const TbxlPoint high = mapToCoord({in.xMax, in.yMax}, context);
    out = {low.x, low.y, high.x, high.y};
}

IntRect gridWindow(const TbxlRect& window, const CoordSysContext& context) {
    TbxlRect ordered = window;
    NormalizeRect(ordered);
    const TbxlPoint low = stepsOf({ordered.xMin, ordered.yMin}, context.grid);
    const TbxlPoint high = stepsOf({ordered.xMax, ordered.yMax}, context.grid);
    // A window wholly off the grid, or one with NaN, gives the empty rectangle. Without this test
    // the clamp would squeeze a window beyond the edge into a strip along it.
    if (!(low.x <= highestStep && low.y <= highestStep && high.x >= lowestStep && high.y >= lowestStep)) return {};
    // Steps from 2.3 to 4.1 give 2 to 5, so no object at the rim is missed.
    return {cutToGrid(std::floor(low.x)), cutToGrid(std::floor(low.y)), cutToGrid(std::ceil(high.x)),
            cutToGrid(std::ceil(high.y))};
}

}  // namespace tabrix::geo
