// A point file whose records carry a key and perhaps a second value: a header of 1294 bytes, then the records.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engines/natneigh/frame.h"

namespace natneigh {

struct AttributeHeader {
    std::string valueColumn;
    std::string keyColumn;
    std::string extraColumn;
    std::string coordSys;
    bool hasExtras = false;
    bool wantsKeyTable = false;
    std::uint16_t keyLength = 0;
    double nullValue = 0;
    std::string pointTablePath;
    std::string keyTablePath;

    /// Within a ten-thousandth, since records hold it in single precision.
    bool isNull(double value) const { return std::abs(value - nullValue) <= 1e-4 * std::abs(nullValue); }
};

struct KeyedPoint {
    Point2 place;
    float value;
    float extra;
    std::int32_t key;   ///< a position in `AttributePoints::keys`
    std::int32_t cell;  ///< not in the file
};

struct AttributePoints {
    AttributeHeader header;
    std::vector<std::string> keys;  ///< distinct, in ascending byte order
    std::vector<KeyedPoint> points;
};

/// Refuses a file that is cut short or holds a number that is not finite as status::readFailed, one of another kind as
/// wrongFileKind, and one that wants a table of keys shorter than 2 bytes as outOfRange.
AttributePoints readAttributePoints(const std::string& path);

}  // namespace natneigh
