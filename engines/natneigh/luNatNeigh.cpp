/*
 * Hands the work of each entry point to `spatial::runOperation` and returns the status that this
 * yields. The long argument list of `luComplexAggregation` is packed into the parameter struct and
 * goes through `luComplexAggregationVarA`, so both forms take the same path. No calculation is
 * done here.
 */
#include "engines/natneigh/luNatNeigh.h"

#include "engines/natneigh/aggregation/complex_aggregation.h"
#include "engines/natneigh/gridding/interpolation.h"
#include "engines/natneigh/groups/group_aggregation.h"
#include "engines/natneigh/status.h"
#include "spatial/operation.h"

namespace natneigh {

// The struct is copied but the strings it points to are not, so they must stay valid until the
// call returns.
LuErrorCode luComplexAggregationVarA(ComplexAggregationParams params) {
    return spatial::runOperation([&] { return runComplexAggregation(params); });
}

LuErrorCode luComplexAggregation(const char* pointFile, const char* outputName, std::int32_t technique,
                                 double densityExponent, double coincidentDistance, std::int32_t coincidentMethod,
                                 double aggregationDistance, std::int32_t statistics, double expectedExponent,
                                 std::int32_t writePointTable, std::int32_t extraTables, ProgressCallback progress) {
    // Keeps the low 16 bits: 65535 becomes -1, which is `Statistic::None`, and 65537 becomes 1.
    const auto lowHalf = [](std::int32_t word) { return static_cast<std::int16_t>(word); };
    // `metadataSource` has no counterpart among the arguments and stays null.
    return luComplexAggregationVarA({.pointFile = pointFile,
                                     .outputName = outputName,
                                     .technique = lowHalf(technique),
                                     .densityExponent = densityExponent,
                                     .coincidentDistance = coincidentDistance,
                                     .coincidentMethod = lowHalf(coincidentMethod),
                                     .aggregationDistance = aggregationDistance,
                                     .statistics = lowHalf(statistics),
                                     .expectedExponent = expectedExponent,
                                     .writePointTable = lowHalf(writePointTable),
                                     .extraTables = lowHalf(extraTables),
                                     .progress = progress});
}

LuErrorCode luGroupAggregation(const GroupAggregationParams* params) {
    return spatial::runOperation([&] {
        // Tested inside the operation, so that a null pointer is answered with a status like other
        // failures instead of an exception that reaches the caller.
        gridfile::require(params != nullptr, status::outOfRange);
        runGroupAggregation(*params);
    });
}

LuErrorCode luNatNeigh(NatNeighParams params) {
    return spatial::runOperation([&] { return interpolateProject(params); });
}

}  // namespace natneigh
