#pragma once

#include <array>
#include <cstdint>

#include "engines/geostat/support/nets.h"
#include "engines/geostat/support/point_data.h"
#include "engines/geostat/support/point_table.h"
#include "platform/door.h"

namespace geostat LU_DOOR {

enum KrigingType : std::int32_t { SimpleKriging = 0, OrdinaryKriging = 1, UniversalKriging = 2 };

/// The places of the flags in `trendTerms`.
enum TrendTerm : int { TrendX, TrendY, TrendXY, TrendXX, TrendYY, TrendTermCount };

/// The `solveMode` in which universal kriging estimates the drift alone.
constexpr std::int32_t driftOnly = 2;

/// The settings of a kriging run. Of each pair the first counts; the second is kept for a second variable.
struct KrigParm {
    std::int32_t solveMode = 0;
    std::int32_t reserved = 2;
    std::int32_t krigingType = OrdinaryKriging;
    std::int32_t blockKriging = 0;
    std::int32_t spare = 0;
    std::int32_t useTrend = 0;  ///< not 0: universal kriging reads trendTerms
    std::array<float, 2> searchRadius{1e8F, 1e8F};
    std::array<float, 2> mean{0, 0};
    std::array<std::int32_t, 2> minPoints{3, 3};
    std::array<std::int32_t, 2> maxPoints{10, 10};
    std::array<std::int32_t, 2> blockNx{1, 1};  ///< A node stands for blockNx by blockNy points of its cell.
    std::array<std::int32_t, 2> blockNy{1, 1};
    std::array<std::int32_t, TrendTermCount> trendTerms{};

    /// Takes the mean of the values (0 for none), and as radius a quarter of the net's width and height together.
    void Init(const T_point_data& points);
};

/// The 24 words in which callers hand the settings over.
struct KrigControl : KrigParm {
    std::int32_t initFromData = 0;  ///< 1: ignore the record and take the defaults of `KrigParm::Init`
};

/// The defaults for a table; the trend terms stay as they are.
void SetKrigControl(KrigControl& control, const TTable& table);

/// The settings of a kriging run, and what it finds beside the estimates.
struct T_net_Krig {
    KrigParm parm;
    T_net_parm variance;
    float estimateMean = 0;  ///< over all nodes of a simple or ordinary kriging
    float estimateVariance = 0;
};

}  // namespace geostat
