// A library with state, ordinals and hooks.
#include "platform/module.h"

namespace {

int loads = 0;
int* unloadsToCount = nullptr;

constexpr platform::Ordinal ordinals[] = {{101, "nextNumber"}, {102, "loadCount"}};

}  // namespace

/// A static of an inline function is the kind of state that most easily survives an unloading.
inline LU_DOOR int& counter() {
    static int count = 0;
    return count;
}

LU_EXPORT int nextNumber() {
    return ++counter();
}
LU_EXPORT int loadCount() {
    return loads;
}
LU_EXPORT void countUnloadsIn(int* count) {
    unloadsToCount = count;
}
LU_EXPORT const char* ownName() {
    return "counter";
}
LU_EXPORT const char* nameSeenByCounter() {
    return ownName();
}

LU_MODULE{
    .version = "1, 2",
    .ordinals = ordinals,
    .onLoad = [] { return ++loads > 0; },
    .onUnload =
        [] {
            if (unloadsToCount) ++*unloadsToCount;
        },
};
