/*
 * Converts texts between code pages and Unicode with tables that are learnt from iconv.
 * CodePage::find() makes each page at its first use: a Probe asks iconv about byte sequences, the
 * Converter keeps the answers in both directions, and the CodePage draws from it a table of traits
 * for the 256 single bytes. Conversions then use that table where one byte is enough and the
 * Converter for longer sequences. A finished page isn't changed any more, so only find() needs a
 * lock.
 */
#include "platform/code_page.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <clocale>
#include <cwctype>
#include <map>
#include <mutex>
#include <optional>
#include <unordered_map>

namespace platform {
namespace {

// U+FFFF is reserved as a noncharacter, so it can't be confused with a letter of some page.
constexpr char16_t noCharacter = 0xFFFF;

constexpr int ansiNumber = 1252;
constexpr int oemNumber = 850;

std::string iconvName(int number) {
    switch (number) {
        case 10000: return "MACINTOSH";
        case 10007: return "MAC-CYRILLIC";
        case 10029: return "MAC-CENTRALEUROPE";
        case 10079: return "MAC-IS";
        case 20932: return "EUC-JP";
        default: break;
    }
    // Windows numbers the ISO pages from 28591 on: 28591 becomes ISO-8859-1 and 28605 becomes
    // ISO-8859-15. Numbers not treated here get the prefix CP, as in CP1252.
    constexpr int isoPages = 28590;
    if (number > isoPages && number <= isoPages + 15) return "ISO-8859-" + std::to_string(number - isoPages);
    return "CP" + std::to_string(number);
}

/// Asks iconv what single sequences of bytes mean.
class Probe {
public:
    explicit Probe(int page) : descriptor_(iconv_open("UTF-16LE", iconvName(page).c_str())) {}
    Probe(const Probe&) = delete;
    Probe& operator=(const Probe&) = delete;
    ~Probe() {
        if (isOpen()) iconv_close(descriptor_);
    }

    // iconv_open() reports failure as -1 and not as null.
    bool isOpen() const { return reinterpret_cast<std::intptr_t>(descriptor_) != -1; }

    /// The one character, or noCharacter; none when the bytes only begin one.
    std::optional<char16_t> decode(std::string bytes) {
        // Room for more than one unit, so that a sequence with a longer result is recognised by
        // its length and refused. Two units leave 4 of the 8 bytes, and 8 - 4 isn't the size of
        // one.
        char16_t wide[4];
        char* in = bytes.data();
        char* out = reinterpret_cast<char*>(wide);
        std::size_t inLeft = bytes.size(), outLeft = sizeof wide;
        // The error is kept before the next call to iconv can change errno. That call also puts
        // the descriptor back to its initial state, so one probe can't affect the next.
        const int error = iconv(descriptor_, &in, &inLeft, &out, &outLeft) == std::size_t(-1) ? errno : 0;
        // Some pages hold a letter back for an accent that might follow.
        iconv(descriptor_, nullptr, nullptr, &out, &outLeft);
        if (error == EINVAL) return std::nullopt;
        return error == 0 && sizeof wide - outLeft == sizeof(char16_t) ? wide[0] : noCharacter;
    }

private:
    iconv_t descriptor_;
};

/// A locale that knows the case and class of all Unicode characters.
locale_t unicodeLocale() {
    static const locale_t locale = [] {
        const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        // Without C.UTF-8 the plain C locale serves, in which only ASCII letters have a case.
        return unicode ? unicode : newlocale(LC_CTYPE_MASK, "C", nullptr);
    }();
    return locale;
}

}  // namespace

/// All characters of a page in both directions, learnt from iconv once. Tables need no lock and never approximate.
class CodePage::Converter {
public:
    explicit Converter(Probe& probe) { learn(probe, ""); }

    /// The character that `bytes` begin with and its length; noCharacter and 1 when there is none.
    std::pair<char16_t, std::size_t> decode(std::string_view bytes) const {
        // The shortest match is the only one: learn() extends a sequence only while it is
        // incomplete, so no character's bytes begin another's.
        for (std::size_t length = 1; length <= std::min(bytes.size(), longestCharacter); ++length)
            if (const auto found = characters_.find(packed(bytes.substr(0, length))); found != characters_.end())
                return {found->second, length};
        // The length of 1 lets a caller step over a bad byte and go on.
        return {noCharacter, 1};
    }

    /// Empty when the page lacks the character.
    std::string_view encode(char16_t character) const {
        const auto found = sequences_.find(character);
        return found == sequences_.end() ? std::string_view() : found->second;
    }

    bool isLead(std::uint8_t byte) const { return leads_[byte]; }

private:
    static constexpr std::size_t longestCharacter = 3;

    static std::uint32_t packed(std::string_view bytes) {
        // The leading 1 keeps sequences of different length apart: the byte 41 gives 0x141, and 00
        // 41 gives 0x10041. Three bytes still fit into 32 bits.
        std::uint32_t key = 1;
        for (const char byte : bytes) key = key << 8 | std::uint8_t(byte);
        return key;
    }

