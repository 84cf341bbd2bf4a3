#pragma once

#include "viewer/rendering/scene_renderer.h"
#include "viewer/windows/properties/edited_document.h"
#include "viewer/windows/properties/opengl_control.h"
#include "viewer/windows/properties/pick_tip.h"

namespace viewer {

/// The scene at its preview resolution, drawn anew at each `update`. A click tells what lies under the mouse.
class CTsPreviewWnd : public COpenGLCtrl {
public:
    explicit CTsPreviewWnd(EditedDocument& document, QWidget* parent = nullptr);

    PickTip PreviewTip{*this};

protected:
    void ResizeControl(int width, int height) override;
    void RenderControl() override;
    void showEvent(QShowEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    EditedDocument& document_;
    SceneRenderer renderer_;
};

/// Holds a preview as large as it fits in the shape of the full picture, so that both show the same.
class PreviewFrame : public QWidget {
public:
    PreviewFrame(CTsPreviewWnd* preview, double aspect);

    QSize sizeHint() const override { return {520, 320}; }
    QSize minimumSizeHint() const override { return {300, 200}; }

protected:
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    CTsPreviewWnd* preview_;
    double aspect_;
};

}  // namespace viewer
