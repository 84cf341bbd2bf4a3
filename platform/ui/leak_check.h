// For the one source with main() of a program that has windows: the leak checker asks only the program itself.
#pragma once

#include "platform/door.h"

/// The font library links its records by offsets, which the checker cannot follow and takes for leaks.
LU_EXPORT const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}
