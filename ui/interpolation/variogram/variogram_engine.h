#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engines/geostat/semivar/luSemivar.h"
#include "platform/door.h"
#include "spatial/point_file.h"
#include "ui/interpolation/variogram/directions.h"

/// The calls of the variogram library. Whatever goes wrong in them, the user is told.
namespace gridman LU_DOOR {

using semivar::VMD_Trans;

constexpr const char* variogramLibrary = "luSemivar.dll";

/// For each direction one value a lag.
using LagSeries = std::array<std::vector<float>, semivar::maxDirections>;

/// The semivariogram of a file of points, and the model that the library proposes for it.
struct ExperimentalVariogram {
    Directions directions;
    semivar::VCD_Trans VariogramRequest;  ///< with the number of lags that were kept
    LagSeries series;
    VMD_Trans SuggestedModel;
    bool isFitted = false;  ///< else the model is the library's default
};

/// A model's values at 0, 1, 2 ... steps: in the first series, or for an anisotropic model one for each direction.
struct ModelCurves {
    double step = 0;
    bool isAnisotropic = false;
    LagSeries series;

    /// Zeros over the lags of a variogram, in steps so fine that a curve looks smooth. Every lag lies on a step.
    static ModelCurves blank(const semivar::VCD_Trans& request);
};

/// The lags that reach over half the diagonal of the points.
double lagsFor(const spatial::PointFileHeader& points, double lagSize);
/// The lag size below which these become too many to compute and to look at.
double smallestLagSize(const spatial::PointFileHeader& points);

/// Computes the variogram under the progress window. A fit that fails still gives the variogram.
std::optional<ExperimentalVariogram> computeExperimental(const std::string& pointFile,
                                                         const spatial::PointFileHeader& points,
                                                         const Directions& directions, double lagSize);

std::optional<ModelCurves> computeCurves(semivar::VCD_Trans request, const VMD_Trans& model);

}  // namespace gridman
