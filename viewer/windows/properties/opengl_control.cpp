#include "viewer/windows/properties/opengl_control.h"

#include <GL/glu.h>

namespace viewer {

COpenGLCtrl::COpenGLCtrl(QWidget* parent) : QOpenGLWidget(parent) {
    QSurfaceFormat wanted;
    wanted.setProfile(QSurfaceFormat::CompatibilityProfile);
    wanted.setDepthBufferSize(24);
    setFormat(wanted);
}

void COpenGLCtrl::InitGL() {
    glClearColor(0, 0, 0, 1);
    glClearDepth(1);
    glEnable(GL_DEPTH_TEST);
}

void COpenGLCtrl::ResizeControl(int width, int height) {
    SetViewport(width, height);
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    SetProjection(static_cast<double>(width) / height);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    SetCamera();
}

void COpenGLCtrl::SetViewport(int width, int height) {
    glViewport(0, 0, width, height);
}

void COpenGLCtrl::SetProjection(double aspect) {
    gluPerspective(45, aspect, 1, 10);
}

void COpenGLCtrl::SetCamera() {
    gluLookAt(2, 2, 2, 0, 0, 0, 0, 1, 0);
}

void COpenGLCtrl::RenderControl() {
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glPushMatrix();
    DrawScene();
    glPopMatrix();
}

void COpenGLCtrl::DrawScene() {
    struct Corner {
        GLfloat colour[3];
        GLfloat position[3];
    };
    constexpr Corner fan[] = {{{1, 1, 1}, {0, 1, 0}}, {{1, 0, 0}, {-1, 0, 0}}, {{1, 1, 0}, {0, 0, 1}},
                              {{0, 1, 0}, {1, 0, 0}}, {{0, 0, 1}, {0, 0, -1}}, {{1, 0, 0}, {-1, 0, 0}}};
    glBegin(GL_TRIANGLE_FAN);
    for (const Corner& corner : fan) {
        glColor3fv(corner.colour);
        glVertex3fv(corner.position);
    }
    glEnd();
}

void COpenGLCtrl::initializeGL() {
    InitGL();
}

void COpenGLCtrl::paintGL() {
    const QSize pixels = size() * devicePixelRatioF();
    if (pixels.isEmpty()) return;
    ResizeControl(pixels.width(), pixels.height());
    RenderControl();
}

}  // namespace viewer
