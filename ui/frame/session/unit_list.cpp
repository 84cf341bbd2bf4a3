#include "ui/frame/session/unit_list.h"

#include <QComboBox>

#include "platform/ui/app.h"
#include "spatial/vkSpatial.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

/// The host's own number for degrees.
constexpr auto hostDegrees = static_cast<GridUnitCode>(platform::unit::degree);

QString listedName(GridUnitCode code) {
    return TranslateText(platform::ui::toQt(gridfile::gridUnit(code).displayName));
}

QStringList unitNames(UnitChoice choice) {
    const bool all = choice == UnitChoice::All;
    QStringList names;
    for (const GridUnitCode code : distanceUnits) {
        if (all && code == GridUnitCode::Feet) names << listedName(GridUnitCode::Degrees);
        if (all && code == GridUnitCode::Yards) names << listedName(GridUnitCode::UserDefined);
        names << listedName(code);
    }
    if (!all) return names;
    for (const gridfile::GridUnit& unit : gridfile::gridUnits) {
        if (unit.code == GridUnitCode::Microseconds) names << TranslateText("Seconds") << TranslateText("milliSeconds");
        if (unit.code >= GridUnitCode::Decibels && !unit.displayName.empty()) names << listedName(unit.code);
    }
    return names;
}

}  // namespace

void FillUnitComboBox(QComboBox* combo, UnitChoice choice) {
    if (!combo) return;
    combo->clear();
    combo->addItems(unitNames(choice));
}

GridUnitCode UnitCodeFromName(const QString& name) {
    for (const gridfile::GridUnit& unit : gridfile::gridUnits) {
        if (!unit.displayName.empty() && listedName(unit.code) == name) return unit.code;
    }
    return GridUnitCode::Unknown;
}

QString UnitNameFromCode(GridUnitCode code) {
    if (code == hostDegrees || code == GridUnitCode::PlainDegrees) return listedName(GridUnitCode::Degrees);
    return gridfile::gridUnit(code).displayName.empty() ? TranslateText("Unknown") : listedName(code);
}

GridUnitCode unitOfCoordSys(const std::string& clause) {
    char abbreviation[gridfile::unitsNameBufferSize] = {};
    EngineBindings.luGetUnitsFromCoordSys(clause.c_str(), abbreviation);
    return gridfile::unitOfClauseName(abbreviation);
}

bool IsLongLatCoordSys(std::string_view clause) {
    const EngineLibrary library("vkSpatial.dll");
    auto* isLatLong = library.find<decltype(spatial::IsCoordSysLatLong)>("IsCoordSysLatLong");
    return isLatLong && isLatLong(std::string(clause).c_str()) != 0;
}

QString groundUnitOf(const gridfile::GridHeader& grid) {
    return IsLongLatCoordSys(grid.coordSys) ? "m" : platform::ui::fromAnsi(grid.unitsName);
}

}  // namespace gridman
