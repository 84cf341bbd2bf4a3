/*
 * Works out the table versions needed for given fields, a coordinate system or a map object. Each
 * raising function takes the versions a table has so far and lifts the parts that fall short
 * through `RaiseTableVersions`, so none is ever lowered. `MinimumVersionForObject` builds on
 * `CoordSysVersion` and `neededForShape`, and what a shape needs depends on the version the table
 * starts from.
 */
#include "tables/definition/versions.h"

#include <span>

#include "platform/text.h"

namespace tabrix {
namespace {

struct Introduction {
    int number;
    int version;
};

constexpr Introduction projections[] = {{26, 452}, {27, 550}, {28, 600}, {29, 650}, {30, 650}, {31, 700}, {32, 900}};
constexpr Introduction ellipsoids[] = {{49, 550}, {50, 600}, {51, 600}, {52, 700}, {53, 800}, {54, 950}};

constexpr TableVersions nothing = TableVersions::all(0);
constexpr TableVersions pointWidthPens = TableVersions::all(450);
constexpr TableVersions timesAndLargeIntegers = TableVersions::all(900);
constexpr TableVersions webServices = TableVersions::all(950);
// The numbers stand for opening, reading in full and editing: a program of version 100 still opens
// such a table, but must know 300 to read all of it.
constexpr TableVersions longShapes{100, 300, 300};
constexpr TableVersions largeShapes{100, 300, 450};
constexpr TableVersions multipoints{100, 300, 650};
constexpr TableVersions hugeShapes{100, 300, 800};

/// A table of these versions can take any object.
constexpr TableVersions anyObject{452, 0, 800};
constexpr std::uint64_t classicBlockBytes = 65000;

// Gives 0 for a number that isn't listed, and raising to 0 changes nothing.
int versionOf(std::span<const Introduction> introductions, int number) {
    const auto found = std::ranges::find(introductions, number, &Introduction::number);
    return found == introductions.end() ? 0 : found->version;
}

TableVersions neededForShape(const geo::MapObject& object, int version) {
    using geo::ObjectType;
    if (object.type == ObjectType::Multipoint || object.type == ObjectType::Collection) {
        return geo::IsLargeSizeObject(object) ? multipoints : hugeShapes;
    }
    if (object.type != ObjectType::Polyline && object.type != ObjectType::Region) return nothing;
    if (!geo::IsClassicSizeObject(object)) return geo::IsLargeSizeObject(object) ? largeShapes : hugeShapes;
    // A line or region of classic size needs more only below 300, and there only for several
    // sections or a block above 65000 bytes.
    if (version >= statementVersion) return nothing;

    const bool hasSections = object.type == ObjectType::Polyline && object.sectionCount() > 1;
    return hasSections || geo::GetObjectBlockSizes(object) > classicBlockBytes ? longShapes : nothing;
}

}  // namespace

TableVersions TableFeatureVersion(TableVersions current, const FieldList& fields, bool isWfs) {
    const bool hasNewTypes = std::ranges::any_of(fields, [](const FieldRecord& field) {
        return field.type == FieldType::Time || field.type == FieldType::DateTime || field.type == FieldType::LargeInt;
    });
    if (hasNewTypes) current = RaiseTableVersions(current, timesAndLargeIntegers);
    return isWfs ? RaiseTableVersions(current, webServices) : current;
}

TableVersions CoordSysVersion(TableVersions current, const geo::CoordSysContext& system) {
    int needed = versionOf(projections, system.projectionId);
    if (needed == 0) needed = versionOf(ellipsoids, system.params.datum.ellipsoid);
    return RaiseTableVersions(current, TableVersions::all(needed));
}

TableVersions MinimumVersionForObject(TableVersions current, const geo::MapObject& object,
                                      const geo::CoordSysContext& system) {
    if (RaiseTableVersions(current, anyObject) == current) return current;

    TableVersions raised =
        RaiseTableVersions(CoordSysVersion(current, system), neededForShape(object, current.version));
    if (geo::UsesPointPenWidth(object)) raised = RaiseTableVersions(raised, pointWidthPens);
    // A table that moves up and must be edited at 300 or later gets at least 300 throughout. From
    // 100 in all three, a polyline of two sections needs {100, 300, 300} and, if nothing else
    // raises it, ends as 300 in all three.
    if (raised != current && raised.edit >= statementVersion) {
        raised = RaiseTableVersions(raised, TableVersions::all(statementVersion));
    }
    return raised;
}

// The remainder keeps two digits, so 905 gives "9.05".
std::string FormatVersionText(int version) {
    return platform::formatted("%d.%02d", version / 100, version % 100);
}

}  // namespace tabrix
