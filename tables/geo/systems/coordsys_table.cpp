/*
 * Reads the definitions of ellipsoids, datums and projections from text and answers lookups by
 * number. coordSysTable finds that text on its first call, in a file or built in, and the
 * constructor passes its lines through readEntry to the reader for their first word. A reader
 * stores an entry only after the line has passed its checks; otherwise the line goes to
 * skippedLines_, which is reported on stderr. Reading ends before the table is handed out, and
 * from then on it is constant.
 */
#include "tables/geo/systems/coordsys_table.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/text.h"
#include "tables/files/file_paths.h"
#include "tables/geo/systems/datum.h"

namespace tabrix::geo {
namespace {

constexpr std::string_view notKnown = "?";
constexpr int lastEllipsoidByte = 255;
constexpr int maxParameters = std::tuple_size_v<decltype(CoordSysParams::parameters)>;

// The words are views into the line, so its text must outlive them. Anything from # on is a
// remark: "datum 5 = 7 # note" gives four words.
std::vector<std::string_view> wordsOf(std::string_view line) {
    std::vector<std::string_view> words;
    line = line.substr(0, line.find('#'));
    while (!(line = platform::trimmed(line)).empty()) {
        const auto length = static_cast<std::size_t>(std::ranges::find_if(line, platform::isSpace) - line.begin());
        words.push_back(line.substr(0, length));
        line.remove_prefix(length);
    }
    return words;
}

std::optional<int> numberWithin(std::string_view word, int least, int most) {
    const auto number = platform::parseInteger(word);
    if (!number || *number < least || *number > most) return std::nullopt;
    return static_cast<int>(*number);
}

std::optional<int> datumNumber(std::string_view word) {
    const auto number = numberWithin(word, 0, lastExtendedDatum);
    return number && isDatumNumber(*number) ? number : std::nullopt;
}

/// The number of a word such as "rf=298.25".
std::optional<double> valueBehind(std::string_view prefix, std::string_view word) {
    return word.starts_with(prefix) ? platform::parseReal(word.substr(prefix.size())) : std::nullopt;
}

bool isAlias(std::span<const std::string_view> words) {
    return words.size() == 4 && words[0] == "datum" && words[2] == "=";
}

template <class Entry>
const Entry* findEntry(const std::map<int, Entry>& entries, int number) {
    const auto found = entries.find(number);
    return found == entries.end() ? nullptr : &found->second;
}

/// The file beside the program. One in the current folder may be another program's, and counts only without that.
std::optional<std::string> definitionPath() {
    for (const std::string& folder : {platform::programFolder(), platform::applicationFolder()}) {
        std::string path = platform::joinPath(folder, "coordsys.def");
        if (platform::fileExists(path)) return path;
    }
    return LocateSupportFile("coordsys.def", FileKind::Def);
}

std::string definitionText() {
    if (const auto path = definitionPath()) {
        try {
            return platform::readWholeFile(*path);
        } catch (const platform::FileError& failure) {
            std::fprintf(stderr, "%s; the built-in coordinate systems are used\n", failure.what());
        }
    }
    return std::string(builtInCoordSysText());
}

}  // namespace

double ProjectionEntry::valueOf(std::string_view role, const CoordSysParams& params) const {
    const auto found = std::ranges::find(roles, role);
    // A role's place in the list is its parameter's index: with the roles lon_0 lat_0 x_0 y_0, y_0
    // reads parameters[3]. A role that is absent counts as 0.
    return found == roles.end() ? 0 : params.parameters[found - roles.begin()];
}

CoordSysTable::CoordSysTable(std::string_view text) {
    // Aliases come last, since they may name a datum further down.
    for (const bool aliases : {false, true}) {
        for (const std::string_view line : platform::split(text, '\n')) {
            const auto words = wordsOf(line);
            // A line with words is read in exactly one of the two passes, so a bad one is recorded
            // once.
            if (words.empty() || isAlias(words) != aliases) continue;
            if (!readEntry(words)) skippedLines_.emplace_back(platform::trimmed(line));
        }
    }
}

const Ellipsoid* CoordSysTable::ellipsoid(int number) const {
    return findEntry(ellipsoids_, number);
}

const DatumEntry* CoordSysTable::datum(int number) const {
    return findEntry(datums_, number);
}

const ProjectionEntry& CoordSysTable::projection(int number) const {
    static const ProjectionEntry unknown;
    const ProjectionEntry* entry = findEntry(projections_, number);
    return entry ? *entry : unknown;
}

bool CoordSysTable::readEntry(Words words) {
    const Words rest = words.subspan(1);
    if (words[0] == "ellipsoid") return readEllipsoid(rest);
    if (words[0] == "datum") return isAlias(words) ? readAlias(rest) : readDatum(rest);
    if (words[0] == "projection") return readProjection(rest);
    return words[0] == "rotations" && readRotations(rest);
}

bool CoordSysTable::readEllipsoid(Words words) {
    if (words.size() != 4) return false;
    const auto number = numberWithin(words[0], 0, lastEllipsoidByte);
    const auto axis = platform::parseReal(words[2]);
    if (!number || !axis || *axis <= 0) return false;

    // Stays -1 when neither prefix fits, and the range check then refuses the line.
    double flattening = -1;
    if (const auto inverse = valueBehind("rf=", words[3])) flattening = *inverse == 0 ? 0 : 1 / *inverse;
    // An axis of 1000 with b=997 gives 0.003. A minor axis longer than the other comes out
    // negative and is refused.
    if (const auto minorAxis = valueBehind("b=", words[3])) flattening = (*axis - *minorAxis) / *axis;
    if (flattening < 0 || flattening >= 1) return false;

    ellipsoids_[*number] = {*axis, flattening};
    ellipsoidKeys_[std::string(words[1])] = *number;
    return true;
}

bool CoordSysTable::readDatum(Words words) {
    if (words.size() < 3) return false;
    const auto number = datumNumber(words[0]);
    // Only ellipsoids further up in the text are known here, since both kinds of line are read in
    // the same pass.
    const auto figure = ellipsoidKeys_.find(words[1]);
    if (!number || figure == ellipsoidKeys_.end()) return false;

    DatumEntry entry;
    entry.record.number = static_cast<std::int16_t>(*number);
    entry.record.ellipsoid = static_cast<std::uint8_t>(figure->second);
    Words values = words.subspan(2);
    // A meridian counts only as the last word. It is taken off, so that the rest holds nothing but
    // the shift.
    if (const auto meridian = valueBehind("pm=", values.back())) {
        entry.record.primeMeridian = *meridian;
        values = values.first(values.size() - 1);
    }

    // A lone ? keeps the datum, but with its shift marked as unknown and left at 0. An empty list,
    // as when only pm= follows the ellipsoid, goes on to the count check and is refused.
    entry.shiftKnown = values.size() != 1 || values[0] != notKnown;
    if (entry.shiftKnown) {
        // With three values the rotation and scale stay 0; seven fill shift, rotation and scale in
        // this order.
        std::array<double, 7> numbers{};
        if (values.size() != 3 && values.size() != numbers.size()) return false;
        for (std::size_t i = 0; i < values.size(); ++i) {
            const auto value = platform::parseReal(values[i]);
            if (!value) return false;
            numbers[i] = *value;
        }
        entry.record.shift = {numbers[0], numbers[1], numbers[2]};
        entry.record.rotation = {numbers[3], numbers[4], numbers[5]};
        entry.record.scalePpm = numbers[6];
    }
    datums_[*number] = entry;
    return true;
}

bool CoordSysTable::readAlias(Words words) {
    const auto number = datumNumber(words[0]);
    const auto other = datumNumber(words[2]);
    // An alias of an alias works only if that one stands further up, since aliases are read in the
    // order of the text.
    if (!number || !other || !datum(*other)) return false;
    DatumEntry entry = *datum(*other);
    entry.record.number = static_cast<std::int16_t>(*number);
    datums_[*number] = entry;
    return true;
}

bool CoordSysTable::readProjection(Words words) {
    if (words.size() < 3) return false;
    // A single number splits into one piece, which is both front and back: "3" gives 3 to 3,
    // "9-12" gives 9 to 12.
    const auto range = platform::split(words[0], '-');
    const auto first = numberWithin(range.front(), longLatProjection, lastProjection);
    const auto last = numberWithin(range.back(), longLatProjection, lastProjection);
    const auto count = words[1] == "*" ? ProjectionEntry::anyCount : numberWithin(words[1], 0, maxParameters);
    if (range.size() > 2 || !first || !last || !count) return false;

    ProjectionEntry entry;
    entry.valueCount = *count;
    if (words[2] != notKnown) entry.method = words[2];
    for (std::string_view word : words.subspan(3)) {
        // For example, +south is kept as the constant south, k_0=1 as it stands, and a bare lat_0
        // becomes the role of the next value.
        const bool flag = word.starts_with('+');
        const bool constant = flag || word.find('=') != std::string_view::npos;
        (constant ? entry.constants : entry.roles).emplace_back(word.substr(flag ? 1 : 0));
    }
    // A known method needs one role for each value, as valueOf finds parameters by role; an
    // unknown one must name none.
    if (std::ssize(entry.roles) != (entry.known() ? *count : 0)) return false;

    for (int number = *first; number <= *last; ++number) projections_[number] = entry;
    return true;
}

bool CoordSysTable::readRotations(Words words) {
    // The order must match RotationSign, since the place in this list becomes the enum's value:
    // position_vector gives 1.
    constexpr std::array<std::string_view, 3> names{"refuse", "position_vector", "coordinate_frame"};
    const auto* found = words.size() == 1 ? std::ranges::find(names, words[0]) : names.end();
    if (found == names.end()) return false;
    rotationSign_ = static_cast<RotationSign>(found - names.begin());
    return true;
}

std::string_view builtInCoordSysText() {
    return
#include "coordsys_def.inc"
        ;
}

const CoordSysTable& coordSysTable() {
    // C++ runs this once, on the first call, and makes other threads wait for it; later changes to
    // the file go unseen.
    static const CoordSysTable table = [] {
        // The text is a temporary that dies with this statement, so the constructor must copy
        // whatever it keeps.
        CoordSysTable read(definitionText());
        for (const std::string& line : read.skippedLines()) {
            std::fprintf(stderr, "coordsys.def: cannot read \"%s\"\n", line.c_str());
        }
        return read;
    }();
    return table;
}

}  // namespace tabrix::geo
