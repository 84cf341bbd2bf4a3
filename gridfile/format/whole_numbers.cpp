#include "gridfile/format/whole_numbers.h"

#include <cmath>
#include <limits>

#include "gridfile/format/vectorised.h"

namespace gridfile {
namespace {

LU_VECTORISED void roundAll(std::span<float> values) {
    for (float& value : values) value = std::rint(value);
}

}  // namespace

StorageKind storageKeepingApart(const ValueRange& wholeNumbers) {
    const double lo = wholeNumbers.lo;
    const double hi = wholeNumbers.hi;
    const StorageKind narrowest = storageForWholeNumbers(lo, hi);
    const double step = CellCoding(lo, hi, bytesPerCell(narrowest)).step();
    if (step == 1) return narrowest;  // exact
    const double toFloat = std::max(std::abs(lo), std::abs(hi)) * std::numeric_limits<float>::epsilon();
    const double toCode = 0.505 * step;  // the coding's factor is rounded, too
    return toCode + std::min(toFloat, step / 2) < 0.5 ? narrowest : StorageKind::Codes32;
}

LU_VECTORISED bool areWhole(std::span<const float> values, float tolerance) {
    // Null is whole, too.
    unsigned others = 0;
    for (const float value : values) others |= unsigned{std::abs(value - std::rint(value)) > tolerance};
    return others == 0;
}

WholeNumbers::WholeNumbers(const CellCoding& coding) : coding_(coding) {
    constexpr std::uint32_t largest16BitCode = 65535;
    if (coding.largestCode() != largest16BitCode || coding.step() <= 0.5 || coding.step() > 1) return;
    byCode_.assign(largest16BitCode + 1, 0.5F);
    byCode_[0] = readNullValue;
    // Other programs may have rounded what lies halfway between two codes to the other.
    for (const double halfway : {-0.01, 0.01, 0.0}) {
        for (double number = std::ceil(coding.lo()); number <= coding.hi(); ++number) {
            byCode_[coding.encode(number + halfway)] = static_cast<float>(number);
        }
    }
}

float WholeNumbers::of(std::uint32_t code) const {
    return areFoundByCode() ? byCode_[code] : std::rint(coding_.decode(code));
}

template <class Code>
void WholeNumbers::decodeAll(std::span<const Code> codes, std::span<float> values) const {
    if (areFoundByCode()) {
        std::ranges::transform(codes, values.begin(), [this](Code code) { return byCode_[code]; });
    } else {
        coding_.decode(codes, values);
        roundAll(values);
    }
}

void WholeNumbers::decode(std::span<const std::uint16_t> codes, std::span<float> values) const {
    decodeAll(codes, values);
}

void WholeNumbers::decode(std::span<const std::uint32_t> codes, std::span<float> values) const {
    decodeAll(codes, values);
}

}  // namespace gridfile
