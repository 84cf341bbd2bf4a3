#pragma once

#include <algorithm>
#include <string>

#include "platform/door.h"
#include "tables/geo/objects/map_object.h"
#include "tables/geo/systems/coordsys_context.h"
#include "tables/values/field.h"

namespace tabrix LU_DOOR {

/// The first version whose definitions are statements; older ones are lines of "WORD: value".
inline constexpr int statementVersion = 300;
/// The newest version that this library knows.
inline constexpr int newestVersion = 950;

/// The versions that a program must know to open a table, to read all of it, and to change it.
struct TableVersions {
    int version = statementVersion;
    int readEntire = statementVersion;
    int edit = statementVersion;

    static constexpr TableVersions all(int number) { return {number, number, number}; }

    bool isChangeable() const { return readEntire <= newestVersion && edit <= newestVersion; }
    bool operator==(const TableVersions&) const = default;
};

/// The versions with each of the three raised to what is needed.
constexpr TableVersions RaiseTableVersions(TableVersions current, TableVersions needed) {
    return {std::max(current.version, needed.version), std::max(current.readEntire, needed.readEntire),
            std::max(current.edit, needed.edit)};
}

/// The versions of a table with these fields, in that coordinate system, and with that object in it.
TableVersions TableFeatureVersion(TableVersions current, const FieldList& fields, bool isWfs);
TableVersions CoordSysVersion(TableVersions current, const geo::CoordSysContext& system);
TableVersions MinimumVersionForObject(TableVersions current, const geo::MapObject& object,
                                      const geo::CoordSysContext& system);

/// A version as the user reads it: 951 is "9.51".
std::string FormatVersionText(int version);

}  // namespace tabrix
