/*
 * Converts coordinate systems both ways: a flat list of values becomes a ProjectionList, and a
 * CoordSysContext becomes the text of a CoordSys clause. ListReader walks its list with one
 * cursor, `list_.valuesUsed`, so its steps must run in the order in which the values stand.
 * ClauseWriter appends piece by piece and merely remembers that something was unreadable; the
 * caller learns of it through an empty result at the end. Both sides ask the coordsys table how
 * many parameters a projection takes, and both spell out a datum as 999 or 9999.
 */
#include "tables/geo/systems/coordsys_text.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/geo/systems/datum.h"
#include "tables/geo/systems/geo_errors.h"
#include "tables/geo/systems/units.h"

namespace tabrix::geo {
namespace {

// The thousands of a projection number tell what follows its parameters.
constexpr int listOptionStep = 1000;
// The options are bits of the thousands: 3008 is projection 8 with options 3, so an affine part
// follows the parameters and bounds follow that.
constexpr int affineOption = 1;
constexpr int boundsOption = 2;
constexpr int highestProjectionNumber = 4 * listOptionStep - 1;

// Rounding to 12 significant digits changes a value by at most 5e-12 of its size, which is within
// the 1e-11 that `nearlyEqual` allows, so a datum still matches after a trip through the text.
constexpr int clauseDigits = 12;
constexpr int affineDigits = 15;

// The range is tested before the cast, which would be undefined for a double that no int can hold.
// The negated test also refuses NaN.
std::optional<int> wholeNumber(double value, int most) {
    if (!(value >= 0 && value <= most) || value != std::floor(value)) return std::nullopt;
    return static_cast<int>(value);
}

/// Decodes one list of values.
class ListReader {
public:
    explicit ListReader(std::span<const ProjectionValue> values) : values_(values) {}

    ProjectionList read() {
        projectionNumber_ = number();
        const int code = wholeNumber(projectionNumber_, highestProjectionNumber).value_or(0);
        const int options = code / listOptionStep;
        list_.projectionId = static_cast<std::int16_t>(code % listOptionStep);
        const int count = coordSysTable().projection(list_.projectionId).valueCount;
        // A projection with any number of values takes the whole rest of the list as parameters,
        // so nothing would be left for an affine part or bounds. It is therefore accepted only
        // without options.
        const bool isKnown = list_.projectionId >= longLatProjection && list_.projectionId <= lastProjection &&
                             (count != ProjectionEntry::anyCount || options == 0);
        if (!isKnown) fail(error::unknownProjection);

        readDatum();
        // A longitude/latitude list has no units value, so degrees are set here; `readParameters`
        // overwrites them for the other projections.
        list_.params.units = unit::degree;
        if (list_.projectionId != longLatProjection) readParameters(count);
        if (options & affineOption) readAffine();
        // Inside braces the four calls run from left to right, which the arguments of a function
        // call would not guarantee.
        if (options & boundsOption) list_.bounds = TbxlRect{number(), number(), number(), number()};
        return list_;
    }

private:
    void readDatum() {
        TbxlDatum& datum = list_.params.datum;
        // Fractions, negatives and numbers above 9999 become -1, which `isDatumNumber` refuses.
        const int code = wholeNumber(number(), rotatedDatum).value_or(-1);
        if (code != shiftedDatum && code != rotatedDatum) {
            if (!isDatumNumber(code)) fail(error::unknownDatum);
            datum = LookupDatum(code);
            return;
        }
        // Four values follow 999: ellipsoid and three shifts. Nine follow 9999: the same four,
        // three rotations, scale and prime meridian.
        const auto ellipsoid = wholeNumber(number(), lastClauseEllipsoid);
        if (!ellipsoid) fail(error::unknownDatum);
        datum.number = static_cast<std::int16_t>(code);
        datum.ellipsoid = static_cast<std::uint8_t>(*ellipsoid);
        numbers(datum.shift);
        if (code == shiftedDatum) return;
        numbers(datum.rotation);
        datum.scalePpm = number();
        datum.primeMeridian = number();
    }

    void readParameters(int count) {
        CoordSysParams& params = list_.params;
        params.units = units();
        if (count == ProjectionEntry::anyCount) {
            // The cursor may already stand beyond the end of a short list; without the `min` the
            // unsigned difference would wrap to a huge count. Values beyond the capacity of
            // `parameters` stay unread, which the caller can see from `valuesUsed`.
            const std::size_t left = values_.size() - std::min(values_.size(), list_.valuesUsed);
            count = params.parameterCount = static_cast<std::int16_t>(std::min(left, params.parameters.size()));
        }
        numbers(std::span(params.parameters).first(count));
    }

    void readAffine() {
        const std::int16_t affineUnits = units();
        std::array<double, 6> coefficients{};
        numbers(coefficients);
        // A list that is too short is the caller's to report, not a matter of its zeros.
        if (list_.valuesUsed <= values_.size()) setAffine(list_.params, affineUnits, coefficients);
    }

    const std::string* nextText() const {
        return list_.valuesUsed < values_.size() ? std::get_if<std::string>(&values_[list_.valuesUsed]) : nullptr;
    }

    // Moves the cursor even past the end, where it yields 0: five calls on three values leave
    // `valuesUsed` at 5. The text has to be looked up before the cursor moves, and since texts
    // throw, `std::get` meets only doubles.
    double number() {
        const std::string* text = nextText();
        const std::size_t index = list_.valuesUsed++;
        if (text) throw TableError(error::notANumber, *text);
        return index >= values_.size() ? 0 : std::get<double>(values_[index]);
    }

