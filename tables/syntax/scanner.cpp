#include "tables/syntax/scanner.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "platform/text.h"
#include "tables/errors/error_trap.h"
#include "tables/errors/message_table.h"
#include "tables/syntax/identifiers.h"
#include "tables/syntax/keywords.h"
#include "tables/syntax/statement_source.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::string_view blanks = " \t\n\f\r";
constexpr std::string_view wordDelimiters = "$@%!&\"'()*+,-./:;<=>?[\\]^`{|}\x7F";
constexpr std::size_t maxIntegerDigits = 19;
constexpr std::size_t maxExpandedLine = 2199;
constexpr int maxExpansionsPerLine = 100;

/// Added to a `TokenClass`, gives the message that names it.
constexpr int tokenClassMessages = 610;
constexpr int unsupportedCharacterMessage = 3600;

using platform::isDigit;

bool isHexDigit(char c) {
    return std::string_view("0123456789abcdefABCDEF").find(c) != std::string_view::npos;
}

bool isWordCharacter(char c) {
    return static_cast<unsigned char>(c) > ' ' && wordDelimiters.find(c) == std::string_view::npos;
}

std::string_view SkipBlanks(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(blanks), text.size()));
}

Token scanWord(std::string_view& text, CharsetId charset) {
    std::size_t length = 0;
    while (length < text.size() && isWordCharacter(text[length])) {
        length += characterLength(text.substr(length), charset);
    }
    if (length < text.size() && typeSuffixes.find(text[length]) != std::string_view::npos) ++length;

    Token token;
    token.text = CutText(text.substr(0, length), maxIdentifierLength, charset);
    token.keyword = findKeyword(platform::lowerAscii(token.text));
    token.kind = token.keyword.empty() ? TokenKind::Name : TokenKind::Keyword;
    text.remove_prefix(length);
    return token;
}

Token scanNumber(std::string_view& text) {
    Token token;
    const auto real = std::from_chars(text.data(), text.data() + text.size(), token.real);
    token.text.assign(text.data(), real.ptr);
    if (real.ec == std::errc::result_out_of_range) {
        const bool tiny = token.text.find('-') != std::string::npos;
        token.real = tiny ? 0 : std::numeric_limits<double>::infinity();
    }
    const auto whole = std::from_chars(text.data(), real.ptr, token.integer);
    const bool isInteger = whole.ec == std::errc() && whole.ptr == real.ptr && token.text.size() <= maxIntegerDigits;
    token.kind = isInteger ? TokenKind::Integer : TokenKind::Real;
    text.remove_prefix(token.text.size());
    return token;
}

/// Up to eight digits are the bits of a signed 32-bit number, more those of a 64-bit one. A negative value is a real.
Token scanHexNumber(std::string_view& text) {
    const char* digits = text.data() + 2;
    std::uint64_t bits = std::numeric_limits<std::uint64_t>::max();
    const char* end = std::from_chars(digits, text.data() + text.size(), bits, 16).ptr;

    Token token;
    token.integer = end - digits <= 8 ? static_cast<std::int32_t>(bits) : static_cast<std::int64_t>(bits);
    token.real = static_cast<double>(token.integer);
    token.kind = token.integer < 0 ? TokenKind::Real : TokenKind::Integer;
    token.text = std::to_string(token.integer);
    text.remove_prefix(end - text.data());
    return token;
}

Token scanString(std::string_view& text) {
    Token token;
    do {
        const std::size_t quote = text.find('"', 1);
        require(quote != std::string_view::npos, error::unclosedString);
        token.text += text.substr(1, quote);
        text.remove_prefix(quote + 1);
    } while (text.starts_with('"'));
    token.text.pop_back();
    token.kind = TokenKind::String;
    return token;
}

Token scanSign(std::string_view& text) {
    Token token;
    token.keyword = leadingPunctuation(text);
    token.kind = token.keyword.empty() ? TokenKind::Unrecognized : TokenKind::Keyword;
    token.text = text.substr(0, std::max<std::size_t>(token.keyword.size(), 1));
    text.remove_prefix(token.text.size());
    return token;
}

/// Takes the token that `text` begins with off it.
Token ClassifyToken(std::string_view& text, CharsetId charset) {
    const auto at = [&](std::size_t index) { return index < text.size() ? text[index] : '\0'; };
    if (isDigit(at(0)) || (at(0) == '.' && isDigit(at(1)))) return scanNumber(text);
    if (at(0) == '&' && (at(1) == 'H' || at(1) == 'h') && isHexDigit(at(2))) return scanHexNumber(text);
    if (at(0) == '"') return scanString(text);
    if (at(0) != '#' && isWordCharacter(at(0))) return scanWord(text, charset);
    return scanSign(text);
}

