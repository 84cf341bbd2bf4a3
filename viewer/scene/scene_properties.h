#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>

#include "viewer/scene/vec3.h"

namespace viewer {

/// A colour with components from 0 to 1.
struct RgbaColour {
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 0;

    bool operator==(const RgbaColour&) const = default;
};

/// Which of the camera's values the user gives; the others follow from them.
enum class ViewingKind : std::int16_t { FromAndTo = 0, FromYourLocation = 1, ToYourLocation = 2 };
enum class ModelKind : std::int32_t { Solid = 0, Wireframe = 1 };
enum class ShadeKind : std::int32_t { Smooth = 0, Flat = 1 };

constexpr int longestBitmapSide = 10000;
constexpr double narrowestFieldAngle = 1;
constexpr double widestFieldAngle = 90;

/// How the scene is looked at and lit. Points and distances are in the master grid's world units, angles in degrees.
struct CTsProperties {
    Vec3 target() const { return {ViewToPointX, ViewToPointY, ViewToPointZ}; }
    Vec3 eye() const { return {ViewFromPointX, ViewFromPointY, ViewFromPointZ}; }

    /// Sets the picture's width; the height follows by `BitmapAspect`. A width outside 1 to 9999 changes nothing.
    void SetBitmapWidth(int width) {
        constexpr int widest = 9999;
        if (width <= 0 || width > widest) return;
        BitmapWidth = width;
        BitmapHeight = std::max(static_cast<int>(std::lround(width / BitmapAspect)), 1);
    }

    bool operator==(const CTsProperties&) const = default;

    double ViewToPointX = 0;
    double ViewToPointY = 0;
    double ViewToPointZ = 0;
    double ViewFromPointX = 0;
    double ViewFromPointY = 0;
    double ViewFromPointZ = 1;
    double ViewAzimuth = 180;  ///< clockwise from north
    double ViewInclination = 35;
    double ViewFieldAngle = 45;  ///< from the picture's bottom to its top
    double ViewDistance = 3;
    ViewingKind ViewingMode = ViewingKind::FromAndTo;
    ModelKind ModelMode = ModelKind::Solid;
    ShadeKind ShadeMode = ShadeKind::Smooth;
    int BitmapHeight = 0;  ///< of the rendered picture, in pixels
    int BitmapWidth = 0;
    double BitmapAspect = 1;
    RgbaColour MaterialSpecular{0.5F, 0.5F, 0.5F, 1};
    RgbaColour MaterialAmbientDiffuse{0.6F, 0.4F, 0, 1};
    RgbaColour MaterialEmission{0, 0, 0, 1};
    double MaterialShininess = 0.05;
    RgbaColour LightAmbient{0.2F, 0.2F, 0.2F, 1};
    RgbaColour LightDiffuse{0.7F, 0.7F, 0.7F, 1};
    RgbaColour LightSpecular{0.5F, 0.5F, 0.5F, 1};
    double LightShininess = 0.8;   ///< only carried through workspaces
    double LightAzimuth = 90;      ///< clockwise from the picture's top: the light turns with the eye
    double LightInclination = 65;  ///< 90 shines from behind the eye
    double LightDistance = 32;
    RgbaColour BackgroundColor;
    RgbaColour NoDataColor;
    bool BackdropImage = false;
    std::string BackdropImageFileName;
};

}  // namespace viewer
