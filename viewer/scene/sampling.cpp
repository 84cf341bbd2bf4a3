#include "viewer/scene/sampling.h"

#include <algorithm>
#include <cmath>

namespace viewer {

Sampling samplingOf(const CTsGrid& grid, Detail detail) {
    constexpr double draftNodes = 256 * 256;
    if (detail == Detail::Preview) {
        const auto step = [](int count, int wanted) { return std::max(count / std::max(wanted, 1), 1); };
        return {step(grid.Rows, grid.PreviewRows), step(grid.Columns, grid.PreviewColumns)};
    }
    const double nodes = static_cast<double>(grid.clipColumns()) * grid.clipRows();
    if (detail == Detail::Full || nodes <= draftNodes) return {};
    const int step = static_cast<int>(std::ceil(std::sqrt(nodes / draftNodes)));
    return {step, step};
}

std::vector<int> sampled(int start, int end, int step) {
    std::vector<int> indexes;
    for (int index = start; index < end - 1; index += step) indexes.push_back(index);
    if (start < end) indexes.push_back(end - 1);
    return indexes;
}

}  // namespace viewer
