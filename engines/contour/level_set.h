#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engines/contour/luContour.h"

namespace contour LU_DOOR {

/// What a level does where the data ends.
enum class GapRule {
    /// Lines end there. Only a narrow gap is ringed, by the highest level below the data beside it.
    Lines,
    /// Every level closes round the data, all in the same places, so that bands meet exactly.
    Bands,
};

struct Level {
    float value;
    /// Nodes nearer to the level than this are moved away from it.
    float tolerance;
    /// The caller's record that it stems from.
    std::size_t record;
};

/// The levels that are traced on one grid, ascending, and where a node lies among them.
class LevelSet {
public:
    /// A node that no level passes through.
    struct Node {
        static constexpr std::int32_t null = -1;

        float value;
        /// The number of levels below it, or `null`.
        std::int32_t band;
    };

    /// Keeps the levels that ascend within the z range; a first one at or below the range is put just below it.
    /// A flat grid has none.
    LevelSet(std::span<const ContourLevel> records, float zmin, float zmax, GapRule rule);

    std::span<const Level> levels() const { return levels_; }

    /// Places a row of grid values, nulls included.
    void place(std::span<const float> values, std::span<Node> nodes) const;

private:
    std::size_t levelsBelow(double value) const;
    Node place(float value) const;

    std::vector<Level> levels_;
    double levelsPerUnit_ = 0;
};

/// The number that stands for a level in a table: its six leading digits, or all that single precision has when six
/// would miss it by more than the tolerance or it is a million or more.
double levelLabel(float level, double tolerance);

}  // namespace contour
