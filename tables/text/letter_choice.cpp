#include "tables/text/letter_choice.h"

#include "platform/code_page.h"

namespace tabrix {
namespace {

constexpr std::uint64_t known = std::uint64_t{1} << 63;

std::uint64_t bitOf(CharsetId charset) {
    return std::uint64_t{1} << static_cast<int>(charset);
}

}  // namespace

LetterChoice::Sets LetterChoice::setsWithout(char16_t letter) {
    if (setsWithout_.empty()) setsWithout_.resize(std::size_t{1} << 16);
    Sets& sets = setsWithout_[letter];
    if (sets != 0) return sets & ~known;
    sets = known;
    if (!platform::isLetter(letter)) return 0;
    const std::string text = platform::utf16ToUtf8({&letter, 1});
    for (int number = 0; number < charsetCount; ++number) {
        const CharsetId charset = *CharsetFromNumber(number);
        if (!Utf8ToCharsetText(text, charset)) sets |= bitOf(charset);
    }
    return sets & ~known;
}

void LetterChoice::add(std::string_view utf8Cell) {
    if (isAscii(utf8Cell)) return;
    Sets sets = 0;
    for (const char16_t c : platform::utf8ToUtf16(utf8Cell)) {
        if (c >= 0x80) sets |= setsWithout(c);
    }
    if (sets != 0) ++cells_[sets];
}

LetterSet LetterChoice::best(CharsetId preferred) const {
    const auto lettersIn = [this](CharsetId charset) {
        LetterSet set{charset};
        for (const auto& [sets, count] : cells_) set.missing += (sets & bitOf(charset)) != 0 ? count : 0;
        return set;
    };
    LetterSet best = lettersIn(preferred);
    for (int number = 0; number < charsetCount && best.missing > 0; ++number) {
        const CharsetId charset = *CharsetFromNumber(number);
        if (!GetCharsetName(charset).starts_with("Windows")) continue;
        if (const LetterSet set = lettersIn(charset); set.missing < best.missing) best = set;
    }
    return best;
}

}  // namespace tabrix
