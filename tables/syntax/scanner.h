#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/text/charset.h"

namespace tabrix LU_DOOR {

enum class TokenKind { End, Keyword, Name, String, Integer, Real, Unrecognized };

struct Token {
    TokenKind kind = TokenKind::End;
    std::string text;          ///< As written; a word is cut to 31 bytes, a string has lost its quotes.
    std::string_view keyword;  ///< Keywords and punctuation: the lower-case text.
    std::int64_t integer = 0;
    double real = 0;  ///< The value of either kind of number.
};

/// What `TokenIs` can ask for besides a keyword.
enum class TokenClass { Name = 1, String = 2, Number = 3 };

class StatementSource;

/// Turns statements into one current token at a time. Keywords and punctuation are asked for by their lower-case text:
///
///     Scanner scanner(text);
///     if (scanner.accept("bounds")) scanner.ExpectToken("(");
///
/// In a text, line ends are blanks and an apostrophe ends the input. In a file it ends the line, lines that begin with
/// "!" are skipped, and "include" and "define" are carried out. What can't be read, or isn't what the caller expects,
/// throws `TableError`, and there is no going on behind it.
class Scanner {
public:
    /// Scans a text in the current character set, which must outlive the scanner. The first token is current at once.
    explicit Scanner(std::string_view text);
    /// Scans the statements of the file `path`, whose contents behind the header lines are `text`.
    Scanner(std::string_view text, const std::string& path, CharsetId charset);
    ~Scanner();

    const Token& token() const { return token_; }
    bool atEnd() const { return token_.kind == TokenKind::End; }
    CharsetId charset() const { return charset_; }

    void NextToken();

    bool TokenIs(std::string_view keyword) const {
        return token_.kind == TokenKind::Keyword && token_.keyword == keyword;
    }
    /// Whether the current token is of that class. A keyword that is a word counts as a name, and both as a string.
    bool TokenIs(TokenClass want) const;

    /// Steps over the current token when it is that keyword.
    bool accept(std::string_view keyword);

    /// Steps over the wanted token; any other is a syntax error.
    void ExpectToken(std::string_view keyword);
    void ExpectToken(TokenClass want);
    /// Like `ExpectToken`, but the token stays current.
    void RequireToken(std::string_view keyword) const;
    void RequireToken(TokenClass want) const;

    /// Throws 615 with what was found and what was wanted.
    [[noreturn]] void ReportSyntaxError(std::string_view wanted) const;
    [[noreturn]] void ReportSyntaxError(TokenClass want) const;

    /// The current token for a message.
    std::string TokenToText() const;

    /// While off, "include" and "define" are plain words in a file too, as the names of columns need it.
    void setDirectives(bool on) { directives_ = on; }

    /// Ends the input and hands over what follows the current token, for a block with a grammar of its own.
    std::string takeRest();

private:
    bool nextLine();
    bool scanToken();
    bool preprocess();
    void include();
    void define();
    bool expand();

    CharsetId charset_;
    std::unique_ptr<StatementSource> source_;  ///< Null for a text.
    std::string_view rest_;                    ///< What is unread of the text, or of the file's current line.
    std::string expandedLine_;
    int expansions_ = 0;
    Token token_;
    bool directives_ = true;
    bool ended_ = false;
};

}  // namespace tabrix