    void numbers(std::span<double> out) {
        for (double& value : out) value = number();
    }

    // Uses up exactly one value in either form: a text is counted here, a code by `number()`. A
    // code is turned into its name first, so both forms pass the same checks.
    std::int16_t units() {
        const std::string* text = nextText();
        if (text) ++list_.valuesUsed;
        return distanceUnitNamed(text ? *text : nameOfCode(number()));
    }

    static std::string nameOfCode(double value) {
        // A number that is no unit code goes on as its own digits, so that an error from the name
        // lookup quotes what was given.
        const auto code = wholeNumber(value, unit::count - 1);
        return code ? std::string(unitName(*code)) : platform::formatExact(value);
    }

    [[noreturn]] void fail(int id) const { throw TableError(id, platform::formatExact(projectionNumber_)); }

    std::span<const ProjectionValue> values_;
    ProjectionList list_;
    double projectionNumber_ = 0;
};

/// Builds a clause, and notices what no reader would take back.
class ClauseWriter {
public:
    void words(std::string_view text) { text_ += text; }

    void number(double value, int digits = clauseDigits) {
        readable_ = readable_ && std::isfinite(value);
        text_ += platform::formatGeneral(value == 0 ? 0.0 : value, digits);  // no negative zero
    }

    void values(std::span<const double> numbers, int digits = clauseDigits) {
        for (const double value : numbers) {
            words(", ");
            number(value, digits);
        }
    }
    void values(std::initializer_list<double> numbers) { values(std::span(numbers)); }

    void units(int code) {
        // Text is appended even for a unit that is not a distance; the flag makes `finish` drop it
        // all.
        readable_ = readable_ && GetUnitKind(code) == UnitKind::Distance;
        text_.append("\"").append(unitName(code)).append("\"");
    }

    void corner(double x, double y) {
        words(" (");
        number(x);
        values({y});
        words(")");
    }

    void datum(const TbxlDatum& record) {
        // A number is preferred to spelling the datum out. Otherwise a shifted datum on ellipsoid
        // 28 gives ", 999, 28" and three shifts, while a rotation, a scale or just a prime
        // meridian calls for 9999 and all nine values.
        if (const auto code = IdentifyDatum(record)) return values({static_cast<double>(*code)});
        // `readDatum` refuses ellipsoids above this limit, so a clause with one could not be read
        // back.
        readable_ = readable_ && record.ellipsoid <= lastClauseEllipsoid;
        const bool rotated =
            record.rotation != std::array<double, 3>{} || record.scalePpm != 0 || record.primeMeridian != 0;
        values({static_cast<double>(rotated ? rotatedDatum : shiftedDatum), static_cast<double>(record.ellipsoid)});
        values(record.shift);
        if (!rotated) return;
        values(record.rotation);
        values({record.scalePpm, record.primeMeridian});
    }

    std::string finish(std::size_t maxLength) const { return readable_ && text_.size() <= maxLength ? text_ : ""; }

private:
    std::string text_;
    bool readable_ = true;
};

void writeEarth(ClauseWriter& clause, std::int16_t projectionId, const CoordSysParams& params) {
    clause.words("CoordSys Earth Projection ");
    clause.number(projectionId);
    clause.datum(params.datum);
    if (projectionId == longLatProjection) return;

    clause.words(", ");
    clause.units(params.units);
    // The count comes from the same table entry as in `ListReader`, so that a clause carries as
    // many parameters as a reader expects. `parameterCount` matters only where the table leaves
    // the number open.
    int count = coordSysTable().projection(projectionId).valueCount;
    if (count == ProjectionEntry::anyCount) count = params.parameterCount;
    clause.values(std::span(params.parameters).first(std::min<std::size_t>(count, params.parameters.size())));
}

}  // namespace

std::int16_t distanceUnitNamed(const std::string& name) {
    const auto code = LookupUnitName(name);
    // This check must come first, since the next one dereferences `code`.
    require(code.has_value(), error::unknownUnit, name);
    require(GetUnitKind(*code) == UnitKind::Distance, error::notADistanceUnit, name);
    return *code;
}

void setAffine(CoordSysParams& params, std::int16_t units, const std::array<double, 6>& coefficients) {
    // `InvertAffine` works on the parameters themselves, so they are filled before it is called.
    // When it refuses, they already hold the new affine part.
    params.affineFlags |= 1;
    params.affineUnits = units;
    params.affine = coefficients;
    require(InvertAffine(params), error::singularAffine);
}

ProjectionList ParseProjectionParams(std::span<const ProjectionValue> values) {
    return ListReader(values).read();
}

std::string FormatCoordSysClause(const CoordSysContext& context, std::size_t maxLength, WithBounds withBounds) {
    const CoordSysParams& params = context.params;
    ClauseWriter clause;
    if (context.projectionId == nonEarthProjection) {
        // Without an earth projection the units are those kept in the datum record, not
        // `params.units`.
        clause.words("CoordSys NonEarth Units ");
        clause.units(params.datum.nonEarthUnits);
    } else {
        writeEarth(clause, context.projectionId, params);
    }
    if (params.hasAffine()) {
        clause.words(" Affine Units ");
        clause.units(params.affineUnits);
        clause.values(params.affine, affineDigits);
    }
    if (withBounds == WithBounds::Yes) {
        clause.words(" Bounds");
        clause.corner(context.bounds.xMin, context.bounds.yMin);
        clause.corner(context.bounds.xMax, context.bounds.yMax);
    }
    if (params.supportMZ != 0) clause.words(" SupportMZ");
    return clause.finish(maxLength);
}

}  // namespace tabrix::geo
