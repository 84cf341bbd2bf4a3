/*
 * Draws a picture onto the inside of a sphere around the scene. DrawBackdrop() sets up the texture
 * and sends the twenty faces of an icosahedron to DrawSphereTriangle(), which divides them until
 * they are round enough and asks SphereTexCoord() for the place of each corner in the picture.
 * ScaleToTextureSize() makes a picture fit for a texture. OpenGL work needs a current context.
 */
#include "viewer/rendering/backdrop.h"

#include <GL/glu.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "viewer/scene/camera.h"

namespace viewer {
namespace {

/// The regular icosahedron, whose faces run counter-clockwise when seen from inside.
constexpr double minor = 0.525731112119133606;
// The squares of the two numbers add up to 1, so the corners are unit vectors, as SphereTexCoord()
// expects.
constexpr double major = 0.850650808352039932;
constexpr Vec3 corners[] = {{-minor, 0, major}, {minor, 0, major},  {-minor, 0, -major}, {minor, 0, -major},
                            {0, major, minor},  {0, major, -minor}, {0, -major, minor},  {0, -major, -minor},
                            {major, minor, 0},  {-major, minor, 0}, {major, -minor, 0},  {-major, -minor, 0}};
constexpr int faces[][3] = {{0, 4, 1}, {0, 9, 4},  {9, 5, 4},  {4, 5, 8},  {4, 8, 1},  {8, 10, 1}, {8, 3, 10},
                            {5, 3, 8}, {5, 2, 3},  {2, 7, 3},  {7, 10, 3}, {7, 6, 10}, {7, 11, 6}, {11, 0, 6},
                            {0, 1, 6}, {6, 1, 10}, {9, 0, 11}, {9, 11, 2}, {9, 2, 5},  {7, 2, 11}};

/// A triangle at the seam must take the short way round, through 1 and beyond, not back across the whole picture.
void closeSeam(std::array<TexCoord, 3>& places) {
    const auto [low, high] = std::minmax({places[0].u, places[1].u, places[2].u});
    // The seam passes through corners of the triangles, so a triangle that touches it has a u of
    // exactly 0. With 0, 0.9 and 0.95, the 0 becomes 1.
    if (low != 0 || high <= 0.5) return;
    for (TexCoord& place : places) {
        if (place.u < 0.5) place.u += 1;
    }
}

void DrawSphereTriangle(Vec3 a, Vec3 b, Vec3 c, int depth) {
    if (depth > 0) {
        // Normalising lifts the middle of an edge onto the sphere. The four parts keep the turning
        // sense of their parent, so they still face inwards.
        const Vec3 ab = normalised(a + b);
        const Vec3 bc = normalised(b + c);
        const Vec3 ac = normalised(a + c);
        DrawSphereTriangle(a, ab, ac, depth - 1);
        DrawSphereTriangle(b, bc, ab, depth - 1);
        DrawSphereTriangle(c, ac, bc, depth - 1);
        DrawSphereTriangle(ab, bc, ac, depth - 1);
        return;
    }
    // u is 0.25 in the south, so taking this away puts the picture's left edge there. East comes
    // to -0.25, which relies on the repeating texture.
    constexpr double seamToSouth = 0.25;
    const std::array directions{a, b, c};
    std::array places{SphereTexCoord(a), SphereTexCoord(b), SphereTexCoord(c)};
    closeSeam(places);
    for (std::size_t corner = 0; corner < directions.size(); ++corner) {
        const auto [x, y, z] = directions[corner];
        // The normal points to the centre, as the sphere is seen from inside. Normal and texture
        // place come before the vertex, which takes the values current at that moment.
        glNormal3d(-x, -y, -z);
        glTexCoord2d(places[corner].u - seamToSouth, places[corner].v);
        glVertex3d(backdropRadius * x, backdropRadius * y, backdropRadius * z);
    }
}

}  // namespace

TexCoord SphereTexCoord(Vec3 direction) {
    // The minus makes the turn clockwise: south gives 0.25, west 0.5, and north -0.25, which
    // becomes 0.75.
    const double turn = -std::atan2(direction.y, direction.x) / (2 * std::numbers::pi);
    // Rounding can leave z slightly beyond 1, where acos() would give NaN; hence the clamp.
    return {turn >= 0 ? turn : turn + 1, std::acos(std::clamp(-direction.z, -1.0, 1.0)) / std::numbers::pi};
}

RgbaImage ScaleToTextureSize(const RgbaImage& picture) {
    if (picture.empty()) return {};
    GLint longestSide = 512;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longestSide);
    const auto side = [=](int pixels) {
        // Cuts to the limit first and then rounds up: with a limit of 4096, 600 becomes 1024 and
        // 5000 becomes 4096.
        return static_cast<int>(std::bit_ceil<unsigned>(std::min(pixels, longestSide)));
    };
    RgbaImage scaled(side(picture.width), side(picture.height));
    const GLint error = gluScaleImage(GL_RGBA, picture.width, picture.height, GL_UNSIGNED_BYTE, picture.pixels.data(),
                                      scaled.width, scaled.height, GL_UNSIGNED_BYTE, scaled.pixels.data());
    if (error != 0) return {};
    return scaled;
}

void DrawBackdrop(const Scene& scene, bool preview) {
    const RgbaImage& picture = scene.BackdropPixels;
    if (picture.empty()) return;
    const RgbaColour& background = scene.Properties.BackgroundColor;
    const GLfloat material[] = {background.red, background.green, background.blue, 1};

    glPushAttrib(GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_POLYGON_BIT);
    // Keeps the picture filled even when the scene is drawn as lines.
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    glMaterialfv(GL_FRONT, GL_AMBIENT_AND_DIFFUSE, material);
    glEnable(GL_TEXTURE_2D);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_REPEAT);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    // Where the picture is transparent, this mode lets the lit material show, which has the
    // background colour.
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_DECAL);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 picture.pixels.data());

    glBegin(GL_TRIANGLES);
    // Each level makes four triangles of one: 80 in the preview, 1280 otherwise.
    for (const auto& [a, b, c] : faces) DrawSphereTriangle(corners[a], corners[b], corners[c], preview ? 1 : 3);
    glEnd();
    glPopAttrib();
}

}  // namespace viewer
