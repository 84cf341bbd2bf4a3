/*
 * Instantiates, in one place, the net templates that Vectorize.h declares extern.
 */
#include "engines/analysis/vectorize/Vectorize.h"
#include "engines/estimators/grid_net_operations.h"

template struct estimators::T_net_head<vectorize::NetVariant>;
template struct estimators::T_net_parm<vectorize::NetVariant>;
