#include "tables/records/sheets/text_layout.h"

#include <algorithm>
#include <vector>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/reading_watch.h"
#include "tables/records/sheets/delimited_line.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"
#include "tables/values/number_text.h"

namespace tabrix {
namespace {

/// The lines that a text begins with, without empty ones.
std::vector<std::string> firstLinesOf(const std::string& path) {
    std::string text(std::size_t{64} * 1024, '\0');
    const std::size_t length = platform::File(path, platform::OpenMode::Read).readSome(text.data(), text.size());
    const bool isWhole = length < text.size();
    text.resize(length);
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    std::ranges::replace(text, '\r', '\n');
    std::vector<std::string> lines;
    for (const std::string_view line : platform::split(text, '\n')) {
        if (!platform::trimmed(line).empty()) lines.emplace_back(line);
    }
    if (!isWhole && lines.size() > 1) lines.pop_back();  // it may be cut off
    return lines;
}

bool isSplitBy(char delimiter, std::string_view line) {
    bool quoted = false;
    return std::ranges::any_of(platform::trimmed(line), [&](char c) {
        quoted ^= c == '"';
        return !quoted && c == delimiter;
    });
}

std::ptrdiff_t linesSplitBy(char delimiter, const std::vector<std::string>& lines) {
    return std::ranges::count_if(lines, [=](const std::string& line) { return isSplitBy(delimiter, line); });
}

/// Whether all cells of a line that aren't empty are numbers; nothing when only some are.
std::optional<bool> holdsNumbers(std::string_view line, char delimiter) {
    bool hasNumbers = false;
    bool hasWords = false;
    DelimitedLine columns(line, delimiter);
    while (const auto column = columns.NextDelimitedToken()) {
        const std::string text = UnquoteText(*column);
        if (!platform::trimmed(text).empty()) (numberOfCell(text) ? hasNumbers : hasWords) = true;
    }
    return hasNumbers && hasWords ? std::nullopt : std::optional(!hasWords);
}

/// The sign that parts most lines, of which the first may be a heading. Semicolons come before commas, which may be
/// decimal signs between them, and blanks count only when no line does without. They come before commas where numbers
/// stand between them, as in "3500100,5 5400200,25".
char delimiterOf(const std::vector<std::string>& lines) {
    char best = ',';
    std::ptrdiff_t mostLines = 0;
    for (const char candidate : {'\t', ';', ',', '|', ' '}) {
        const std::ptrdiff_t count = linesSplitBy(candidate, lines);
        if (count <= mostLines || (candidate == ' ' && count < std::ssize(lines))) continue;
        best = candidate;
        mostLines = count;
    }
    const bool mayBeBlank = best == ',' && !lines.empty() && linesSplitBy(' ', lines) == std::ssize(lines);
    return mayBeBlank && holdsNumbers(lines.back(), ' ') == true ? ' ' : best;
}

/// The letters beyond ASCII of a UTF-8 text; none of any other.
std::u16string foreignLettersOf(const std::string& path) {
    constexpr std::uint64_t reportedBytes = 64 * 1024;
    std::vector<bool> found(0x10000);
    platform::TextFile file(path);
    std::uint64_t reported = 0;
    const auto isAscii = [](char c) { return (c & 0x80) == 0; };
    for (std::string line; file.readLine(line);) {
        if (const std::uint64_t bytes = file.position() - reported; bytes >= reportedBytes) {
            require(ReadingWatch::goesOnAfter(static_cast<std::int64_t>(bytes)), error::dataFileUnusable, path);
            reported += bytes;
        }
        if (std::ranges::all_of(line, isAscii)) continue;
        if (!platform::isUtf8(line)) return {};
        for (const char16_t c : platform::utf8ToUtf16(line)) found[c] = true;
    }
    std::u16string letters;
    for (std::size_t c = 0x80; c < found.size(); ++c) {
        if (found[c] && platform::isLetter(char16_t(c))) letters += char16_t(c);
    }
    return letters;
}

/// How many of the letters a character set lacks.
std::ptrdiff_t lettersMissingIn(CharsetId charset, const std::u16string& letters) {
    return std::ranges::count_if(letters, [charset](char16_t letter) {
        return !Utf8ToCharsetText(platform::utf16ToUtf8({&letter, 1}), charset);
    });
}

}  // namespace

TextLayout guessTextLayout(const std::string& path) {
    const std::vector<std::string> lines = firstLinesOf(path);
    require(!lines.empty(), error::emptyText, path);
    require(lines.front().find('\0') == std::string::npos, error::noPlainText, path);
    TextLayout layout{.delimiter = delimiterOf(lines)};
    layout.hasTitles = holdsNumbers(lines.front(), layout.delimiter) != true;
    layout.letters = charsetFor(path);
    return layout;
}

LetterSet charsetFor(const std::string& path, CharsetId preferred) {
    const std::u16string letters = foreignLettersOf(path);
    LetterSet best{preferred, lettersMissingIn(preferred, letters)};
    for (int number = 0; number < charsetCount && best.missing > 0; ++number) {
        const CharsetId charset = *CharsetFromNumber(number);
        if (!GetCharsetName(charset).starts_with("Windows")) continue;
        const std::ptrdiff_t missing = lettersMissingIn(charset, letters);
        if (missing < best.missing) best = {charset, missing};
    }
    return best;
}

bool isOutdated(char delimiter, const std::string& path) {
    const std::vector<std::string> lines = firstLinesOf(path);
    return linesSplitBy(delimiter, lines) < linesSplitBy(delimiterOf(lines), lines);
}

std::optional<bool> beginsWithTitles(const std::string& path, char delimiter) {
    const std::vector<std::string> lines = firstLinesOf(path);
    const std::optional<bool> numbers = lines.empty() ? std::nullopt : holdsNumbers(lines.front(), delimiter);
    return numbers ? std::optional(!*numbers) : std::nullopt;
}

}  // namespace tabrix
