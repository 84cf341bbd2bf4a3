// A grid as triangle strips, made band by band so that memory stays bounded. No OpenGL is called here.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "viewer/rendering/colour_ramp.h"
#include "viewer/scene/grid_layer.h"
#include "viewer/scene/sampling.h"
#include "viewer/scene/scene_properties.h"

namespace viewer {

/// The rows and columns of one mesh, ends not included, and how far across a texture they reach.
struct MeshPatch {
    int rowStart = 0;
    int columnStart = 0;
    int rowEnd = 0;
    int columnEnd = 0;
    double textureWidth = 1;
    double textureHeight = 1;

    bool operator==(const MeshPatch&) const = default;
};

MeshPatch clipWindowOf(const CTsGrid& grid);

struct MeshVertex {
    std::array<float, 3> position;
    std::array<float, 3> normal;
    RgbaColour colour;
    std::array<float, 2> texture;  ///< from the patch's north-west corner
};

/// Some strips that follow each other. Their triangles run counter-clockwise when seen from above, or from outside.
struct MeshBand {
    /// A piece of a strip without a gap, as a stretch of `indexes`.
    struct Run {
        std::uint32_t first;
        std::uint32_t count;
    };

    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> indexes;
    std::vector<Run> runs;
    std::vector<Run> walls;  ///< also strips; shaded smoothly, as their colour fades towards the base
};

/// A node's normal: the mean of the six triangles around it, or of those that the grid has.
Vec3 ComputeVertexNormal(const CTsGrid& grid, int row, int column);

/// Builds the mesh of one patch, band by band. It borrows the grid and the colour table. While the base shows, what
/// lies beyond the clip window counts as null, so walls close the block there.
class SurfaceMesh {
public:
    SurfaceMesh(const CTsGrid& grid, const MeshPatch& patch, Sampling sampling, const ColourTable& colours,
                RgbaColour noDataColour);

    bool atEnd() const { return nextStrip_ + 1 >= rows_.size() || columns_.size() < 2; }
    /// How much has been built, from 0 to 1.
    double shareDone() const;
    /// Builds the next strips in place of what `band` holds. Not to be called at the end.
    void buildNextBand(MeshBand& band);

private:
    void buildRow(std::size_t rowIndex, MeshVertex* vertices) const;
    void addStrip(std::size_t strip, std::uint32_t firstVertex, MeshBand& band) const;
    void addWalls(std::size_t strips, MeshBand& band) const;
    RgbaColour colourOf(HeightStep step) const;

    const CTsGrid& grid_;
    const CTsDrape* drape_;
    const ColourTable& colours_;
    RgbaColour noDataColour_;
    MeshPatch patch_;
    std::vector<int> rows_;
    std::vector<int> columns_;
    std::size_t nextStrip_ = 0;
};

}  // namespace viewer
