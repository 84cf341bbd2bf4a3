#include "engines/analysis/demograph/stretch_row.h"

#include <algorithm>

namespace demograph {

std::vector<StretchRow::Stretch>::iterator StretchRow::firstEndingBehind(int cell) {
    return std::ranges::upper_bound(stretches_, cell, {}, &Stretch::end);
}

double StretchRow::take(int first, int end) {
    const auto begin = firstEndingBehind(first);
    auto behind = begin;
    double sum = 0;
    for (; behind != stretches_.end() && behind->first < end; ++behind)
        sum += behind->value * (std::min(behind->end, end) - std::max(behind->first, first));
    if (behind == begin) return 0;

    const Stretch westRest{begin->first, first, begin->value};
    const Stretch eastRest{end, behind[-1].end, behind[-1].value};
    auto gap = stretches_.erase(begin, behind);
    for (const Stretch& rest : {eastRest, westRest})
        if (rest.first < rest.end) gap = stretches_.insert(gap, rest);
    return sum;
}

void StretchRow::put(const Stretch& stretch) {
    stretches_.insert(firstEndingBehind(stretch.first), stretch);
}

}  // namespace demograph