/// The rest of a define line without its comment and the blanks around it.
std::string_view replacementIn(std::string_view line) {
    bool quoted = false;
    const auto comment = std::ranges::find_if(line, [&](char c) {
        if (c == '"') quoted = !quoted;
        return !quoted && (c == '\'' || c == '!');
    });
    const std::string_view text = SkipBlanks(line.substr(0, comment - line.begin()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

}  // namespace

Scanner::Scanner(std::string_view text) : charset_(CurrentCharset()), rest_(text) {
    NextToken();
}

Scanner::Scanner(std::string_view text, const std::string& path, CharsetId charset)
    : charset_(charset), source_(std::make_unique<StatementSource>(text, path, charset)) {
    NextToken();
}

Scanner::~Scanner() = default;

void Scanner::NextToken() {
    try {
        while (scanToken()) {
            if (!source_ || !preprocess()) return;
        }
    } catch (const TableError& failure) {
        ThrowFatalError(failure.what());
        throw;
    }
    token_ = {};
}

/// Moves on to the next line of a file; false at the end of the input.
bool Scanner::nextLine() {
    const std::optional<std::string_view> line = source_ ? source_->nextLine() : std::nullopt;
    rest_ = line.value_or("");
    expansions_ = 0;
    return line.has_value();
}

bool Scanner::scanToken() {
    while (!ended_) {
        rest_ = SkipBlanks(rest_);
        if (rest_.empty() || rest_.front() == '\'') {
            ended_ = !nextLine();
        } else if (rest_.front() == endOfText) {
            ended_ = true;
        } else {
            token_ = ClassifyToken(rest_, charset_);
            return true;
        }
    }
    return false;
}

/// True when the current token was used up by a directive or replaced.
bool Scanner::preprocess() {
    if (directives_ && TokenIs("include")) {
        include();
    } else if (directives_ && TokenIs("define")) {
        define();
    } else {
        return token_.kind == TokenKind::Name && expand();
    }
    rest_ = {};
    return true;
}

void Scanner::include() {
    rest_ = SkipBlanks(rest_);
    require(rest_.starts_with('"'), error::includeWithoutName);
    source_->include(scanString(rest_).text);
}

void Scanner::define() {
    rest_ = SkipBlanks(rest_);
    const Token name = rest_.empty() ? Token() : ClassifyToken(rest_, charset_);
    require(name.kind == TokenKind::Name, error::defineWithoutName, name.text);
    const std::string_view replacement = replacementIn(rest_);
    const bool isUsable = !replacement.empty() && !EqualTextNoCase(replacement, name.text, charset_);
    require(isUsable, error::badReplacement, name.text);
    require(source_->define(name.text, replacement), error::alreadyDefined, name.text);
}

bool Scanner::expand() {
    const std::string* replacement = source_->replacementOf(token_.text);
    if (!replacement) return false;
    const bool fits = replacement->size() + 1 + rest_.size() <= maxExpandedLine;
    require(fits && ++expansions_ <= maxExpansionsPerLine, error::badReplacement, token_.text);
    expandedLine_ = *replacement + ' ' + std::string(rest_);
    rest_ = expandedLine_;
    return true;
}

bool Scanner::TokenIs(TokenClass want) const {
    const bool isWord = token_.kind == TokenKind::Name ||
                        (token_.kind == TokenKind::Keyword && token_.keyword[0] >= 'a' && token_.keyword[0] <= 'z');
    switch (want) {
        case TokenClass::Name: return isWord;
        case TokenClass::String: return isWord || token_.kind == TokenKind::String;
        case TokenClass::Number: return token_.kind == TokenKind::Integer || token_.kind == TokenKind::Real;
    }
    return false;
}

bool Scanner::accept(std::string_view keyword) {
    if (!TokenIs(keyword)) return false;
    NextToken();
    return true;
}

void Scanner::ExpectToken(std::string_view keyword) {
    RequireToken(keyword);
    NextToken();
}

void Scanner::ExpectToken(TokenClass want) {
    RequireToken(want);
    NextToken();
}

void Scanner::RequireToken(std::string_view keyword) const {
    if (!TokenIs(keyword)) ReportSyntaxError(keyword);
}

void Scanner::RequireToken(TokenClass want) const {
    if (!TokenIs(want)) ReportSyntaxError(want);
}

void Scanner::ReportSyntaxError(std::string_view wanted) const {
    throw TableError(error::syntax, CutText(TokenToText(), maxIdentifierLength, charset_), wanted);
}

void Scanner::ReportSyntaxError(TokenClass want) const {
    ReportSyntaxError(GetMessageText(tokenClassMessages + static_cast<int>(want)));
}

std::string Scanner::TokenToText() const {
    if (token_.kind == TokenKind::Unrecognized) return GetMessageText(unsupportedCharacterMessage);
    return token_.kind == TokenKind::Keyword ? std::string(token_.keyword) : token_.text;
}

std::string Scanner::takeRest() {
    std::string rest(rest_);
    if (source_) rest.append("\n").append(source_->rest());
    ended_ = true;
    token_ = {};
    return rest;
}

}  // namespace tabrix
