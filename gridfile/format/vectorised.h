#pragma once

/// Compiles a loop over cells once for each width of vector; the processor's own is chosen when the library loads.
/// All give the same bits, since the build never contracts floating-point operations.
/// Clang, which builds the fuzzer, loses inline functions that such clones call.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__) && !defined(__clang__)
#define LU_VECTORISED __attribute__((target_clones("arch=x86-64-v4", "avx2", "default")))
#else
#define LU_VECTORISED
#endif

/// Marks the helpers of such a loop, which would otherwise stay plain functions of the narrowest width.
#define LU_IN_LOOP [[gnu::always_inline]] inline
