#pragma once

#include <functional>
#include <span>
#include <vector>

#include "gridfile/format/cell_coding.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

/// Heights that come in profiles from south to north, which may be short or missing, and leave as rows. It keeps just
/// the profiles, so its memory follows what the file holds and not what its header claims.
class ProfileStore {
public:
    ProfileStore(int columns, int rows) : columns_(columns), rows_(rows) {}

    /// Adds a profile, which must lie inside, its first height `rowsFromSouth` above the last row. Where two meet, the
    /// later one counts.
    void add(int column, int rowsFromSouth, std::vector<float> heights);

    const gridfile::ValueRange& range() const { return range_; }

    /// Visits every row, from the north. Cells without a height are null.
    void forEachRow(const std::function<void(int row, std::span<const float> heights)>& visit) const;

private:
    struct Profile {
        int column;
        int southRow;
        std::vector<float> heights;
    };

    int columns_;
    int rows_;
    std::vector<Profile> profiles_;
    gridfile::ValueRange range_;
};

}  // namespace gridimport
