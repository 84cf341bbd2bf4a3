#include "tables/text/sort_order.h"

#include <array>
#include <span>

#include "tables/text/charset.h"

namespace tabrix {
namespace {

using Weights = std::array<std::uint8_t, 256>;

constexpr std::uint16_t Crc16(std::span<const std::uint8_t> bytes) {
    constexpr unsigned reflectedPolynomial = 0xA001;
    unsigned crc = 0;
    for (const std::uint8_t byte : bytes) {
        crc ^= byte;
        for (int bit = 0; bit < 8; ++bit) crc = (crc & 1U) != 0 ? (crc >> 1U) ^ reflectedPolynomial : crc >> 1U;
    }
    return static_cast<std::uint16_t>(crc);
}

/// Gives the bytes from `first` on the weights of these letters; "*" leaves a byte as it is.
constexpr Weights folded(Weights weights, std::size_t first, std::string_view letters) {
    for (std::size_t i = 0; i < letters.size(); ++i) {
        if (letters[i] != '*') weights[first + i] = static_cast<std::uint8_t>(letters[i]);
    }
    return weights;
}

constexpr Weights byteValues() {
    Weights weights{};
    for (std::size_t byte = 0; byte < weights.size(); ++byte) weights[byte] = static_cast<std::uint8_t>(byte);
    return weights;
}

constexpr Weights neutralWeights = folded(byteValues(), 'a', "ABCDEFGHIJKLMNOPQRSTUVWXYZ");
constexpr Weights isoLatin1Weights = folded(neutralWeights, 0xC0,
                                            "AAAAAAACEEEEIIIIDNOOOOO*OUUUUYTS"
                                            "AAAAAAACEEEEIIIIDNOOOOO*OUUUUYTY");
constexpr Weights windowsLatin1Weights = folded(isoLatin1Weights, 0x8A, "S*O*************S*O**Y");

constexpr std::uint16_t neutralKey = Crc16(neutralWeights);
constexpr std::uint16_t latin1Key = Crc16(isoLatin1Weights);
constexpr std::uint16_t printableKey = Crc16(std::span(neutralWeights).subspan(' ', '~' - ' ' + 1));

// Index files hold keys made with these weights, so they can never change.
static_assert(neutralKey == 65496 && latin1Key == 5607 && printableKey == 0x611D);
static_assert(Crc16(windowsLatin1Weights) == 44414);

const Weights& currentWeights() {
    switch (CurrentCharset()) {
        case CharsetId::Iso8859_1: return isoLatin1Weights;
        case CharsetId::WindowsLatin1: return windowsLatin1Weights;
        default: return neutralWeights;
    }
}

}  // namespace

std::uint16_t GetSortKey() {
    // Both Latin-1 sets record one key, so that an index made under either serves the other.
    return &currentWeights() == &neutralWeights ? neutralKey : latin1Key;
}

std::uint16_t GetSortSubKey() {
    return printableKey;
}

void NormalizeTextForKey(std::string& text) {
    const Weights& weights = currentWeights();
    const bool multiByte = IsMultiByteCharset(CurrentCharset());
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (multiByte && IsDbcsLeadByte(text[at])) {
            ++at;
        } else {
            text[at] = static_cast<char>(weights[static_cast<unsigned char>(text[at])]);
        }
    }
}

int CompareTextsSorted(std::string_view a, std::string_view b) {
    std::string left(a);
    std::string right(b);
    NormalizeTextForKey(left);
    NormalizeTextForKey(right);
    const int order = left.compare(right);
    return (order > 0) - (order < 0);
}

}  // namespace tabrix
