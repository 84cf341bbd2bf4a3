#pragma once

/// Compiles a loop over cells once more for each wider set of vector instructions; the widest that the processor has
/// is chosen when the library is loaded. Without contraction of multiply and add they all give the same bits.
#if defined(__x86_64__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__)
#define LU_WIDE_LOOP __attribute__((target_clones("avx512f", "avx2", "default")))
#else
#define LU_WIDE_LOOP
#endif
