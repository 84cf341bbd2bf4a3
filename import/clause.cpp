/*
 * Reads CoordSys clauses from left to right and writes non-earth ones. The take functions cut what
 * they recognise off the front of a view and return false at the first mismatch, so a chain of
 * them with && spells out the order of a clause. CoordString2CoordStruct() chooses between the
 * earth and non-earth readers by keyword and drops the record if the chosen one fails, which is
 * why the readers may leave it half filled. Views that come back point into the caller's text.
 */
#include "import/clause.h"

#include <algorithm>
#include <utility>

#include "gridfile/format/units.h"
#include "import/fields.h"
#include "import/text_scanner.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gridimport {
namespace {

constexpr int longitudeLatitude = 1;
constexpr int shiftedDatum = 999;
constexpr int rotatedDatum = 9999;
constexpr int retiredDatum = 33;
constexpr int successorOfRetiredDatum = 74;

/// By projection number.
constexpr std::array<int, 28> parameterCounts{0, 0, 2, 6, 3, 3, 6, 6, 5, 6, 1, 1, 1, 1,
                                              1, 1, 1, 1, 4, 6, 5, 5, 5, 5, 5, 4, 2, 4};

// Works on a copy and moves `text` on only after a match, so that a caller can try another keyword
// at the same place, as with "nonearth" and then "earth".
bool takeKeyword(std::string_view& text, std::string_view keyword) {
    std::string_view rest = text;
    if (!platform::equalsNoCase(takeWord(rest), keyword)) return false;
    text = rest;
    return true;
}

/// Unlike a keyword it needs no blank behind it.
bool takeSign(std::string_view& text, std::string_view sign) {
    // Leading blanks go even when the sign is not found, which matters little as blanks have no
    // meaning between the parts.
    text = platform::trimmed(text);
    if (!platform::startsWithNoCase(text, sign)) return false;
    text.remove_prefix(sign.size());
    return true;
}

bool takeNumber(std::string_view& text, int& number) {
    const auto taken = platform::takeInteger(text);
    if (!taken || !std::in_range<int>(*taken)) return false;
    number = static_cast<int>(*taken);
    return true;
}

bool takeNumber(std::string_view& text, double& number) {
    const auto taken = takeFortranReal(text);
    // A failed reading still sets the number, to 0.
    number = taken.value_or(0);
    return taken.has_value();
}

/// Each behind a comma.
bool takeParameters(std::string_view& text, int count, std::vector<double>& parameters) {
    for (int i = 0; i < count; ++i) {
        // The new element is added before its number is read, so a failure leaves a 0 at the end
        // of the list.
        if (!takeSign(text, ",") || !takeNumber(text, parameters.emplace_back())) return false;
    }
    return true;
}

bool takeCorner(std::string_view& text, double& x, double& y) {
    return takeSign(text, "(") && takeNumber(text, x) && takeSign(text, ",") && takeNumber(text, y) &&
           takeSign(text, ")");
}

bool takeUnits(std::string_view& text, CoordSysRecord& record) {
    const auto name = ReadQuotedToken(text);
    if (!name) return false;
    const gridfile::GridUnitCode unit = gridfile::unitOfClauseName(*name);
    // A name that is no unit of distance still reads, as unknown units; only missing quotes make
    // the clause fail.
    record.units = gridfile::isDistanceUnit(unit) ? static_cast<std::uint32_t>(unit) : gridfile::unknownUnitsCode;
    return true;
}

// Other datums carry nothing more and succeed at once. Behind 999 come an ellipsoid and three
// numbers, as in "999, 4, 10, 20, 30"; behind 9999 an ellipsoid and eight.
bool takeDatumParameters(std::string_view& text, CoordSysRecord& record) {
    if (record.datum != shiftedDatum && record.datum != rotatedDatum) return true;
    return takeSign(text, ",") && takeNumber(text, record.ellipsoid) &&
           takeParameters(text, record.datum == shiftedDatum ? 3 : 8, record.datumParameters);
}

bool readNonEarth(std::string_view text, NonEarthBounds bounds, CoordSysRecord& record) {
    if (!takeKeyword(text, "units") || !takeUnits(text, record)) return false;
    // A clause may end after its units only where bounds are optional, and then hasBounds stays
    // false. Anything else that follows has to be bounds with both corners.
    if (platform::trimmed(text).empty()) return bounds == NonEarthBounds::Optional;
    auto& [x1, y1, x2, y2] = record.bounds;
    // "bounds" is taken as a sign, not a keyword, because its bracket may follow without a blank.
    record.hasBounds = takeSign(text, "bounds") && takeCorner(text, x1, y1) && takeCorner(text, x2, y2);
    return record.hasBounds;
}

bool readEarth(std::string_view text, CoordSysRecord& record) {
    record.earth = true;
    if (!takeKeyword(text, "projection") || !takeNumber(text, record.projection) || !takeSign(text, ",") ||
        !takeNumber(text, record.datum)) {
        return false;
    }
    if (record.datum == retiredDatum) record.datum = successorOfRetiredDatum;
    // Without a known number of parameters the rest can't be read, yet the clause counts as valid.
    // This also keeps the index into parameterCounts within 1 to 27.
    if (record.projection < 1 || record.projection >= std::ssize(parameterCounts)) return true;
    if (!takeDatumParameters(text, record)) return false;
    if (record.projection == longitudeLatitude) {
        // Longitude and latitude have neither units nor parameters to read. These bounds are
        // fixed, and hasBounds stays false since the clause didn't state them.
        record.bounds = {-360, -90, 360, 90};
        return true;
    }
    // Projection 8 takes five parameters behind its units, such as "9, 0, 0.9996, 500000, 0".
    return takeSign(text, ",") && takeUnits(text, record) &&
           takeParameters(text, parameterCounts[record.projection], record.parameters);
}

}  // namespace

