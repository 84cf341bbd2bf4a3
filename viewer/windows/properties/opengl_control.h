#pragma once

#include <QOpenGLWidget>

namespace viewer {

/// A double-buffered OpenGL child window for live previews, drawn in steps that a derived class overrides as it needs.
/// As it stands it shows a coloured pyramid.
class COpenGLCtrl : public QOpenGLWidget {
public:
    explicit COpenGLCtrl(QWidget* parent = nullptr);

protected:
    /// Sets up OpenGL's state, once for each context.
    virtual void InitGL();

    /// Sets viewport, projection and camera for a size in pixels. Qt resets the viewport, so it runs for every frame.
    virtual void ResizeControl(int width, int height);
    virtual void SetViewport(int width, int height);
    virtual void SetProjection(double aspect);
    virtual void SetCamera();

    /// Clears the picture and calls `DrawScene`.
    virtual void RenderControl();
    virtual void DrawScene();

private:
    void initializeGL() final;
    void paintGL() final;
};

}  // namespace viewer
