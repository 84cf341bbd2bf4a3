/*
 * A library whose load hook returns false, so loading it fails.
 */
#include "platform/module.h"

LU_MODULE{.onLoad = [] { return false; }};
