// A library that links the counter and exports one of its names too.
#include "platform/door.h"

extern "C" const char* nameSeenByCounter();

LU_EXPORT const char* ownName() {
    return "twin";
}
LU_EXPORT const char* nameSeenByTwin() {
    return ownName();
}
LU_EXPORT const char* askCounter() {
    return nameSeenByCounter();
}
LU_ALIAS(ownNameStdCall, ownName);
