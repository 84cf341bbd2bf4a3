// A driver library that has only the first of its entry points.
#include "platform/door.h"

LU_EXPORT bool SrvBeginTransaction(void*) {
    return false;
}
