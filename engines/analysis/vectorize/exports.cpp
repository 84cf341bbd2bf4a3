/*
 * Exports both functions under global names and passes the references on, so that the caller's own
 * pointers and count are set.
 */
#include "engines/analysis/vectorize/Vectorize.h"

LU_EXPORT int Vectorize(int rows, int cols, std::uint8_t* raster, int mode, std::int32_t*& x, std::int32_t*& y,
                        std::int32_t& count) {
    return vectorize::Vectorize(rows, cols, raster, mode, x, y, count);
}

LU_EXPORT void delete_xy_bounds(std::int32_t*& x, std::int32_t*& y) {
    vectorize::delete_xy_bounds(x, y);
}
