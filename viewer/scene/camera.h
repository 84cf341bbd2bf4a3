// Where the eye stands and what it looks at. Points are in the master grid's world space, angles in degrees,
// azimuths clockwise from north. Without a master grid nothing changes and points come out as zero.
#pragma once

#include "viewer/scene/scene.h"
#include "viewer/scene/vec3.h"

namespace viewer {

/// Between world and model space, for the camera and not for points of a surface: heights are taken at true scale
/// above the master's lowest value, whatever a grid's base and exaggeration.
Vec3 WorldToModel(const Scene& scene, Vec3 world);
Vec3 ModelToWorld(const Scene& scene, Vec3 model);

/// The world displacement of something that lies `distance` units of x away in that direction.
Vec3 EyeOffset(const Scene& scene, double azimuth, double inclination, double distance);

/// Places the camera by both points; azimuth, inclination and distance become the eye's as seen from the target.
void SetViewFromPoints(Scene& scene, Vec3 target, Vec3 eye);
/// Places the camera with the eye in that direction from the target.
void SetViewFromTarget(Scene& scene, Vec3 target, double azimuth, double inclination, double distance);
/// Places the camera with the target in that direction from the eye.
void SetViewFromEye(Scene& scene, Vec3 eye, double azimuth, double inclination, double distance);

/// Looks at the master grid's middle from the south.
void ResetView(Scene& scene);

/// Works out the rest of the camera from the values that its `ViewingMode` takes as given.
void followViewingMode(Scene& scene);

/// Moves the eye around the target and multiplies its distance. It stays above the master grid, whose underside is
/// not drawn, and inside the backdrop; an eye that was placed beyond these limits only gets no further beyond them.
///
/// An eye that stands in the landscape keeps its place and looks around instead, or moves along its line of sight.
void orbit(Scene& scene, double azimuthChange, double inclinationChange, double distanceFactor = 1);

/// Fits light and picture to a scene that was just loaded and to a display of that many pixels.
void InitViewLayout(Scene& scene, int fullScreenWidth, int fullScreenHeight);

/// The direction that is up in the picture.
Vec3 CameraUp(const CTsProperties& properties);

/// The direction towards the light as seen by the eye: x to the right, y up, z backwards.
Vec3 lightPosition(const Scene& scene);

/// The backdrop's radius around the origin, and the far plane's distance from the eye, in model units.
constexpr double backdropRadius = 50;
constexpr double farPlane = 100;

/// How much further apart the lines of sight of neighbouring pixels are for each unit of depth.
double slopePerPixel(const CTsProperties& properties, double pictureHeight);

/// From the eye to the nearest of the visible grids, in model units; no further than the far plane.
double distanceToGrids(const Scene& scene);

/// The near plane's distance: as far out as grids and backdrop allow, since the depth buffer is too coarse to tell
/// slopes apart behind a close one.
double nearPlane(const Scene& scene);

}  // namespace viewer
