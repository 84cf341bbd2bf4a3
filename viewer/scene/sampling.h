// Which of a grid's nodes a picture shows. Meshes are built from these, and picking meets the same triangles.
#pragma once

#include <vector>

#include "viewer/scene/scene.h"

namespace viewer {

enum class Detail {
    Preview,  ///< the grid's preview counts: fast enough to follow the mouse
    Draft,    ///< as many nodes as take a moment without a graphics card: stands in until the full picture is ready
    Screen,   ///< as many nodes as the picture has pixels for
    Full,     ///< every node
};

/// Every so many rows and columns are drawn, and the last.
struct Sampling {
    int rowStep = 1;
    int columnStep = 1;

    bool operator==(const Sampling&) const = default;
};

Sampling samplingOf(const Scene& scene, const CTsGrid& grid, Detail detail);

/// Whether a picture of that detail leaves out nodes that one of the other detail shows.
bool lacksNodes(const Scene& scene, Detail detail, Detail other);

/// The rows or columns that are drawn of those from `start` up to but without `end`.
std::vector<int> sampled(int start, int end, int step);

}  // namespace viewer
