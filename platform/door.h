// What a library shows to the outside. Everything else is hidden.
#pragma once

/// Opens a namespace to those who link the library: `namespace gridfile LU_DOOR {`.
#define LU_DOOR __attribute__((visibility("default")))

/// A plain C name, for callers that bind at run time.
#define LU_EXPORT extern "C" __attribute__((visibility("default")))

/// A second plain C name for an export defined in the same file.
#define LU_ALIAS(twin, original) LU_EXPORT decltype(original) twin __attribute__((alias(#original)))
