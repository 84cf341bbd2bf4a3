#pragma once

#include <cstdint>
#include <vector>

#include "engines/analysis/classfilter/class_map.h"
#include "platform/progress.h"

namespace classfilter {

/// Recolours the small spots of a map, as luClassFilter.h tells.
///
/// A recoloured spot always joins one that was there before, so the map's seeds lead to every spot at any time. From a
/// seed the search spreads only until the spot has proved too large, and no cell is searched twice for one class: the
/// cost follows the number of seeds, and a large spot is never walked.
class SpotFilter {
public:
    SpotFilter(ClassMap& map, int area, double level, platform::Progress& progress);

    /// Throws StatusError after a cancel.
    void run();

private:
    enum class Mark : std::uint8_t {
        None,
        InSpot,  ///< found by the present search
        Stays,   ///< part of a spot that keeps its class
    };

    bool hasClass(int row, int column, std::uint16_t number) const {
        return map_.contains(row, column) && cells_[map_.indexOf(row, column)] == number;
    }
    void filterFrom(Cell seed, std::uint16_t number);
    /// Collects the seed's spot; false as soon as it is known to be too large.
    bool gather(Cell seed, std::uint16_t number);
    /// Fills the tally from the four cells at each corner of the outer outline; returns how many it counted.
    std::uint64_t countNeighbours(std::uint16_t number);
    /// What the gathered spot becomes; `number` when it stays.
    std::uint16_t successorOf(std::uint16_t number);

    ClassMap& map_;
    std::span<std::uint16_t> cells_;
    std::size_t area_;
    double level_;
    platform::Progress& progress_;

    std::vector<std::uint16_t> order_;
    std::vector<std::uint16_t> placeInOrder_;
    geometry::BulkVector<Mark> marks_;
    std::vector<Cell> spot_;
    std::vector<std::uint64_t> tally_;
    std::vector<std::uint16_t> tallied_;
};

}  // namespace classfilter
