#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace desk {

/// Reads a text of the host's language token by token. Blanks and line ends are alike, words have no letter case, and
/// an apostrophe begins a comment. A copy reads on by itself, which serves to look ahead. Failures throw HostError.
class TokenStream {
public:
    enum class Kind { End, Number, Text, Word, Sign };

    explicit TokenStream(std::string_view text);

    Kind kind() const { return kind_; }
    bool atEnd() const { return kind_ == Kind::End; }
    /// The next token as it is written.
    std::string_view spelling() const { return text_.substr(begin_, end_ - begin_); }
    /// The line of the next token, from 1.
    int line() const;

    /// Whether the next tokens are those of `phrase`: words or signs with a blank between them.
    bool sees(std::string_view phrase) const { return TokenStream(*this).accept(phrase); }
    /// The same, and takes them if they are.
    bool accept(std::string_view phrase);
    void expect(std::string_view phrase);

    void skip();
    std::string takeWord();
    /// Takes a text, without its quotes.
    std::string takeText();
    /// Takes a number, with its sign, if it has one.
    double takeNumber();
    /// Takes all from the word CoordSys to the end of its clause.
    std::string takeCoordSysClause();

    /// Says what was wanted and what stands there instead.
    [[noreturn]] void refuse(std::string_view wanted) const;

private:
    void skipBlanksAndComments();
    void scanText();
    void scanNumber();
    char peek(std::size_t ahead = 0) const { return end_ + ahead < text_.size() ? text_[end_ + ahead] : '\0'; }

    std::string_view text_;
    std::size_t begin_ = 0;
    std::size_t end_ = 0;
    Kind kind_ = Kind::End;
};

}  // namespace desk
