// The records of a USGS Digital Elevation Model: one of type A, then one of type B for each profile.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "import/fields.h"
#include "import/reader.h"
#include "import/text_scanner.h"

namespace gridimport::dem {

constexpr LuErrorCode badProfile = withDetail(4, message::cannotConvert);
constexpr LuErrorCode noRectangle = withDetail(5, message::cannotConvert);
constexpr LuErrorCode profileCutShort = withDetail(0xB, message::cannotConvert);
constexpr LuErrorCode unsupported = withDetail(0x1F, message::cannotConvert);
constexpr LuErrorCode extentUnknown = withDetail(0x21, message::cannotConvert);

constexpr std::size_t recordLength = 1024;
constexpr int missingElevation = -32767;

constexpr int regularPattern = 1;
constexpr int randomPattern = 2;
constexpr int geographicSystem = 0;
constexpr int utmSystem = 1;
constexpr int feetUnit = 1;
constexpr int metresUnit = 2;
constexpr int arcSecondsUnit = 3;

struct Corner {
    double x = 0;
    double y = 0;
};

/// The record of type A.
struct Header {
    std::string name;
    int pattern = 0;
    int referenceSystem = 0;
    int zone = 0;
    int planimetricUnit = 0;
    int elevationUnit = 0;
    Corner southWest, northWest, northEast, southEast;
    double rotation = 0;
    double xResolution = 0;
    FieldReal yResolution;
    double zResolution = 0;
    int profileCount = 0;
    int verticalDatum = 0;  ///< 0 when not told
    int horizontalDatum = 1;
};

/// Reads the record of type A; nothing when it is not that of a DEM.
std::optional<Header> parseHeader(std::string_view record);

/// A record of type B.
struct Profile {
    int elevationCount = 0;
    Corner start;
    double localDatum = 0;
    std::vector<float> heights;  ///< From the south
};

/// Reads the profiles behind the header. Throws a StatusError when one is damaged.
class ProfileReader {
public:
    ProfileReader(TextScanner& text, double zResolution) : text_(text), zResolution_(zResolution) {}

    /// The next profile, as yet without heights; nothing at the end of the file.
    std::optional<Profile> beginProfile();
    void readHeights(Profile& profile);

private:
    TextScanner& text_;
    double zResolution_;
    std::string_view rest_;  ///< Of the present record
};

}  // namespace gridimport::dem
