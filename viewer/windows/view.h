#pragma once

#include <QAbstractScrollArea>
#include <QTimer>
#include <optional>

#include "viewer/windows/document.h"
#include "viewer/windows/properties/pick_tip.h"
#include "viewer/windows/scene_picture.h"

namespace viewer {

/// Shows the scene's picture, and scrolls over it when it is larger than the window. Dragging turns the scene, the
/// wheel brings it closer; a click tells what lies under the mouse, a right click opens the scene's properties.
class CTsView : public QAbstractScrollArea {
public:
    explicit CTsView(CTsDoc& document, QWidget* parent = nullptr);

    ScenePicture& picture() { return picture_; }
    /// The picture's size in the window's units; a pixel of the picture is one of the screen.
    QSize pictureSize() const;

    /// Prints the picture over the page's width, as far as its height allows. Tells the user when that fails.
    void OnPrint(QPaintDevice& page);
    /// Asks for a name, and saves the picture with a raster table beside it.
    void OnExportBmpTab();

    PickTip TipCtrl{*viewport()};

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    /// Where the picture lies, in the screen's pixels from the corner of the viewport.
    QRect placeOfPicture() const;
    void pick(QPointF position);
    void showNewPicture();
    void fitScrollRanges();
    void showCursor();
    void moveCamera(double azimuthChange, double inclinationChange, double distanceFactor);

    CTsDoc& document_;
    ScenePicture picture_;
    std::optional<QPointF> grip_;  ///< where the mouse was last, while its button is down
    bool isTurning_ = false;       ///< it has moved further than in a click
    QTimer wheelRest_;
};

}  // namespace viewer
