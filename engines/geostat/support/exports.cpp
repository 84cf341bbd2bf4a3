/*
 * Exports the geostatistics helpers as plain entry points. Each one mainly forwards to its
 * namesake in `geostat`, adapting pointers, counts and text buffers on the way and answering some
 * unusable arguments itself.
 */
#include <algorithm>
#include <cstring>

#include "engines/geostat/support/luSupport.h"
#include "platform/door.h"

using gridfile::LuErrorCode;

/// `header` receives the 698 bytes of the file's header.
LU_EXPORT LuErrorCode ArrangeData(const char* pointFile, char* header, geostat::TTable* table) {
    spatial::PointFileHeader fields;
    const LuErrorCode status = geostat::ArrangeData(pointFile, header ? &fields : nullptr, table);
    // The header is encoded only after success, so a failed call leaves the caller's bytes as they
    // were.
    if (status == gridfile::status::ok && header) std::ranges::copy(spatial::PointFile3D::encode(fields), header);
    return status;
}

LU_EXPORT void DeleteTable(geostat::TTable* table) {
    geostat::DeleteTable(table);
}

LU_EXPORT LuErrorCode SetKrigControl(geostat::KrigControl* control, const geostat::TTable* table) {
    if (!control || !table) return gridfile::reported(gridfile::status::outOfRange);
    geostat::SetKrigControl(*control, *table);
    return gridfile::status::ok;
}

LU_EXPORT gridfile::GridHeader* OpenGridByName(const char* path) {
    return geostat::OpenGridByName(path);
}

/// The buffer holds `width` characters and a terminator, or as many as the whole digits need.
LU_EXPORT char* ftoa(double value, char* buffer, int width, int decimals) {
    return gridfile::guardedOr(nullptr, [&] {
        gridfile::require(buffer != nullptr, gridfile::status::outOfRange);
        const std::string text = geostat::ftoa(value, width, decimals);
        // The extra byte is the terminator. The whole text is copied even if longer than `width`,
        // so the buffer must have room for it.
        return static_cast<char*>(std::memcpy(buffer, text.c_str(), text.size() + 1));
    });
}

LU_EXPORT int def_precision(int width, float a, float b) {
    return gridfile::guardedOr(0, [&] { return geostat::def_precision(width, a, b); });
}

LU_EXPORT float LinearInterpolation(const float* table, float start, float x, float step, int count, float null) {
    // `null` is the marker for a missing value, not a pointer; it is the answer when there is no
    // table or no entry. Testing the count first also keeps a negative one from becoming a huge
    // span.
    return table && count > 0 ? geostat::LinearInterpolation({table, std::size_t(count)}, start, x, step, null) : null;
}
