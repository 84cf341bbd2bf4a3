#include "desk/language/token_stream.h"

#include "desk/data/host_error.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace desk {
namespace {

using platform::isDigit;

bool isLetter(char c) {
    return c == '_' || platform::lowerAscii(c) != platform::upperAscii(c) || static_cast<unsigned char>(c) >= 0x80;
}

bool isCoordSysWord(std::string_view word) {
    constexpr std::string_view words[] = {"Earth", "NonEarth", "Projection", "Units", "Bounds", "Affine", "SupportMZ"};
    return std::ranges::any_of(words, [&](std::string_view each) { return platform::equalsNoCase(each, word); });
}

}  // namespace

TokenStream::TokenStream(std::string_view text) : text_(text) {
    skip();
}

int TokenStream::line() const {
    return 1 + static_cast<int>(std::ranges::count(text_.substr(0, begin_), '\n'));
}

bool TokenStream::accept(std::string_view phrase) {
    TokenStream ahead = *this;
    while (!phrase.empty()) {
        const std::string_view word = phrase.substr(0, phrase.find(' '));
        if (!platform::equalsNoCase(ahead.spelling(), word)) return false;
        ahead.skip();
        phrase.remove_prefix(std::min(word.size() + 1, phrase.size()));
    }
    *this = ahead;
    return true;
}

void TokenStream::expect(std::string_view phrase) {
    if (!accept(phrase)) refuse(inQuotes(phrase));
}

void TokenStream::skip() {
    skipBlanksAndComments();
    begin_ = end_;
    if (end_ == text_.size()) {
        kind_ = Kind::End;
    } else if (peek() == '"') {
        scanText();
    } else if (isDigit(peek()) || (peek() == '.' && isDigit(peek(1)))) {
        scanNumber();
    } else if (isLetter(peek())) {
        kind_ = Kind::Word;
        while (isLetter(peek()) || isDigit(peek())) ++end_;
        if (peek() == '$') ++end_;
    } else {
        kind_ = Kind::Sign;
        ++end_;
    }
}

std::string TokenStream::takeWord() {
    if (kind_ != Kind::Word) refuse("a name");
    std::string word(spelling());
    skip();
    return word;
}

std::string TokenStream::takeText() {
    if (kind_ != Kind::Text) refuse("a text in quotes");
    std::string text;
    for (std::size_t at = begin_ + 1; at + 1 < end_; at += text_[at] == '"' ? 2 : 1) text += text_[at];
    skip();
    return text;
}

double TokenStream::takeNumber() {
    const bool isNegative = accept("-");
    if (!isNegative) accept("+");
    const auto number = kind_ == Kind::Number ? platform::parseReal(spelling()) : std::nullopt;
    if (!number) refuse("a number");
    skip();
    return isNegative ? -*number : *number;
}

std::string TokenStream::takeCoordSysClause() {
    const std::size_t first = begin_;
    std::size_t last = end_;
    expect("CoordSys");
    for (int depth = 0; !atEnd(); skip()) {
        if (kind_ == Kind::Word && !isCoordSysWord(spelling())) break;
        if (spelling() == "(") ++depth;
        if (spelling() == ")" && --depth < 0) break;
        last = end_;
    }
    return std::string(text_.substr(first, last - first));
}

void TokenStream::refuse(std::string_view wanted) const {
    const std::string found = atEnd()               ? "the end of the text"
                              : kind_ == Kind::Text ? std::string(spelling())
                                                    : inQuotes(spelling());
    throw HostError("Expected " + std::string(wanted) + ", but found " + found + ".");
}

void TokenStream::skipBlanksAndComments() {
    while (platform::isSpace(peek()) || peek() == '\'') {
        end_ = peek() == '\'' ? std::min(text_.find('\n', end_), text_.size()) : end_ + 1;
    }
}

void TokenStream::scanText() {
    kind_ = Kind::Text;
    do {
        const std::size_t closing = text_.find('"', end_ + 1);
        if (closing == std::string_view::npos) throw HostError("A text lacks its closing quote.");
        end_ = closing + 1;
    } while (peek() == '"');
}

void TokenStream::scanNumber() {
    const auto skipDigits = [this] {
        while (isDigit(peek())) ++end_;
    };
    kind_ = Kind::Number;
    skipDigits();
    if (peek() == '.') {
        ++end_;
        skipDigits();
    }
    const std::size_t digitsFrom = peek(1) == '-' || peek(1) == '+' ? 2 : 1;
    if (platform::lowerAscii(peek()) == 'e' && isDigit(peek(digitsFrom))) {
        end_ += digitsFrom;
        skipDigits();
    }
}

}  // namespace desk
