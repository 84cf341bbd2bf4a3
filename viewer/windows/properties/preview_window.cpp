/*
 * Draws the edited scene as a live preview, answers clicks with a pick report, and keeps the
 * preview in the picture's shape. The preview replaces the sizing and rendering steps of its base
 * class, which still runs the setup, the copy and the painting. The frame takes over the preview
 * as its child and places it at each change of size.
 */
#include "viewer/windows/properties/preview_window.h"

#include <QMouseEvent>
#include <QPainter>
#include <QStyle>
#include <QTimer>
#include <cmath>

#include "platform/ui/look.h"
#include "platform/ui/message_box.h"
#include "viewer/rendering/scene_setup.h"
#include "viewer/scene/picking.h"

namespace viewer {

using namespace platform::ui;

CTsPreviewWnd::CTsPreviewWnd(EditedDocument& document, QWidget* parent) : COpenGLCtrl(parent), document_(document) {
    setCursor(Qt::CrossCursor);
}

void CTsPreviewWnd::ResizeControl(int width, int height) {
    SetupScene(document_.scene, width, height, previewShininessScale);
}

void CTsPreviewWnd::RenderControl() {
    renderer_.RenderScene(document_.scene, Detail::Preview);
}

void CTsPreviewWnd::showEvent(QShowEvent* event) {
    COpenGLCtrl::showEvent(event);
    // Waits for the event loop, so that the message box does not open in the middle of showing the
    // window.
    QTimer::singleShot(0, this, [this] {
        if (draw().isNull()) messageBox({.text = "Could not initialize OpenGL.", .kind = MessageKind::Error});
    });
}

void CTsPreviewWnd::mouseMoveEvent(QMouseEvent* event) {
    PreviewTip.mouseMovedTo(event->pos());
}

void CTsPreviewWnd::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const Scene& scene = document_.scene;
    // Mouse position and size are both in the widget's logical pixels; the device pixels used for
    // drawing would shift the ray on scaled displays.
    const Ray ray = lineOfSight(scene, event->position().x(), event->position().y(), width(), height());
    PreviewTip.show(event->pos(), BuildPickReport(scene, ray, Detail::Preview, document_.AppProperties.Precision));
}

PreviewFrame::PreviewFrame(CTsPreviewWnd* preview, double aspect) : preview_(preview), aspect_(aspect) {
    preview->setParent(this);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void PreviewFrame::resizeEvent(QResizeEvent*) {
    // The 2 is the border, one pixel on either side: a width of 522 and an aspect of 1.3 give 520
    // / 1.3 + 2 = 402.
    setMaximumHeight(static_cast<int>(std::ceil((width() - 2) / aspect_)) + 2);  // what lies below takes the rest
    const QRect room = rect().adjusted(1, 1, -1, -1);
    const QSize fitted = QSizeF(aspect_, 1).scaled(room.size(), Qt::KeepAspectRatio).toSize();
    preview_->setGeometry(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, fitted, room));
}

void PreviewFrame::paintEvent(QPaintEvent*) {
    QPainter(this).fillRect(preview_->geometry().adjusted(-1, -1, 1, 1), colours::border);
}

}  // namespace viewer
