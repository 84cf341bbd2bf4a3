// As much of the host's CoordSys clauses as it takes to check one and to give bounds to a plane that lacks them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

namespace gridimport LU_DOOR {

struct CoordSysRecord {
    bool earth = false;
    int projection = 0;
    int datum = 0;
    int ellipsoid = 0;                    ///< Of the datums 999 and 9999
    std::vector<double> datumParameters;  ///< Likewise: three shifts; for 9999 also rotations, scale, prime meridian
    std::uint32_t units = 0;              ///< A gridfile::GridUnitCode, or unknownUnitsCode
    std::vector<double> parameters;
    std::array<double, 4> bounds{};  ///< x1, y1, x2, y2
    bool hasBounds = false;          ///< A non-earth clause carried them.
};

enum class NonEarthBounds { Optional, Required };

/// Parses a clause; nothing when it does not read. Of an earth clause, what follows the last parameter is not
/// looked at; nor is anything behind the datum number of a projection that is not known here.
std::optional<CoordSysRecord> CoordString2CoordStruct(std::string_view clause,
                                                      NonEarthBounds bounds = NonEarthBounds::Optional);

/// The clause of a non-earth system, with bounds that read back exactly.
std::string WriteNonEarthClause(const CoordSysRecord& record);

/// Takes a text in double quotes off the front of `text`, and returns what lies between them without outer blanks.
std::optional<std::string_view> ReadQuotedToken(std::string_view& text);

/// The first quoted text of a clause; "degree" when it has none.
std::string coordinateUnitsName(std::string_view clause);

}  // namespace gridimport
