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
///     if (scanner.accept("bounds") && scanner.ExpectToken("(")) ...
///
/// In a text, line ends are blanks and an apostrophe ends the input. In a file it ends the line, lines that begin with
/// "!" are skipped, and "include" and "define" are carried out. A lexical fault is pushed as an error and ends the
/// input.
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
    /// True after a lexical fault, such as an unclosed string.
    bool failed() const { return failed_; }

    void NextToken();

    bool TokenIs(std::string_view keyword) const {
        return token_.kind == TokenKind::Keyword && token_.keyword == keyword;
    }
    /// Whether the current token is of that class. A keyword that is a word counts as a name, and both as a string.
    bool TokenIs(TokenClass want) const;

    /// Steps over the current token when it is that keyword.
    bool accept(std::string_view keyword);

    /// Steps over the wanted token, or reports a syntax error.
    bool ExpectToken(std::string_view keyword);
    bool ExpectToken(TokenClass want);
    /// Like `ExpectToken`, but the token stays current.
    bool RequireToken(std::string_view keyword);
    bool RequireToken(TokenClass want);

    /// Pushes 615 with what was found and what was wanted, and skips to the next statement.
    void ReportSyntaxError(std::string_view keyword);
    void ReportSyntaxError(TokenClass want);
    /// Moves on to the next keyword that can begin a statement; false when the input ends first.
    bool SkipToNextStatement();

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
    void fail(int id, std::string_view text = {});

    CharsetId charset_;
    std::unique_ptr<StatementSource> source_;  ///< Null for a text.
    std::string_view rest_;                    ///< What is unread of the text, or of the file's current line.
    std::string expandedLine_;
    int expansions_ = 0;
    Token token_;
    bool directives_ = true;
    bool ended_ = false;
    bool failed_ = false;
};

}  // namespace tabrix
