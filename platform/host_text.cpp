/*
 * Turns names, texts, numbers and clauses into pieces of text for the host, and picks readable
 * names for open tables. Free text is quoted, a table name is rebuilt from the stem of its path,
 * and names, numbers, coordinate systems and styles are checked and refused with a HostTextError
 * when they don't fit. Clauses pass through a ClauseReader, which takes known pieces off the
 * front, so that a piece it doesn't know ends the clause. No state is kept between calls.
 */
#include <algorithm>
#include <cmath>
#include <set>

#include "platform/host_link.h"
#include "platform/leading_clause.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace platform {
namespace {

// The cast keeps the bytes of UTF-8 letters, negative where char is signed, from counting as
// control characters.
bool isControl(char c) {
    return static_cast<unsigned char>(c) < ' ' || c == '\x7F';
}

bool isWordCharacter(char c) {
    const bool beyondAscii = static_cast<unsigned char>(c) >= 0x80;
    return beyondAscii || isDigit(c) || c == '_' || (lowerAscii(c) >= 'a' && lowerAscii(c) <= 'z');
}

[[noreturn]] void refuse(std::string_view text, const char* whatItShouldBe) {
    throw HostTextError(hostText(text) + " is not " + whatItShouldBe + " and was not sent to Kestova.");
}

/// What tells the name of a table from one that was open before, such as "_2"; none for a name of other origin than
/// the file, whose `word` the host makes its name.
std::optional<std::string> numberOfNamesake(std::string_view name, std::string_view word) {
    if (equalsNoCase(name, word)) return "";
    const std::string_view number = name.substr(std::min(name.rfind('_'), name.size()));
    if (number.size() < 2 || !std::ranges::all_of(number.substr(1), isDigit)) return std::nullopt;
    // The word is cut so that it fits into longestTableName together with the number; without this
    // a long name that made way for its number wouldn't match. For the word "Roads" and the name
    // "roads_12" the result is "_12".
    const std::string_view start = word.substr(0, longestTableName - std::min(number.size(), longestTableName));
    const bool isNamesake = equalsNoCase(name, std::string(start).append(number));
    return isNamesake ? std::optional<std::string>(number) : std::nullopt;
}

/// Takes the pieces of a clause off its front.
class ClauseReader {
public:
    explicit ClauseReader(std::string_view clause) : rest_(trimmed(clause)) {}

    bool atEnd() const { return rest_.empty(); }
    std::string_view rest() const { return rest_; }

    bool take(char sign) { return rest_.starts_with(sign) && skip(1); }

    bool takeWord(std::initializer_list<std::string_view> allowed) {
        // The word runs up to the first character that can't be part of one, so "UnitsX" isn't
        // taken for "Units". At a sign or the end it is empty and matches none of the known words.
        const std::string_view word(rest_.begin(), std::ranges::find_if_not(rest_, isWordCharacter));
        return std::ranges::any_of(allowed, [word](auto known) { return equalsNoCase(word, known); }) &&
               skip(word.size());
    }

    bool takeNumber() { return takeReal(rest_) && skip(0); }

    bool takeQuoted() {
        if (!rest_.starts_with('"')) return false;
        const std::size_t end = rest_.find('"', 1);
        return end != std::string_view::npos && std::ranges::none_of(rest_.substr(0, end), isControl) && skip(end + 1);
    }

private:
    bool skip(std::size_t count) {
        // Blanks go after each piece, so the next take finds its piece at the very front.
        rest_ = trimmed(rest_.substr(count));
        return true;
    }

    std::string_view rest_;
};

}  // namespace

std::string hostText(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) {
        // Doubling keeps a quote from ending the string early: a"b becomes "a""b".
        if (!isControl(c)) quoted.append(c == '"' ? 2 : 1, c);
    }
    return quoted + '"';
}

std::string hostName(std::string_view name) {
    if (name.empty() || isDigit(name[0]) || !std::ranges::all_of(name, isWordCharacter)) refuse(name, "a name");
    return std::string(name);
}

