#include "import/profile_store.h"

#include <algorithm>
#include <utility>

namespace gridimport {
namespace {

/// So many rows are gathered at once, that each cache line of a profile is fetched only once.
constexpr int rowsPerBand = 32;

}  // namespace

void ProfileStore::add(int column, int rowsFromSouth, std::vector<float> heights) {
    range_.include(heights);
    profiles_.push_back({column, rows_ - 1 - rowsFromSouth, std::move(heights)});
}

void ProfileStore::forEachRow(const std::function<void(int, std::span<const float>)>& visit) const {
    const auto width = static_cast<std::size_t>(columns_);
    std::vector<float> band;
    for (int first = 0; first < rows_; first += rowsPerBand) {
        const int end = std::min(first + rowsPerBand, rows_);
        band.assign((end - first) * width, gridfile::readNullValue);
        for (const Profile& profile : profiles_) {
            const int northRow = profile.southRow + 1 - static_cast<int>(profile.heights.size());
            for (int row = std::max(first, northRow); row < std::min(end, profile.southRow + 1); ++row) {
                band[(row - first) * width + profile.column] = profile.heights[profile.southRow - row];
            }
        }
        for (int row = first; row < end; ++row) visit(row, std::span(band).subspan((row - first) * width, width));
    }
}

}  // namespace gridimport
