// The plain C names of luNatNeigh, for callers that bind at run time and take the types from here:
//
//     auto* interpolate = engine.proc<decltype(::luNatNeigh)>("luNatNeigh");
//
// Each does what the operation of its name in the namespace does.
#pragma once

#include "engines/natneigh/luNatNeigh.h"
#include "platform/door.h"

LU_EXPORT decltype(natneigh::luComplexAggregationVarA) luComplexAggregationVarA;
LU_EXPORT decltype(natneigh::luComplexAggregation) luComplexAggregation;
LU_EXPORT decltype(natneigh::luComplexAggregation) luComplexAggregationStdCall;
LU_EXPORT decltype(natneigh::luGroupAggregation) luGroupAggregation;
LU_EXPORT decltype(natneigh::luNatNeigh) luNatNeigh;
LU_EXPORT decltype(natneigh::luNatNeigh) luNatNeighStdCall;