std::string hostTableName(std::string_view path) {
    std::string name;
    for (const char16_t unit : utf8ToUtf16(splitPath(path).stem)) {
        const char c = unit < 0x80 ? static_cast<char>(unit) : '_';
        name += isWordCharacter(c) ? c : '_';
    }
    // Done before the cut, so the added sign counts towards the limit. "2020.tab" gives "_2020",
    // and an empty stem gives "_".
    if (name.empty() || isDigit(name.front())) name.insert(name.begin(), '_');
    return name.substr(0, longestTableName);
}

std::vector<std::string> shownTableNames(const std::vector<NamedTable>& tables) {
    std::vector<std::optional<std::string>> numbers;
    std::multiset<std::string> stems;
    for (const auto& [name, path] : tables) {
        numbers.push_back(numberOfNamesake(name, hostTableName(path)));
        // Tables whose name has another origin are left out, so they don't force a number on the
        // one table that shows this stem.
        if (numbers.back()) stems.insert(splitPath(path).stem);
    }
    std::vector<std::string> shown;
    std::set<std::string> taken;
    for (std::size_t index = 0; index < tables.size(); ++index) {
        const auto& [name, path] = tables[index];
        // Files of one name keep their numbers whatever their order, which changes when a tool opens one again.
        std::string text = splitPath(path).stem;
        if (stems.count(text) > 1) text += numbers[index].value_or("");
        // The stem is shown only where the host's name lost something of it: "Main Roads" replaces
        // "Main_Roads", while for "Roads" the host's own spelling stays. A text that an earlier
        // table took isn't given again.
        const bool isBetter = numbers[index] && !taken.contains(text) && hostTableName(text + ".tab") != text;
        shown.push_back(isBetter ? text : name);
        taken.insert(shown.back());
    }
    return shown;
}

std::string hostNumber(double value) {
    if (!std::isfinite(value)) refuse(formatGeneral(value), "a number");
    return formatExact(value);
}

std::string hostNumber(std::string_view text) {
    if (!parseReal(text)) refuse(text, "a number");
    // Passed on as written, so no digit is lost on a way through double.
    return std::string(trimmed(text));
}

std::string_view leadingCoordSys(std::string_view text) {
    // Trimmed here as well, so that the reader's rest is the tail of this same text and the
    // difference in size is a position in it.
    text = trimmed(text);
    ClauseReader reader(text);
    bool isSound = reader.takeWord({"CoordSys"}) && reader.takeWord({"Earth", "NonEarth"});
    std::size_t length = 0;
    for (int depth = 0; isSound;) {
        // Only a place outside parentheses may end the clause, so one left open is dropped whole.
        // In "CoordSys Earth Projection 1, 104 Foo" the last place noted is before "Foo".
        if (depth == 0) length = text.size() - reader.rest().size();
        if (reader.take('(')) {
            isSound = ++depth == 1;
        } else if (reader.take(')')) {
            isSound = --depth == 0;
        } else {
            isSound = reader.take(',') || reader.takeNumber() || reader.takeQuoted() ||
                      reader.takeWord({"Projection", "Units", "Bounds", "Affine", "SupportMZ"});
        }
    }
    return trimmed(text.substr(0, length));
}

std::string hostCoordSys(std::string_view clause) {
    const std::string_view sound = leadingCoordSys(clause);
    if (sound.empty() || sound != trimmed(clause)) refuse(clause, "a coordinate system");
    return std::string(sound);
}

std::string hostStyle(std::string_view clause) {
    ClauseReader reader(clause);
    bool isSound = reader.takeWord({"Pen", "Brush", "Font"}) && reader.take('(');
    // At least one value is needed, so "Pen ()" is refused. After a failed start the loop runs
    // once and takes nothing.
    do {
        isSound = isSound && (reader.takeNumber() || reader.takeQuoted());
    } while (isSound && reader.take(','));
    if (!isSound || !reader.take(')') || !reader.atEnd()) refuse(clause, "a pen, brush or font");
    return std::string(trimmed(clause));
}

}  // namespace platform
