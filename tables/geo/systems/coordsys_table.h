#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_record.h"

namespace tabrix LU_DOOR {
namespace geo {

struct Ellipsoid {
    double semiMajorAxis = 0;
    double flattening = 0;

    double eccentricitySquared() const { return flattening * (2 - flattening); }

    friend bool operator==(const Ellipsoid&, const Ellipsoid&) = default;
};

struct DatumEntry {
    TbxlDatum record;
    bool shiftKnown = false;
};

struct ProjectionEntry {
    static constexpr int anyCount = -1;

    int valueCount = anyCount;
    std::string method;                  ///< as PROJ names it; empty when the meaning is unknown
    std::vector<std::string> roles;      ///< of the clause's parameters, in their order
    std::vector<std::string> constants;  ///< further words for PROJ, without their "+"

    bool known() const { return !method.empty(); }
    /// The parameter that has this role, or 0.
    double valueOf(std::string_view role, const CoordSysParams& params) const;
};

/// Which way the rotations of a datum that is spelt out in a clause turn.
enum class RotationSign { Refuse, PositionVector, CoordinateFrame };

/// What the numbers in CoordSys clauses mean: the content of coordsys.def, which explains its own form.
class CoordSysTable {
public:
    /// Reads the text of a table. A line that cannot be read is skipped, so that its number stays unknown.
    explicit CoordSysTable(std::string_view text);

    /// These look up an ellipsoid or a datum; null for a number without an entry.
    const Ellipsoid* ellipsoid(int number) const;
    const DatumEntry* datum(int number) const;
    /// Looks up a projection. One without an entry is of unknown meaning, with as many values as are given.
    const ProjectionEntry& projection(int number) const;

    const std::map<int, DatumEntry>& datums() const { return datums_; }
    RotationSign rotationSign() const { return rotationSign_; }
    const std::vector<std::string>& skippedLines() const { return skippedLines_; }

private:
    using Words = std::span<const std::string_view>;

    bool readEntry(Words words);
    bool readEllipsoid(Words words);
    bool readDatum(Words words);
    bool readAlias(Words words);
    bool readProjection(Words words);
    bool readRotations(Words words);

    std::map<std::string, int, std::less<>> ellipsoidKeys_;
    std::map<int, Ellipsoid> ellipsoids_;
    std::map<int, DatumEntry> datums_;
    std::map<int, ProjectionEntry> projections_;
    RotationSign rotationSign_ = RotationSign::Refuse;
    std::vector<std::string> skippedLines_;
};

/// The text of coordsys.def as it was when the library was built.
std::string_view builtInCoordSysText();

/// The table in use, read at the first call: from a coordsys.def where one is found, else the built-in one.
const CoordSysTable& coordSysTable();

}  // namespace geo
}  // namespace tabrix
