#pragma once

#include <vector>

#include "engines/natneigh/aggregation/cloud.h"

namespace natneigh {

/// The statistics of the values of groups, in real units.
class GroupStatistics {
public:
    explicit GroupStatistics(const AggPointFileHeader& header)
        : scale_(header.zmin, header.zmax),
          circle_(gridfile::circleOf(gridfile::GridUnitCode{header.valueKind}, header.zmin, header.zmax)),
          distance_(header.aggregationDistance),
          exponent_(header.expectedExponent) {}

    /// One statistic of a group's values; `statistic` is a number of Statistic.
    double of(const Cloud& cloud, Group group, int statistic);

private:
    double sum() const;
    double mean() const { return sum() / static_cast<double>(values_.size()); }
    double average() const;
    double median();
    double deviation() const;
    double variation() const;
    double expected(const Cloud& cloud, Group group);

    ValueScale scale_;
    std::optional<gridfile::Circle> circle_;  ///< of values that are directions
    double distance_;
    double exponent_;
    std::vector<double> values_;
    std::vector<double> distances_;
};

}  // namespace natneigh
