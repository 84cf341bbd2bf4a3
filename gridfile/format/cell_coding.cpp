/*
 * Converts whole runs of cells between values and codes, and finds the extremes of a run. The
 * public methods hand a copy of the coding to free loops marked for vectorising, which apply the
 * single-cell encode and decode of the class. The input span sets the number of cells, and the
 * output must have room for as many, since its length is not looked at.
 */
#include "gridfile/format/cell_coding.h"

#include <array>
#include <cmath>
#include <limits>

#include "gridfile/format/vectorised.h"

namespace gridfile {
namespace {

constexpr float largestFloat = std::numeric_limits<float>::max();

/// Codes per unit of z. For 16-bit cells the format holds it in single precision, as far as that reaches.
double codingFactor(double range, double steps, int width) {
    // A range that is empty, reversed or NaN gets factor 0 instead of a division by zero; with
    // equal ends every value that isn't null then encodes to 1, which decodes to the lower end.
    if (!(range > 0)) return 0;
    const float single = static_cast<float>(steps) / static_cast<float>(range);
    // The single-precision quotient can overflow or lose its digits: 65534 over a range of 1e-40
    // is infinite as a float but finite as a double.
    return width != 4 && std::isnormal(single) ? single : steps / range;
}

// The loops take the coding by value: no store can then change it, and its fields stay in registers.

LU_VECTORISED void encode16(CellCoding coding, std::span<const float> values, std::uint16_t* codes) {
    // The cast loses nothing as long as the coding was made for width 2, whose largest code is
    // 65535.
    for (std::size_t i = 0; i < values.size(); ++i) codes[i] = static_cast<std::uint16_t>(coding.encode(values[i]));
}

LU_VECTORISED void encode32(CellCoding coding, std::span<const float> values, std::uint32_t* codes) {
    for (std::size_t i = 0; i < values.size(); ++i) codes[i] = coding.encode(values[i]);
}

LU_VECTORISED void decode16(CellCoding coding, std::span<const std::uint16_t> codes, float* values) {
    for (std::size_t i = 0; i < codes.size(); ++i) values[i] = coding.decode(codes[i]);
}

LU_VECTORISED void decode32(CellCoding coding, std::span<const std::uint32_t> codes, float* values) {
    for (std::size_t i = 0; i < codes.size(); ++i) values[i] = coding.decode(codes[i]);
}

LU_VECTORISED bool anyOutside(std::span<const float> values, float lo, float hi) {
    unsigned outside = 0;
    for (const float value : values) {
        // Bitwise operators evaluate every term, so the loop has no branch that would hinder
        // vectorising.
        outside |= unsigned{!isNull(value)} & (unsigned{!(value >= lo)} | unsigned{!(value <= hi)});
    }
    return outside != 0;
}

LU_VECTORISED ValueRange rangeOf(std::span<const float> values) {
    // Separate extremes for each lane, since the compiler may not reorder a reduction of floats itself.
    constexpr std::size_t lanes = 64;
    std::array<float, lanes> lo;
    std::array<float, lanes> hi;
    // The start values are neutral, so a lane that meets only nulls doesn't affect the result.
    lo.fill(largestFloat);
    hi.fill(nullValue);
    for (std::size_t first = 0; first < values.size(); first += lanes) {
        // The last round may be short: 100 values give rounds of 64 and 36.
        const std::size_t count = std::min(lanes, values.size() - first);
        for (std::size_t lane = 0; lane < count; ++lane) {
            const float value = values[first + lane];
            lo[lane] = std::min(lo[lane], isNull(value) ? largestFloat : value);
            hi[lane] = std::max(hi[lane], isNull(value) ? nullValue : value);
        }
    }
    const float highest = *std::max_element(hi.begin(), hi.end());
    // Any real value lies above nullValue, so a null maximum means that none was met.
    if (isNull(highest)) return {};
    return {*std::min_element(lo.begin(), lo.end()), std::min(highest, largestFloat), false};
}

}  // namespace

// Members are set in the order of their declaration, and the later ones read the earlier. For 0 to
// 65534 at width 2, step and factor are both 1: value 10 gives 11.5, cut to code 11, which decodes
// to 10.
CellCoding::CellCoding(double lo, double hi, int width)
    : lo_(roundedToSingle(lo)),
      hi_(roundedToSingle(hi)),
      largestCode_(width == 4 ? 4294967295.0 : 65535.0),
      step_((hi_ - lo_) / (largestCode_ - 1)),
      factor_(codingFactor(hi_ - lo_, largestCode_ - 1, width)) {}

bool CellCoding::acceptsAll(std::span<const float> values) const {
    return !anyOutside(values, lo(), hi());
}

void CellCoding::encode(std::span<const float> values, std::span<std::uint16_t> codes) const {
    encode16(*this, values, codes.data());
}

void CellCoding::encode(std::span<const float> values, std::span<std::uint32_t> codes) const {
    encode32(*this, values, codes.data());
}

void CellCoding::decode(std::span<const std::uint16_t> codes, std::span<float> values) const {
    decode16(*this, codes, values.data());
}

void CellCoding::decode(std::span<const std::uint32_t> codes, std::span<float> values) const {
    decode32(*this, codes, values.data());
}

void ValueRange::include(std::span<const float> values) {
    include(rangeOf(values));
}

void ValueRange::include(const ValueRange& other) {
    // An empty range has ends of 0, which would otherwise be drawn into the result.
    if (other.empty) return;
    *this = empty ? other : ValueRange{std::min(lo, other.lo), std::max(hi, other.hi), false};
}

}  // namespace gridfile
