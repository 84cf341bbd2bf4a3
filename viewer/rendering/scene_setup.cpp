#include "viewer/rendering/scene_setup.h"

#include <GL/glu.h>

#include <algorithm>
#include <array>

#include "viewer/scene/camera.h"

namespace viewer {
namespace {

std::array<GLfloat, 4> components(RgbaColour colour) {
    return {colour.red, colour.green, colour.blue, colour.alpha};
}

void setMaterial(const CTsProperties& properties, double shininessScale) {
    constexpr double highestExponent = 128;
    const double exponent = std::clamp(properties.MaterialShininess * shininessScale, 0.0, highestExponent);
    glMaterialfv(GL_FRONT, GL_AMBIENT_AND_DIFFUSE, components(properties.MaterialAmbientDiffuse).data());
    glMaterialfv(GL_FRONT, GL_SPECULAR, components(properties.MaterialSpecular).data());
    glMaterialfv(GL_FRONT, GL_EMISSION, components(properties.MaterialEmission).data());
    glMaterialf(GL_FRONT, GL_SHININESS, static_cast<GLfloat>(exponent));
}

void setLight(const Scene& scene) {
    const auto [x, y, z] = normalised(lightPosition(scene));
    const GLfloat direction[] = {static_cast<GLfloat>(x), static_cast<GLfloat>(y), static_cast<GLfloat>(z), 0};
    glLightfv(GL_LIGHT0, GL_AMBIENT, components(scene.Properties.LightAmbient).data());
    glLightfv(GL_LIGHT0, GL_DIFFUSE, components(scene.Properties.LightDiffuse).data());
    glLightfv(GL_LIGHT0, GL_SPECULAR, components(scene.Properties.LightSpecular).data());
    glLightfv(GL_LIGHT0, GL_POSITION, direction);
    glEnable(GL_LIGHTING);
    glEnable(GL_LIGHT0);
}

void setCamera(const Scene& scene) {
    const Vec3 eye = WorldToModel(scene, scene.Properties.eye());
    const Vec3 target = WorldToModel(scene, scene.Properties.target());
    const Vec3 up = CameraUp(scene.Properties);
    gluLookAt(eye.x, eye.y, eye.z, target.x, target.y, target.z, up.x, up.y, up.z);
}

}  // namespace

bool SetupScene(const Scene& scene, int width, int height, double shininessScale) {
    if (!scene.master()) return false;
    const CTsProperties& properties = scene.Properties;
    glViewport(0, 0, width, height);
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    gluPerspective(properties.ViewFieldAngle, static_cast<double>(width) / height, nearPlane(scene), farPlane);

    const RgbaColour& background = properties.BackgroundColor;
    glClearColor(background.red, background.green, background.blue, 1);
    glShadeModel(properties.ShadeMode == ShadeKind::Flat ? GL_FLAT : GL_SMOOTH);
    glPolygonMode(GL_FRONT_AND_BACK, properties.ModelMode == ModelKind::Solid ? GL_FILL : GL_LINE);
    glCullFace(GL_BACK);
    glEnable(GL_DEPTH_TEST);
    setMaterial(properties, shininessScale);

    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    setLight(scene);  // before the camera, so that it is fixed to the eye
    setCamera(scene);
    return true;
}

}  // namespace viewer
