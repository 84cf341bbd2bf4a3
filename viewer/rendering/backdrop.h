// The picture that surrounds the scene, on the inside of a sphere.
#pragma once

#include "viewer/scene/rgba_image.h"
#include "viewer/scene/scene.h"
#include "viewer/scene/vec3.h"

namespace viewer {

struct TexCoord {
    double u;  ///< clockwise from the east
    double v;  ///< from the bottom to the top
};

/// Where a unit vector meets the picture; both from 0 to 1.
TexCoord SphereTexCoord(Vec3 direction);

/// The picture with sides that are powers of two, as large as a texture may be. Needs a current OpenGL context;
/// empty when it cannot be scaled.
RgbaImage ScaleToTextureSize(const RgbaImage& picture);

/// Draws the backdrop into the current OpenGL context.
void DrawBackdrop(const Scene& scene, bool preview);

}  // namespace viewer
