#include "engines/analysis/demograph/stretch_row.h"

#include <algorithm>

namespace demograph {

std::vector<StretchRow::Stretch>::iterator StretchRow::firstEndingBehind(int cell) {
    // Regions mostly come in rows from the west.
    if (stretches_.empty() || stretches_.back().end <= cell) return stretches_.end();
    return std::ranges::upper_bound(stretches_, cell, {}, &Stretch::end);
}

double StretchRow::take(int first, int end) {
    const auto begin = firstEndingBehind(first);
    auto behind = begin;
    double sum = 0;
    for (; behind != stretches_.end() && behind->first < end; ++behind)
        sum += behind->value * (std::min(behind->end, end) - std::max(behind->first, first));
    if (behind == begin) return 0;

    // The rests take the places of what they are left of, so that the stretches behind move once at most.
    const Stretch eastRest{end, behind[-1].end, behind[-1].value};
    auto kept = begin;
    if (begin->first < first) (kept++)->end = first;
    if (eastRest.first < eastRest.end) {
        if (kept == behind) {
            stretches_.insert(kept, eastRest);
            return sum;
        }
        *kept++ = eastRest;
    }
    stretches_.erase(kept, behind);
    return sum;
}

void StretchRow::put(const Stretch& stretch) {
    stretches_.insert(firstEndingBehind(stretch.first), stretch);
}

}  // namespace demograph
