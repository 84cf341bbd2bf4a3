#pragma once

#include <QString>
#include <string>
#include <vector>

#include "engines/estimators/interp/profile.h"
#include "platform/door.h"

/// The named curves by which the location profiler weighs distances. A file of them has one a line, as
/// "name,position,value,slope" with numbers in the C form.
namespace gridman LU_DOOR {

struct DecayCurve {
    QString name;
    interp::ProfileCurve shape;
};

/// The radius towards which a curve falls to 0.
enum class CurveKind { Search, Exclusion };

/// The curves of a file. Throws, naming the file and the line, when one is no curve that the engine takes.
std::vector<DecayCurve> readDecayCurves(const std::string& path, CurveKind kind);

/// The user's own file in the data folder, else the one that comes with the application, else one built-in curve.
/// The user is told of a file that cannot be read.
std::vector<DecayCurve> availableCurves(CurveKind kind);

/// What the engine is given when no curves are wanted.
interp::ProfileCurve levelCurve(CurveKind kind);

}  // namespace gridman
