#pragma once

#include "platform/door.h"
#include "platform/ui/chart/chart_data.h"
#include "ui/interpolation/variogram/variogram_engine.h"

/// Variograms and their models as charts.
namespace gridman LU_DOOR {

/// First the directions as points on thin lines, interrupted where a lag has no pairs; then the model as bold lines.
platform::ui::Chart semivariogramChart(const ExperimentalVariogram& variogram, const ModelCurves& model);

/// For each structure an ellipse in the colour of the direction that it lies along; for an isotropic model a circle.
platform::ui::PolarChart anisotropyChart(const VMD_Trans& model, const Directions& directions);

}  // namespace gridman
