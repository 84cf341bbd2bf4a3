/*
 * Renders a small OpenGL scene into an image and paints that image on the widget. `paintEvent`
 * calls `draw`, which makes the context current, sets it up the first time, and then runs
 * `ResizeControl` and `RenderControl` before it copies the result. The virtual steps rely on the
 * current context, so they belong inside `draw`.
 */
#include "viewer/windows/properties/opengl_control.h"

#include <GL/glu.h>

#include <QPainter>
#include <utility>

namespace viewer {

COpenGLCtrl::COpenGLCtrl(QWidget* parent) : QWidget(parent) {
    // Qt may skip erasing the background because both branches of `paintEvent` fill the whole
    // widget.
    setAttribute(Qt::WA_OpaquePaintEvent);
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
    // The cast avoids integer division: 300 by 200 gives 1.5, not 1. The height must not be 0.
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
    // The first corner is the tip and the last repeats the second to close the ring, so six
    // corners give four sides.
    constexpr Corner fan[] = {{{1, 1, 1}, {0, 1, 0}}, {{1, 0, 0}, {-1, 0, 0}}, {{1, 1, 0}, {0, 0, 1}},
                              {{0, 1, 0}, {1, 0, 0}}, {{0, 0, 1}, {0, 0, -1}}, {{1, 0, 0}, {-1, 0, 0}}};
    glBegin(GL_TRIANGLE_FAN);
    for (const Corner& corner : fan) {
        glColor3fv(corner.colour);
        glVertex3fv(corner.position);
    }
    glEnd();
}

const QImage& COpenGLCtrl::draw() {
    const QSize pixels = size() * devicePixelRatioF();
    if (!context_.makeCurrent(pixels)) return picture_ = {};
    // A failed `makeCurrent` returns before this, so the setup still waits for the first success.
    if (!std::exchange(isSetUp_, true)) InitGL();
    ResizeControl(pixels.width(), pixels.height());
    RenderControl();
    context_.copyTo(picture_);
    picture_.setDevicePixelRatio(devicePixelRatioF());
    return picture_;
}

void COpenGLCtrl::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (draw().isNull()) {
        painter.fillRect(rect(), Qt::black);
    } else {
        painter.drawImage(rect(), picture_);
    }
}

}  // namespace viewer
