#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "engines/geostat/semivar/luSemivar.h"
#include "engines/geostat/support/luSupport.h"
#include "gridfile/format/circle.h"
#include "platform/door.h"

/// The builders of experimental variograms: of scattered points, and of a grid in memory.
namespace semivar LU_DOOR {

using Series = std::vector<float>;

/// How many pairs each lag of a series has.
using PairCounts = std::vector<std::int64_t>;

/// results[statistic][direction][lag]
using VariogramResults = std::vector<std::vector<Series>>;

/// The settings of a builder as a plain record. It borrows its arrays.
struct VCData {
    std::int32_t directions;
    std::int32_t statistics;
    std::int32_t lagCount;
    float lagSize;
    float* directionLag;  ///< only returned, by the C entry of the gridded builder
    float* azimuths;      ///< null: evenly spaced
    float* tolerances;    ///< null: half the spacing
    float lower;
    float upper;
    float* types;  ///< null: the builder keeps its own
};

/// What is to be computed and, after a build, what came out.
class VariogramControl {
public:
    std::vector<std::int32_t> types{Semivariogram};  ///< one for each statistic
    std::vector<float> azimuths{0, 90};              ///< one for each direction, as the tolerances
    std::vector<float> tolerances{45, 45};
    float lagSize = 0;
    std::int32_t lagCount = 0;
    float lower = -100000;
    float upper = 100000;
    std::optional<gridfile::Circle> circle;  ///< of values that are directions, which differ by the short way round

    VariogramResults results;
    std::vector<PairCounts> counts;  ///< pairs: counts[direction][lag]

    /// The semivariogram towards north and east.
    VariogramControl() = default;
    /// Evenly spaced directions; without `ownTypes` the statistics are 1, 2, 3 ...
    VariogramControl(int directions, int statistics, const std::int32_t* ownTypes);
    explicit VariogramControl(const VCData& settings);

    int directions() const { return static_cast<int>(azimuths.size()); }
    int statistics() const { return static_cast<int>(types.size()); }

    /// Directions evenly spaced in whole degrees; or towards north and east.
    void Init(int directionCount);
    void InitOrto();
    void SetAzimuths(const float* values) { std::copy_n(values, azimuths.size(), azimuths.begin()); }
    void SetTolerances(const float* values) { std::copy_n(values, tolerances.size(), tolerances.begin()); }
    void SetTrimmingLimits(float least, float most);

    /// Whether a value is present and within the trimming limits.
    bool accepts(double value, float valueNull) const {
        return geostat::isPresent(value, valueNull) && value >= lower && value <= upper;
    }
};

class VariogramIrregularly : public VariogramControl {
public:
    using VariogramControl::VariogramControl;

    /// Of more points than this a choice stands for all, in a time that no longer grows with their square.
    std::size_t mostPaired = std::numeric_limits<std::size_t>::max();

    /// Visits every pair of points within lagCount - 1 lag sizes, on all cores; a lagCount of 0 becomes that of half
    /// the diagonal. `second` is the second variable of the cross-semivariogram. Returns how many lags the longest
    /// series has before its markers, or -1 after a cancel.
    int VariogramBuilder(std::span<const geostat::T_point_XY> points, std::span<const float> first,
                         std::span<const float> second, float valueNull, ProgressCallback progress);

    /// The same for a table; a lagSize of 0 becomes the default one, and lagCount becomes the result.
    int VariogramBuilder(const geostat::TTable& table, ProgressCallback progress);
};

class VariogramGridded : public VariogramControl {
public:
    using VariogramControl::VariogramControl;

    /// The distance from one lag to the next in each direction.
    std::vector<float> directionLag;

    /// Walks from every cell along each direction, a row or a column at a time, and pairs the cell with the values at
    /// the crossings: those of step k make lag k. Row 0 lies in the south. Every lag without pairs is marked.
    void VariogramBuilder(const geostat::TNet& net);
};

/// Resamples series whose directions have lag distances of their own onto the smallest, which becomes the first.
VariogramResults CastVarArray(const VariogramResults& results, std::span<float> directionLag);

}  // namespace semivar