    // Tries all 256 bytes after `start` and calls itself for those that iconv finds incomplete.
    // That way only real beginnings are followed, not all combinations of three bytes.
    void learn(Probe& probe, const std::string& start) {
        for (int byte = 0; byte < 256; ++byte) {
            const std::string bytes = start + char(byte);
            const std::optional<char16_t> character = probe.decode(bytes);
            if (!character && bytes.size() < longestCharacter) learn(probe, bytes);
            if (!character || *character == noCharacter) continue;
            characters_.emplace(packed(bytes), *character);
            // emplace() keeps the first entry, so where several sequences mean one character, the
            // first in byte order is used for encoding.
            sequences_.emplace(*character, bytes);
            // Only a sequence that yields a character marks its first byte as a lead byte.
            if (!start.empty()) leads_[std::uint8_t(start[0])] = true;
        }
    }

    std::unordered_map<std::uint32_t, char16_t> characters_;
    std::unordered_map<char16_t, std::string> sequences_;
    std::array<bool, 256> leads_{};
};

CodePage::CodePage(int number, std::unique_ptr<Converter> converter)
    : number_(number), converter_(std::move(converter)) {
    // A lead byte by itself has no character. It gets noCharacter here and keeps its own value as
    // upper and lower case.
    for (int value = 0; value < 256; ++value) {
        const char byte = char(value);
        const char16_t character = converter_->decode({&byte, 1}).first;
        const auto singleByteOf = [&](wint_t other) {
            // The byte stays as it is when the page lacks the other case or needs several bytes
            // for it. In page 1252 the byte FF, a small y with diaeresis, has its capital at 9F,
            // but the micro sign's capital is missing, so B5 stays.
            const std::string_view bytes = converter_->encode(char16_t(other));
            // The dotless i and the long s have capitals in ASCII that don't lead back to them.
            return bytes.size() == 1 && (other < 0x80) == (character < 0x80) ? bytes[0] : byte;
        };
        bytes_[value] = {.unicode = character,
                         .upper = singleByteOf(towupper_l(character, unicodeLocale())),
                         .lower = singleByteOf(towlower_l(character, unicodeLocale())),
                         .letter = platform::isLetter(character),
                         .lead = converter_->isLead(std::uint8_t(value))};
    }
}

// Stands here because the unique_ptr can delete a Converter only where that class is complete.
CodePage::~CodePage() = default;

const CodePage* CodePage::find(int number) {
    if (number == 0) number = ansiNumber;
    if (number == 1) number = oemNumber;

    // Never destroyed: static destructors of other libraries still convert texts.
    static auto& pages = *new std::map<int, std::unique_ptr<CodePage>>;
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    // The entry is made even if iconv doesn't know the page. It then stays null, so later calls
    // get null without asking again. Entries are never removed, so the pointers handed out stay
    // valid.
    const auto [entry, isNew] = pages.try_emplace(number);
    if (isNew)
        if (Probe probe(number); probe.isOpen())
            entry->second.reset(new CodePage(number, std::make_unique<Converter>(probe)));
    return entry->second.get();
}

const CodePage& CodePage::ansi() {
    return *find(0);
}

std::u16string CodePage::toUtf16(std::string_view bytes) const {
    std::u16string text;
    text.reserve(bytes.size());
    while (!bytes.empty()) {
        // When a lead byte has no valid continuation, decode() gives noCharacter and 1. It becomes
        // an underscore, and the following byte is read on its own.
        const auto [character, length] =
            isLeadByte(bytes[0]) ? converter_->decode(bytes) : std::pair(traits(bytes[0]).unicode, std::size_t(1));
        text += character == noCharacter ? u'_' : character;
        bytes.remove_prefix(length);
    }
    return text;
}

std::string CodePage::toUtf8(std::string_view bytes) const {
    return utf16ToUtf8(toUtf16(bytes));
}

std::string CodePage::fromUtf16(std::u16string_view text, char replacement) const {
    std::string bytes;
    bytes.reserve(text.size());
    for (const char16_t character : text) {
        // A character beyond U+FFFF comes as two units. Only the first adds a replacement, so the
        // pair D83D DE00 becomes one replacement and not two.
        const bool secondOfPair = (character & 0xFC00) == 0xDC00;
        // The short way for characters whose code equals their byte, as with ASCII in most pages.
        if (character < bytes_.size() && bytes_[character].unicode == character)
            bytes += char(character);
        else if (const std::string_view sequence = converter_->encode(character); !sequence.empty())
            bytes += sequence;
        else if (!secondOfPair)
            bytes += replacement;
    }
    return bytes;
}

std::string CodePage::fromUtf8(std::string_view text, char replacement) const {
    return fromUtf16(utf8ToUtf16(text), replacement);
}

std::string CodePage::mapSingleBytes(std::string_view text, char ByteTraits::* mapping) const {
    std::string mapped(text);
    for (std::size_t at = 0; at < text.size();) {
        // Longer characters are skipped whole. Their second byte can have the value of an ASCII
        // letter, as in Shift-JIS, and changing its case would make another character of it.
        if (isLeadByte(text[at])) {
            at += converter_->decode(text.substr(at)).second;
        } else {
            mapped[at] = traits(text[at]).*mapping;
            ++at;
        }
    }
    return mapped;
}

std::string CodePage::upper(std::string_view text) const {
    return mapSingleBytes(text, &ByteTraits::upper);
}

std::string CodePage::lower(std::string_view text) const {
    return mapSingleBytes(text, &ByteTraits::lower);
}

int CodePage::compareNoCase(std::string_view a, std::string_view b) const {
    // The order is that of the byte values after lowering, not that of an alphabet.
    return lower(a).compare(lower(b));
}

bool isLetter(char16_t character) {
    return iswalpha_l(character, unicodeLocale()) != 0;
}

}  // namespace platform
