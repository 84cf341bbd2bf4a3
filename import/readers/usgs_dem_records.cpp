/*
 * Cuts the fixed-width records of a DEM into fields and turns them into a header and profiles.
 * parseHeader takes the first record and yields nothing unless all fields of the cursor parse and
 * the codes and resolutions make sense. After it, beginProfile and readHeights take turns on the
 * same scanner: the first leaves the rest of its record in rest_, and the second goes on from
 * there through as many records as the heights need.
 */
#include "import/readers/usgs_dem_records.h"

#include "import/cell_values.h"

namespace gridimport::dem {
namespace {

constexpr std::size_t integerWidth = 6;
constexpr std::size_t realWidth = 24;
constexpr std::size_t resolutionWidth = 12;

/// Takes one field after the other, and remembers whether all of them parsed.
class FieldCursor {
public:
    FieldCursor(std::string_view record, std::size_t position) : record_(record), position_(position) {}

    bool allParsed() const { return allParsed_; }

    int code() { return checked(ParseFieldShort(next(integerWidth))); }
    int count() { return checked(ParseFieldUnsigned(next(integerWidth))); }
    double real() { return checked(ParseFieldReal(next(realWidth))).value; }
    FieldReal resolution() { return checked(ParseFieldReal(next(resolutionWidth))); }
    // Braces evaluate from left to right, so x is taken before y.
    Corner corner() { return {real(), real()}; }

private:
    std::string_view next(std::size_t width) {
        // Moves on whether or not the field parses, so a bad field does not shift those behind it.
        position_ += width;
        return fieldAt(record_, position_ - width, width);
    }

    template <class Value>
    Value checked(const std::optional<Value>& value) {
        // A field that fails yields a zero value and leaves the flag false for good, so callers
        // can check once after the last field.
        allParsed_ = allParsed_ && value.has_value();
        return value.value_or(Value{});
    }

    std::string_view record_;
    std::size_t position_;
    bool allParsed_ = true;
};

/// Older files end before these fields.
void parseDatums(std::string_view record, Header& header) {
    constexpr std::size_t verticalDatumAt = 889;
    constexpr std::size_t horizontalDatumAt = 891;
    // A record that ends by column 891 keeps both defaults. Unlike the cursor's fields, an
    // unreadable datum does not reject the header.
    if (record.size() <= horizontalDatumAt) return;
    header.verticalDatum = ParseFieldShort(fieldAt(record, verticalDatumAt, 2)).value_or(0);
    header.horizontalDatum = ParseFieldShort(fieldAt(record, horizontalDatumAt, 2)).value_or(1);
}

}  // namespace

std::optional<Header> parseHeader(std::string_view record) {
    constexpr std::size_t nameWidth = 40;
    constexpr std::size_t levelCodeAt = 145;
    constexpr int projectionParameters = 15;
    constexpr int highestSystem = 20;

    Header header{.name = std::string(TrimFieldEnd(fieldAt(record, 1, nameWidth)))};
    FieldCursor fields(record, levelCodeAt);
    // Fields that nobody needs are still read, to move the cursor. Four codes and 15 reals from
    // 145 lead to the planimetric unit at 145 + 24 + 360 = 529.
    fields.code();
    header.pattern = fields.code();
    header.referenceSystem = fields.code();
    header.zone = fields.code();
    for (int i = 0; i < projectionParameters; ++i) fields.real();
    header.planimetricUnit = fields.code();
    header.elevationUnit = fields.code();
    fields.code();  // sides of the polygon
    for (Corner* corner : {&header.southWest, &header.northWest, &header.northEast, &header.southEast}) {
        *corner = fields.corner();
    }
    fields.real();  // lowest elevation
    fields.real();  // highest elevation
    header.rotation = fields.real();
    fields.code();  // accuracy
    header.xResolution = fields.resolution().value;
    header.yResolution = fields.resolution();
    header.zResolution = fields.resolution().value;
    const int profileRows = fields.count();
    header.profileCount = fields.count();
    parseDatums(record, header);

    // A random pattern passes here though Layout refuses it, so the file is known as a DEM and
    // answered with unsupported instead of otherFormat.
    const bool knownCodes = (header.pattern == regularPattern || header.pattern == randomPattern) &&
                            header.referenceSystem <= highestSystem && header.planimetricUnit <= arcSecondsUnit;
    const bool hasSamples = header.xResolution > 0 && header.yResolution.value > 0 && header.zResolution > 0 &&
                            profileRows >= 1 && header.profileCount >= 1;
    if (!fields.allParsed() || !knownCodes || !hasSamples) return std::nullopt;
    return header;
}

std::optional<Profile> ProfileReader::beginProfile() {
    constexpr std::size_t firstElevationAt = 145;
    const std::string_view record = text_.RecordReaderReadLine(recordLength);
    if (record.empty()) return std::nullopt;

    Profile profile;
    FieldCursor fields(record, 1);
    fields.count();  // row
    fields.count();  // column
    profile.elevationCount = fields.count();
    fields.count();  // columns of the profile
    profile.start = fields.corner();
    profile.localDatum = fields.real();
    gridfile::require(fields.allParsed(), badProfile);
    rest_ = fieldAt(record, firstElevationAt, recordLength);
    return profile;
}

void ProfileReader::readHeights(Profile& profile) {
    for (int i = 0; i < profile.elevationCount; ++i) {
        // Numbers do not run across records. From column 145 a full first record holds 146 heights
        // and the following ones 170 each; the 4 characters left over are dropped.
        while (rest_.size() < integerWidth) {
            rest_ = text_.RecordReaderReadLine(recordLength);
            gridfile::require(!rest_.empty(), profileCutShort);
        }
        const auto elevation = ParseFieldInt(rest_.substr(0, integerWidth));
        gridfile::require(elevation.has_value(), badProfile);
        rest_.remove_prefix(integerWidth);
        const double height = *elevation * zResolution_ + profile.localDatum;
        // The raw number is compared, since scaling would hide the mark: at a resolution of 0.1,
        // -32767 would turn into -3276.7.
        profile.heights.push_back(*elevation == missingElevation ? gridfile::readNullValue : cellValue(height));
    }
}

}  // namespace gridimport::dem
