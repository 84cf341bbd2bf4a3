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

    /// Whether a value is the null value, within a ten-thousandth, since records hold it in single precision.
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

/// Reads such a file. Throws status::readFailed when it is cut short or holds a number that is not finite,
/// wrongFileKind for one of another kind, and outOfRange when it wants a table of keys shorter than 2 bytes.
AttributePoints readAttributePoints(const std::string& path);

}  // namespace natneigh
