#include "viewer/scene/camera.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/circle.h"
#include "viewer/scene/picking.h"

namespace viewer {
namespace {

using gridfile::fullCircle;

/// How far a turning eye keeps above the summit, in model units.
constexpr double headroom = 0.1;

double rescaled(double value, double fromLow, double fromHigh, double toLow, double toHigh) {
    return toLow + (value - fromLow) / (fromHigh - fromLow) * (toHigh - toLow);
}

/// Exact along the axes, so that a view from the south or from straight above is just that.
Vec3 directionOf(double azimuth, double inclination) {
    const auto snapped = [](double component) { return std::abs(component) < 1e-7 ? 0 : component; };
    const double level = std::cos(toRadians(inclination));
    return {snapped(level * std::sin(toRadians(azimuth))), snapped(level * std::cos(toRadians(azimuth))),
            snapped(std::sin(toRadians(inclination)))};
}

double wrapped(double azimuth) {
    const double rest = std::fmod(azimuth, fullCircle);
    return rest < 0 ? rest + fullCircle : rest;
}

void storeView(Scene& scene, Vec3 target, Vec3 eye, double azimuth, double inclination, double distance) {
    if (!scene.master()) return;
    CTsProperties& view = scene.Properties;
    view.ViewToPointX = target.x;
    view.ViewToPointY = target.y;
    view.ViewToPointZ = target.z;
    view.ViewFromPointX = eye.x;
    view.ViewFromPointY = eye.y;
    view.ViewFromPointZ = eye.z;
    view.ViewAzimuth = azimuth;
    view.ViewInclination = inclination;
    view.ViewDistance = distance;
}

/// From a point to the box around a grid; inside the box, to the node below or above it.
double clearance(const CTsGrid& grid, Vec3 point) {
    const auto [bottom, top] = std::minmax({grid.Height, grid.HeightToModelZ(1), grid.HeightToModelZ(highestStep)});
    const Vec3 nearest{std::clamp(point.x, grid.ModelMinX, grid.ModelMaxX),
                       std::clamp(point.y, grid.ModelMinY, grid.ModelMaxY), std::clamp(point.z, bottom, top)};
    if (nearest != point) return length(point - nearest);

    const auto [dx, dy] = grid.GetCellSize();
    const auto node = [](double position, int count) {
        return static_cast<int>(std::fmin(std::fmax(std::round(position), 0), count - 1));
    };
    const int row = node((point.y - grid.ModelMaxY) / dy, grid.Rows);
    const int column = node((point.x - grid.ModelMinX) / dx, grid.Columns);
    return std::abs(point.z - grid.nodePosition(row, column).z);
}

/// Whether the point lies over the grid, and lower than an eye that turns around it ever comes.
bool standsIn(const CTsGrid& grid, Vec3 point) {
    const bool isOverGrid = point.x >= grid.ModelMinX && point.x <= grid.ModelMaxX && point.y >= grid.ModelMinY &&
                            point.y <= grid.ModelMaxY;
    return isOverGrid && point.z < grid.HeightToModelZ(highestStep) + headroom / 2;
}

/// The landscape follows the mouse as it does in an orbit, so the line of sight turns against it.
void lookAround(Scene& scene, double azimuthChange, double inclinationChange) {
    constexpr double steepest = 89;
    const CTsProperties& view = scene.Properties;
    const double pace = view.ViewFieldAngle / (fullCircle / 2);
    const double azimuth = view.ViewAzimuth + fullCircle / 2 - azimuthChange * pace;
    const double inclination = std::clamp(inclinationChange * pace - view.ViewInclination, -steepest, steepest);
    SetViewFromPoints(scene, view.eye() + EyeOffset(scene, azimuth, inclination, view.ViewDistance), view.eye());
}

/// Towards the target or away from it, and over whatever rises in the way.
void walk(Scene& scene, double distanceFactor) {
    constexpr double closest = 0.001;
    const CTsGrid& master = *scene.master();
    const Vec3 target = WorldToModel(scene, scene.Properties.target());
    const Vec3 before = WorldToModel(scene, scene.Properties.eye());
    Vec3 eye = target + (before - target) * distanceFactor;
    if (length(eye - target) < closest || length(eye) > backdropRadius) return;
    eye.z = std::max(eye.z, groundAt(master, eye) + std::clamp(before.z - groundAt(master, before), 0.0, closest));
    SetViewFromPoints(scene, scene.Properties.target(), ModelToWorld(scene, eye));
}

}  // namespace

Vec3 WorldToModel(const Scene& scene, Vec3 world) {
    const CTsGrid* master = scene.master();
    if (!master || master->MinX == master->MaxX || master->MinY == master->MaxY) return {};
    return {rescaled(world.x, master->MinX, master->MaxX, master->ModelMinX, master->ModelMaxX),
            rescaled(world.y, master->MinY, master->MaxY, master->ModelMinY, master->ModelMaxY),
            master->WorldToModelLength(world.z - master->MinZ)};
}

Vec3 ModelToWorld(const Scene& scene, Vec3 model) {
    const CTsGrid* master = scene.master();
    if (!master || master->ModelMinX == master->ModelMaxX || master->ModelMinY == master->ModelMaxY) return {};
    return {rescaled(model.x, master->ModelMinX, master->ModelMaxX, master->MinX, master->MaxX),
            rescaled(model.y, master->ModelMinY, master->ModelMaxY, master->MinY, master->MaxY),
            master->MinZ + master->ModelToWorldLength(model.z)};
}

Vec3 EyeOffset(const Scene& scene, double azimuth, double inclination, double distance) {
    if (!scene.master()) return {};
    const Vec3 offset = directionOf(azimuth, inclination) * (distance * scene.master()->ModelPerWorld);
    return ModelToWorld(scene, offset) - ModelToWorld(scene, {});
}

void SetViewFromPoints(Scene& scene, Vec3 target, Vec3 eye) {
    if (!scene.master()) return;
    const Vec3 offset = WorldToModel(scene, eye) - WorldToModel(scene, target);
    const double level = std::hypot(offset.x, offset.y);
    const double azimuth = level == 0 ? 0 : wrapped(toDegrees(std::atan2(offset.x, offset.y)));
    const double inclination = toDegrees(std::atan2(offset.z, level));
    storeView(scene, target, eye, azimuth, inclination, length(offset) / scene.master()->ModelPerWorld);
}

void SetViewFromTarget(Scene& scene, Vec3 target, double azimuth, double inclination, double distance) {
    storeView(scene, target, target + EyeOffset(scene, azimuth, inclination, distance), azimuth, inclination, distance);
}

void SetViewFromEye(Scene& scene, Vec3 eye, double azimuth, double inclination, double distance) {
    storeView(scene, eye + EyeOffset(scene, azimuth, inclination, distance), eye, azimuth, inclination, distance);
}

void ResetView(Scene& scene) {
    constexpr double widthsAway = 3;
    const CTsGrid* master = scene.master();
    if (!master) return;
    const CTsProperties defaults;
    const Vec3 centre = master->WorldCentre();
    scene.Properties.ViewingMode = defaults.ViewingMode;
    SetViewFromTarget(scene, {centre.x, centre.y, master->MinZ}, defaults.ViewAzimuth, defaults.ViewInclination,
                      widthsAway * (master->MaxX - master->MinX));
}

void followViewingMode(Scene& scene) {
    CTsProperties& view = scene.Properties;
    const double azimuth = view.ViewAzimuth;
    if (view.ViewingMode == ViewingKind::FromYourLocation) {
        SetViewFromEye(scene, view.eye(), azimuth, view.ViewInclination, view.ViewDistance);
    } else if (view.ViewingMode == ViewingKind::ToYourLocation) {
        SetViewFromTarget(scene, view.target(), azimuth, view.ViewInclination, view.ViewDistance);
    } else {
        SetViewFromPoints(scene, view.target(), view.eye());
        // Two points above each other don't tell which way up the picture is.
        if (std::abs(view.ViewInclination) == 90) view.ViewAzimuth = azimuth;
    }
}

void orbit(Scene& scene, double azimuthChange, double inclinationChange, double distanceFactor) {
    constexpr double closest = 1;  // both in model units
    constexpr double farthest = 0.8 * backdropRadius;
    const CTsGrid* master = scene.master();
    if (!master) return;

    CTsProperties& view = scene.Properties;
    if (view.ViewingMode == ViewingKind::FromYourLocation) {
        // Its angles are those of the target as seen from the eye.
        SetViewFromPoints(scene, view.target(), view.eye());
        view.ViewingMode = ViewingKind::FromAndTo;
    }
    if (view.ViewDistance <= 0) return;
    if (standsIn(*master, WorldToModel(scene, view.eye()))) {
        if (azimuthChange != 0 || inclinationChange != 0) lookAround(scene, azimuthChange, inclinationChange);
        if (distanceFactor != 1) walk(scene, distanceFactor);
        return;
    }

    const double before = view.ViewDistance * master->ModelPerWorld;
    const double distance = std::clamp(before * distanceFactor, std::min(closest, before), std::max(farthest, before));
    const double rise = master->HeightToModelZ(highestStep) + headroom - WorldToModel(scene, view.target()).z;
    const auto overSummit = [rise](double away) { return toDegrees(std::asin(std::clamp(rise / away, 0.0, 1.0))); };
    const bool wasLow = view.ViewInclination < overSummit(before) - 1e-6;
    const double flattest = wasLow ? view.ViewInclination : overSummit(distance);
    const double inclination = std::min(std::max(view.ViewInclination + inclinationChange, flattest), 90.0);
    SetViewFromTarget(scene, view.target(), wrapped(view.ViewAzimuth + azimuthChange), inclination,
                      distance / master->ModelPerWorld);
}

void InitViewLayout(Scene& scene, int fullScreenWidth, int fullScreenHeight) {
    constexpr double lightWidthsAway = 6;
    const CTsGrid* master = scene.master();
    if (!master) return;
    CTsProperties& view = scene.Properties;
    view.BitmapAspect = static_cast<double>(fullScreenWidth) / fullScreenHeight;
    view.LightDistance = lightWidthsAway * (master->MaxX - master->MinX);
    view.SetBitmapWidth(view.BitmapWidth > 0 ? view.BitmapWidth : fullScreenWidth);
}

Vec3 CameraUp(const CTsProperties& properties) {
    return directionOf(properties.ViewAzimuth, properties.ViewInclination + 90);
}

Vec3 lightPosition(const Scene& scene) {
    const CTsProperties& light = scene.Properties;
    if (!scene.master()) return {};
    return directionOf(light.LightAzimuth, light.LightInclination) *
           (light.LightDistance * scene.master()->ModelPerWorld);
}

double slopePerPixel(const CTsProperties& properties, double pictureHeight) {
    return 2 * std::tan(toRadians(properties.ViewFieldAngle) / 2) / pictureHeight;
}

double distanceToGrids(const Scene& scene) {
    const Vec3 eye = WorldToModel(scene, scene.Properties.eye());
    double distance = farPlane;
    for (const auto& grid : scene.Grids) {
        if (grid->Visible) distance = std::min(distance, clearance(*grid, eye));
    }
    return distance;
}

double nearPlane(const Scene& scene) {
    constexpr double nearest = 0.0001;
    double room = distanceToGrids(scene);
    if (scene.Properties.BackdropImage) {
        room = std::min(room, std::abs(backdropRadius - length(WorldToModel(scene, scene.Properties.eye()))));
    }
    return std::max(room / 2, nearest);
}

}  // namespace viewer
