#include <array>
#include <cmath>

#include "platform/text.h"
#include "spatial/coordinates/coord_sys.h"
#include "spatial/operation.h"
#include "spatial/system/loaded_modules.h"
#include "tables/Tabrix.h"
#include "tables/geo/systems.h"

namespace spatial {
namespace {

namespace geo = tabrix::geo;

constexpr std::size_t longestUnitName = sizeof "survey ft";
constexpr double roundTripTolerance = 1e-6;

std::optional<TbxlCoordSys> parseQuietly(const char* clause) noexcept {
    return gridfile::guardedOr(std::nullopt, [&] { return parseClause(textOf(clause)); });
}

/// Of the host's units, those that a grid can have.
std::string_view gridUnitName(int units) {
    const std::string_view name = geo::unitName(units);
    return gridfile::unitOfClauseName(name) != gridfile::GridUnitCode::Unknown ? name : std::string_view();
}

int unitsOfClause(const char* clause) {
    const std::optional<TbxlCoordSys> system = parseQuietly(clause);
    return system ? unitsOf(*system) : geo::unit::degree;
}

int doSystemsMatch(const char* firstClause, const char* secondClause, bool ignoreBounds) {
    const tabrix::LibraryUse library;
    const std::optional<TbxlCoordSys> first = parseQuietly(firstClause);
    const std::optional<TbxlCoordSys> second = parseQuietly(secondClause);
    if (!first || !second) return 0;
    // Every NonEarth grid carries its own frame as Bounds, so no two of them would ever match.
    const bool isPlan = first->projectionId == tabrix::nonEarthProjection;
    return tabrix::TbxlCompareCoordSys(&*first, &*second, ignoreBounds || isPlan) ? 1 : 0;
}

TbxlCoordSys systemFromEither(const char* clause, const TbxlCoordSys* record) {
    if (clause != nullptr) return systemOf(clause);
    require(record != nullptr, status::badCoordSys, "neither clause nor record is given");
    return *record;
}

}  // namespace

LuErrorCode luGetUnitsFromCoordSys(const char* clause, char* unitName) {
    if (unitName != nullptr) platform::copyText(unitName, longestUnitName, gridUnitName(unitsOfClause(clause)));
    return status::ok;
}

LuErrorCode luGetUnitsNumFromCoordSys(const char* clause, std::int32_t* unitNumber) {
    return runOperation([&] {
        const int units = unitsOfClause(clause);
        given(unitNumber) = gridUnitName(units).empty() ? static_cast<int>(gridfile::unknownUnitsCode) : units;
    });
}

int luCoordString2CoordStruct(const char* clause, TbxlCoordSys* system) {
    if (system == nullptr) return 0;
    const std::optional<TbxlCoordSys> parsed = parseQuietly(clause);
    *system = parsed.value_or(TbxlCoordSys{});
    return parsed ? 1 : 0;
}

LuErrorCode CoordStruct2CoordString(const TbxlCoordSys* system, char* clause) {
    return runOperation(
        [&] { platform::copyText(&given(clause), gridfile::coordSysBufferSize, clauseOf(given(system))); });
}

int luDoCoordSysMatch(const char* first, const char* second) {
    return doSystemsMatch(first, second, false);
}

int luDoCoordSysMatchNoBounds(const char* first, const char* second) {
    return doSystemsMatch(first, second, true);
}

int IsCoordSysLatLong(const char* clause) {
    const std::optional<TbxlCoordSys> system = parseQuietly(clause);
    return system && system->projectionId == tabrix::longLatProjection ? 1 : 0;
}

int IsCoordSysProjectedEarth(const char* clause) {
    const std::optional<TbxlCoordSys> system = parseQuietly(clause);
    return system && system->projectionId > tabrix::longLatProjection ? 1 : 0;
}

LuErrorCode luGetCoordSysName(const char* clause, char* name) {
    return runOperation([&] {
        using NameInHost = int(const char* clause, char* name, int maximumLength);
        constexpr int longestName = gridfile::coordSysBufferSize - 1;
        gridfile::requireArguments(clause, name);
        if (callGridManager<NameInHost>("luGetCoordinateSystemName", clause, name, longestName)) return;
        const std::optional<TbxlCoordSys> system = parseClause(clause);
        if (system && tabrix::TbxlFindProjectionName(&*system, name)) return;
        platform::copyText(name, gridfile::coordSysBufferSize, "Unavailable");
    });
}

LuErrorCode luReProjectPoints(const std::int32_t* count, double* points, const char* sourceClause,
                              const char* targetClause, const TbxlCoordSys* source, const TbxlCoordSys* target) {
    return runOperation([&] {
        const tabrix::LibraryUse library;
        const TbxlCoordSys from = systemFromEither(sourceClause, source);
        const TbxlCoordSys to = systemFromEither(targetClause, target);
        if (given(count) <= 0 || tabrix::TbxlCompareCoordSys(&from, &to, true)) return;
        Reprojection(from, to).convertAll(std::span(reinterpret_cast<Point*>(&given(points)), *count));
    });
}

LuErrorCode luCalculateDistance(const char* clause, double x1, double y1, double x2, double y2, std::int32_t unitCode,
                                double* distance) {
    return runOperation([&] {
        const tabrix::LibraryUse library;
        const TbxlCoordSys system = systemOf(textOf(clause));
        const tabrix::TbxlObject from = pointObject({x1, y1});
        const tabrix::TbxlObject to = pointObject({x2, y2});
        tabrix::checkResult(tabrix::TbxlPointDistance(distance, &from, &to, &system, unitCode, 0));
    });
}

LuErrorCode luTestProjectionConversion(const char* sourceClause, const char* targetClause, double x, double y) {
    return runOperation([&] {
        const tabrix::LibraryUse library;
        const TbxlCoordSys source = systemOf(textOf(sourceClause));
        const TbxlCoordSys target = systemOf(textOf(targetClause));
        std::array point{Point{x, y}};
        Reprojection(source, target).convertAll(point);
        Reprojection(target, source).convertAll(point);
        const double size = std::max(std::hypot(x, y), 1.0);
        return distanceBetween(point[0], {x, y}) <= roundTripTolerance * size ? status::ok : status::stepFailed;
    });
}

}  // namespace spatial
