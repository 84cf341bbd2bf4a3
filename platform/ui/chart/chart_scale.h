#pragma once

#include <QString>
#include <vector>

#include "platform/door.h"
#include "platform/ui/chart/chart_data.h"

namespace platform {
namespace ui LU_DOOR {

/// An axis with its marks at 1, 2 or 5 times a power of ten.
class ChartScale {
public:
    enum class Ends { AsGiven, OnMarks };

    /// About `wantedSteps` steps over `range`. A range without width is opened around its value.
    ChartScale(ChartRange range, double wantedSteps, Ends ends);

    const ChartRange& range() const { return range_; }
    std::vector<double> marks() const;

    /// `value` in the user's notation, with the digits that tell the marks apart and `extraDigits` more.
    QString label(double value, int extraDigits = 0) const;

    /// Where a value lies on the axis: 0 at the minimum, 1 at the maximum.
    double fractionOf(double value) const { return (value - range_.minimum) / range_.span(); }
    double valueAt(double fraction) const { return range_.minimum + fraction * range_.span(); }

private:
    ChartRange range_;
    double step_;
};

}  // namespace ui
}  // namespace platform
