#include "engines/natneigh/exports.h"

using gridfile::LuErrorCode;

LU_EXPORT LuErrorCode luComplexAggregationVarA(natneigh::ComplexAggregationParams params) {
    return natneigh::luComplexAggregationVarA(params);
}

LU_EXPORT LuErrorCode luComplexAggregation(const char* pointFile, const char* outputName, std::int32_t technique,
                                           double densityExponent, double coincidentDistance,
                                           std::int32_t coincidentMethod, double aggregationDistance,
                                           std::int32_t statistics, double expectedExponent,
                                           std::int32_t writePointTable, std::int32_t extraTables,
                                           platform::ProgressCallback progress) {
    return natneigh::luComplexAggregation(pointFile, outputName, technique, densityExponent, coincidentDistance,
                                          coincidentMethod, aggregationDistance, statistics, expectedExponent,
                                          writePointTable, extraTables, progress);
}
LU_ALIAS(luComplexAggregationStdCall, luComplexAggregation);

LU_EXPORT LuErrorCode luGroupAggregation(const natneigh::GroupAggregationParams* params) {
    return natneigh::luGroupAggregation(params);
}

LU_EXPORT LuErrorCode luNatNeigh(natneigh::NatNeighParams params) {
    return natneigh::luNatNeigh(params);
}
LU_ALIAS(luNatNeighStdCall, luNatNeigh);
