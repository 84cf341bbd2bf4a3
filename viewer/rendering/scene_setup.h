#pragma once

#include "viewer/scene/scene.h"

namespace viewer {

/// From `MaterialShininess` to OpenGL's specular exponent, in the main view and in a preview window.
constexpr double viewShininessScale = 12.7;
constexpr double previewShininessScale = 127;

/// Gives the current OpenGL context the scene's projection, material, light and camera for a picture of that size.
/// False, and nothing is done, in a scene without grids.
bool SetupScene(const Scene& scene, int width, int height, double shininessScale = viewShininessScale);

}  // namespace viewer
