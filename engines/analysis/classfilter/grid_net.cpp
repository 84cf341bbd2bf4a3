/*
 * Instantiates here, once, the two grid net templates that luClassFilter.h declares extern.
 */
#include "engines/analysis/classfilter/luClassFilter.h"
#include "engines/estimators/grid_net_operations.h"

template struct estimators::T_net_head<classfilter::NetVariant>;
template struct estimators::T_net_parm<classfilter::NetVariant>;
