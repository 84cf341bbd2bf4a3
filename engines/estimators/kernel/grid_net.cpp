/*
 * Instantiates the net templates for the kernel variant, so that their members are compiled here.
 */
#include "engines/estimators/grid_net_operations.h"
#include "engines/estimators/kernel/luKernel.h"

template struct estimators::T_net_head<kernel::NetVariant>;
template struct estimators::T_net_parm<kernel::NetVariant>;
