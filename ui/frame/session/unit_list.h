#pragma once

#include <QString>
#include <array>
#include <string>
#include <string_view>

#include "gridfile/format/grid_header.h"
#include "gridfile/format/units.h"
#include "platform/door.h"

class QComboBox;

/// Units as the dialogs name and list them.
namespace gridman LU_DOOR {

using gridfile::GridUnitCode;

/// The units of distance, in the order of their English names, which is that of every list of them.
inline constexpr std::array distanceUnits{
    GridUnitCode::Centimetres, GridUnitCode::Chains,        GridUnitCode::Feet,   GridUnitCode::Inches,
    GridUnitCode::Kilometres,  GridUnitCode::Links,         GridUnitCode::Metres, GridUnitCode::Miles,
    GridUnitCode::Millimetres, GridUnitCode::NauticalMiles, GridUnitCode::Rods,   GridUnitCode::SurveyFeet,
    GridUnitCode::Yards,
};

enum class UnitChoice { All, DistanceOnly };

/// Replaces the items by the translated names; the first is selected. Nothing happens for a null `combo`.
void FillUnitComboBox(QComboBox* combo, UnitChoice choice);

/// The unit whose translated name is exactly this; else `GridUnitCode::Unknown`.
GridUnitCode UnitCodeFromName(const QString& name);
/// A unit's name, translated; "Unknown" for a code without a name.
QString UnitNameFromCode(GridUnitCode code);

/// The unit of a CoordSys clause's coordinates.
GridUnitCode unitOfCoordSys(const std::string& clause);
/// Whether a CoordSys clause is that of longitude and latitude.
bool IsLongLatCoordSys(std::string_view clause);
/// The unit whose square and cube a grid's areas and volumes have: that of its coordinates, but "m" for degrees.
QString groundUnitOf(const gridfile::GridHeader& grid);

}  // namespace gridman
