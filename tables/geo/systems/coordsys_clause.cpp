/*
 * Turns the words of a CoordSys clause into a context ready for work. Control runs through small
 * readers that take tokens from one shared Scanner in a fixed order: system, affine, bounds,
 * SupportMZ. What they read gathers in a ProjectionList, and only a clause read to its end becomes
 * a context. A failed check throws; ParseCoordSysText alone turns a TableError into an empty
 * result.
 */
#include "tables/geo/systems/coordsys_clause.h"

#include <vector>

#include "platform/numbers.h"
#include "tables/geo/systems/geo_errors.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/expression.h"

namespace tabrix::geo {
namespace {

constexpr std::size_t maxProjectionValues = 29;

ProjectionValue parseValue(Scanner& scanner) {
    const TableValue value = CompileConstExpr(scanner);
    if (value.kind == FieldType::Char) return value.text;
    return convertedValue(value, FieldType::Float).real;
}

ProjectionList parseProjection(Scanner& scanner) {
    std::vector<ProjectionValue> values;
    // Reading comes before testing, so there is at least one value and values.front() below
    // exists.
    do {
        values.push_back(parseValue(scanner));
    } while (scanner.accept(",") && values.size() < maxProjectionValues);

    const ProjectionList list = ParseProjectionParams(values);
    const std::string number = platform::formatExact(std::get<double>(values.front()));
    // Both checks together demand equality: where 4 values are used, 5 given throw the first error
    // and 3 the second.
    require(values.size() <= list.valuesUsed, error::tooManyProjectionValues, number);
    require(values.size() >= list.valuesUsed, error::tooFewProjectionValues, number);
    return list;
}

ProjectionList parseEarth(Scanner& scanner) {
    if (scanner.accept("projection")) return parseProjection(scanner);
    ProjectionList list;
    list.projectionId = longLatProjection;
    InitDefaultCoordSysParams(list.params);
    return list;
}

void parseAffine(Scanner& scanner, CoordSysParams& params) {
    const std::int16_t units = ParseCoordSysUnits(scanner);
    std::array<double, 6> coefficients{};
    for (double& coefficient : coefficients) {
        // A comma stands before the first coefficient too, since the unit name precedes it.
        scanner.ExpectToken(",");
        coefficient = ParseNumber(scanner);
    }
    setAffine(params, units, coefficients);
}

TbxlRect parseBounds(Scanner& scanner) {
    scanner.ExpectToken("bounds");
    const auto [x1, y1] = ParsePointPair(scanner);
    const auto [x2, y2] = ParsePointPair(scanner);
    return {x1, y1, x2, y2};
}

}  // namespace

std::optional<CoordSysContext> ParseCoordSysClause(Scanner& scanner, WithBounds withBounds) {
    const bool earth = scanner.accept("earth");
    if (!earth && !scanner.accept("nonearth")) return std::nullopt;

    ProjectionList system =
        earth ? parseEarth(scanner) : ProjectionList{nonEarthProjection, nonEarthParams(ParseCoordSysUnits(scanner))};
    if (scanner.accept("affine")) parseAffine(scanner, system.params);
    const bool needsBounds = withBounds == WithBounds::Yes && !earth;
    // Written bounds are read even when they don't count, to bring the scanner to SupportMZ; the
    // test of withBounds below then drops them.
    if (needsBounds || scanner.TokenIs("bounds")) system.bounds = parseBounds(scanner);
    if (scanner.accept("supportmz")) system.params.supportMZ = 1;

    CoordSysContext context;
    InitCoordSysProjection(context, system.projectionId, system.params);
    // Must follow the set-up, which lays the default grid and would overwrite these bounds.
    if (withBounds == WithBounds::Yes && system.bounds) SetCoordSysBounds(context, *system.bounds);
    return context;
}

std::int16_t ParseCoordSysUnits(Scanner& scanner) {
    scanner.ExpectToken("units");
    return distanceUnitNamed(ParseString(scanner));
}

std::optional<CoordSysContext> ParseCoordSysText(std::string_view text, WithBounds withBounds) {
    try {
        Scanner scanner(text);
        scanner.accept("coordsys");
        return ParseCoordSysClause(scanner, withBounds);
    } catch (const TableError&) {
        return std::nullopt;
    }
}

}  // namespace tabrix::geo
