#include "tables/geo/systems/coordsys_clause.h"

#include <vector>

#include "platform/numbers.h"
#include "tables/errors/error_list.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/systems/geo_errors.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/expression.h"

namespace tabrix::geo {
namespace {

constexpr std::size_t maxProjectionValues = 29;

std::optional<ProjectionValue> parseValue(Scanner& scanner) {
    const auto value = CompileConstExpr(scanner);
    if (!value) return std::nullopt;
    if (value->kind == FieldType::Char) return value->text;
    return ValueToDouble(*value);
}

std::optional<ProjectionList> parseProjection(Scanner& scanner) {
    std::vector<ProjectionValue> values;
    do {
        auto value = parseValue(scanner);
        if (!value) return std::nullopt;
        values.push_back(std::move(*value));
    } while (scanner.accept(",") && values.size() < maxProjectionValues);

    auto list = ParseProjectionParams(values);
    if (!list || list->valuesUsed == values.size()) return list;
    PushError(values.size() > list->valuesUsed ? error::tooManyProjectionValues : error::tooFewProjectionValues,
              platform::formatExact(std::get<double>(values.front())));
    return std::nullopt;
}

std::optional<ProjectionList> parseEarth(Scanner& scanner) {
    if (scanner.accept("projection")) return parseProjection(scanner);
    ProjectionList list;
    list.projectionId = longLatProjection;
    InitDefaultCoordSysParams(list.params);
    return list;
}

std::optional<ProjectionList> parseNonEarth(Scanner& scanner) {
    const auto units = ParseCoordSysUnits(scanner);
    if (!units) return std::nullopt;
    return ProjectionList{nonEarthProjection, nonEarthParams(*units), std::nullopt};
}

bool parseAffine(Scanner& scanner, CoordSysParams& params) {
    const auto units = ParseCoordSysUnits(scanner);
    if (!units) return false;
    std::array<double, 6> coefficients{};
    for (double& coefficient : coefficients) {
        const auto number = scanner.ExpectToken(",") ? ParseNumber(scanner) : std::nullopt;
        if (!number) return false;
        coefficient = *number;
    }
    return setAffine(params, *units, coefficients);
}

std::optional<TbxlRect> parseBounds(Scanner& scanner) {
    const auto first = scanner.ExpectToken("bounds") ? ParsePointPair(scanner) : std::nullopt;
    const auto second = first ? ParsePointPair(scanner) : std::nullopt;
    if (!second) return std::nullopt;
    TbxlRect bounds{first->first, first->second, second->first, second->second};
    NormalizeRect(bounds);
    return bounds;
}

}  // namespace

bool ParseCoordSysClause(Scanner& scanner, std::int16_t& projectionId, CoordSysParams& params, TbxlRect* bounds) {
    const bool earth = scanner.accept("earth");
    if (!earth && !scanner.accept("nonearth")) return true;

    auto system = earth ? parseEarth(scanner) : parseNonEarth(scanner);
    if (!system) return false;
    if (scanner.accept("affine") && !parseAffine(scanner, system->params)) return false;
    if (scanner.TokenIs("bounds") || (bounds && !earth)) {
        system->bounds = parseBounds(scanner);
        if (!system->bounds) return false;
    }
    if (scanner.accept("supportmz")) system->params.supportMZ = 1;

    projectionId = system->projectionId;
    params = system->params;
    if (bounds) *bounds = system->bounds ? *system->bounds : GetProjectionDefaultBounds(projectionId, params);
    return true;
}

std::optional<std::int16_t> ParseCoordSysUnits(Scanner& scanner) {
    const auto name = scanner.ExpectToken("units") ? ParseString(scanner) : std::nullopt;
    return name ? distanceUnitNamed(*name) : std::nullopt;
}

bool ParseCoordSysText(CoordSysContext& context, std::string_view text, bool withBounds) {
    const ErrorMark mark;
    Scanner scanner(text);
    scanner.accept("coordsys");

    std::int16_t projectionId = -1;
    CoordSysParams params;
    TbxlRect bounds{};
    const bool parsed = ParseCoordSysClause(scanner, projectionId, params, withBounds ? &bounds : nullptr);
    mark.dropErrors();
    if (!parsed || scanner.failed() || projectionId < 0) return false;

    InitCoordSysProjection(context, projectionId, params);
    if (withBounds) SetCoordSysBounds(context, bounds);
    return true;
}

}  // namespace tabrix::geo
