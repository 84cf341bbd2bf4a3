// The statistics of a grid inside a region and along a line, both in the grid's coordinates. Each gives nothing after
// a cancel.
#pragma once

#include <optional>

#include "gridfile/point_sampler.h"
#include "spatial/records.h"
#include "spatial/statistics/region_tally.h"

namespace spatial {

/// The statistics inside a region. The median costs time, so it stays missing unless it is wanted.
std::optional<RegionStatsRecord> regionStatistics(RegionTally& tally, const Rings& region, bool wantsMedian,
                                                  platform::Progress& progress);

/// The statistics along a line, from at least one sample, equally spaced with both ends included.
std::optional<LineStatsRecord> lineStatistics(gridfile::PointSampler& sampler, const Rings& sections, int sampleCount,
                                              platform::Progress& progress);

}  // namespace spatial
