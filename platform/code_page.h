// Character sets by their code page numbers.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

/// One character set. The objects live as long as the process and may be used from any thread.
class CodePage {
public:
    /// The page of that number, 0 being the ANSI page and 1 the OEM page. Null for one that the machine cannot convert.
    static const CodePage* find(int number);

    /// The page of texts that name none: 1252.
    static const CodePage& ansi();

    ~CodePage();

    int number() const { return number_; }

    /// These convert from this page. Bytes that are no character become "_".
    std::u16string toUtf16(std::string_view bytes) const;
    std::string toUtf8(std::string_view bytes) const;
    /// These convert to this page. A character that it lacks becomes `replacement`, never one that looks alike.
    std::string fromUtf16(std::u16string_view text, char replacement = '_') const;
    std::string fromUtf8(std::string_view text, char replacement = '_') const;

    /// Whether the byte is the first of a character of several.
    bool isLeadByte(char byte) const { return traits(byte).lead; }

    // These three speak of characters of one byte.
    bool isLetter(char byte) const { return traits(byte).letter; }
    char upper(char byte) const { return traits(byte).upper; }
    char lower(char byte) const { return traits(byte).lower; }

    /// These change the case of a text. Characters of several bytes stay as they are.
    std::string upper(std::string_view text) const;
    std::string lower(std::string_view text) const;

    /// Compares two texts by their bytes in lower case: negative, 0 or positive.
    int compareNoCase(std::string_view a, std::string_view b) const;

private:
    struct ByteTraits {
        char16_t unicode = 0;
        char upper = 0;
        char lower = 0;
        bool letter = false;
        bool lead = false;
    };
    class Converter;

    CodePage(int number, std::unique_ptr<Converter> converter);
    const ByteTraits& traits(char byte) const { return bytes_[std::uint8_t(byte)]; }
    std::string mapSingleBytes(std::string_view text, char ByteTraits::* mapping) const;

    int number_;
    std::array<ByteTraits, 256> bytes_;
    std::unique_ptr<Converter> converter_;
};

/// These convert between UTF-8 and UTF-16. What is not well formed becomes U+FFFD.
std::u16string utf8ToUtf16(std::string_view text);
std::string utf16ToUtf8(std::u16string_view text);
bool isUtf8(std::string_view text);

/// Whether a character is a letter of any script.
bool isLetter(char16_t character);

}  // namespace platform
