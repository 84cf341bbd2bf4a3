#pragma once

#include <QWidget>

#include "viewer/windows/bitmap_context.h"

namespace viewer {

/// A child window for live previews by OpenGL, drawn in steps that a derived class overrides as it needs. It draws into
/// a bitmap, which shows on any display, whatever its depth. As it stands it shows a coloured pyramid.
class COpenGLCtrl : public QWidget {
public:
    explicit COpenGLCtrl(QWidget* parent = nullptr);

    /// Draws anew and answers with the picture; a null one when the machine has no OpenGL.
    const QImage& draw();

protected:
    /// Sets up OpenGL's state, once for each context.
    virtual void InitGL();

    /// Sets viewport, projection and camera for a size in pixels, before every frame.
    virtual void ResizeControl(int width, int height);
    virtual void SetViewport(int width, int height);
    virtual void SetProjection(double aspect);
    virtual void SetCamera();

    /// Clears the picture and calls `DrawScene`.
    virtual void RenderControl();
    virtual void DrawScene();

    void paintEvent(QPaintEvent* event) final;

private:
    BitmapContext context_;
    QImage picture_;
    bool isSetUp_ = false;
};

}  // namespace viewer