std::optional<CoordSysRecord> CoordString2CoordStruct(std::string_view clause, NonEarthBounds bounds) {
    if (!takeKeyword(clause, "coordsys")) return std::nullopt;
    CoordSysRecord record;
    const bool read = takeKeyword(clause, "nonearth") ? readNonEarth(clause, bounds, record)
                                                      : takeKeyword(clause, "earth") && readEarth(clause, record);
    if (!read) return std::nullopt;
    return record;
}

std::string WriteNonEarthClause(const CoordSysRecord& record) {
    using platform::formatExact;
    std::string units;
    if (record.units != gridfile::unknownUnitsCode) {
        units = '"' + std::string(gridUnit(static_cast<gridfile::GridUnitCode>(record.units)).clauseName) + '"';
    }
    // Bounds are written whatever hasBounds says, so the caller has to fill them first.
    const auto& [x1, y1, x2, y2] = record.bounds;
    return platform::formatInserts("CoordSys NonEarth Units %1 Bounds(%2, %3) (%4, %5)",
                                   {units, formatExact(x1), formatExact(y1), formatExact(x2), formatExact(y2)});
}

// From `" m ", 0` it returns m and leaves `, 0`. Without a closing quote it returns nothing,
// though the opening one is already gone from `text`.
std::optional<std::string_view> ReadQuotedToken(std::string_view& text) {
    if (!takeSign(text, "\"")) return std::nullopt;
    const std::size_t closing = text.find('"');
    if (closing == std::string_view::npos) return std::nullopt;
    const std::string_view token = platform::trimmed(text.substr(0, closing));
    text.remove_prefix(closing + 1);
    return token;
}

std::string coordinateUnitsName(std::string_view clause) {
    constexpr std::size_t longestName = 19;
    // Without a quote, find() gives npos; the minimum turns that into the full length, which
    // empties the view and leads to "degree".
    clause.remove_prefix(std::min(clause.find('"'), clause.size()));
    return std::string(ReadQuotedToken(clause).value_or("degree").substr(0, longestName));
}

}  // namespace gridimport
