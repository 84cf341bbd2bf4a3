#pragma once

#include <QTimer>
#include <QWidget>
#include <optional>

#include "desk/map/map_picture.h"
#include "desk/session/tool_system.h"

namespace desk {

/// A map window: draws its map, and turns what the mouse and the keys do into moves, selections and uses of tools.
/// The wheel zooms and the middle or right button pans, whatever the tool.
class MapCanvas : public QWidget {
    Q_OBJECT

public:
    MapCanvas(Session& session, ToolSystem& tools, DocumentRef document);

Q_SIGNALS:
    /// The cursor is at a new place, given in the map's system.
    void cursorMoved(desk::Point place);
    void viewChanged();

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct Drag {
        Gesture gesture;
        QPointF start;
    };

    Map& map() const { return *document_->map; }
    Gesture gesture() const { return session_.controls.activeTool().gesture; }
    Extent boxFrom(QPointF start) const;

    void invalidate();
    void viewMoved();
    void toolChanged();
    void drawPicture();
    void paintGesture(QPainter& painter) const;

    void finishDrag(const Drag& drag, bool withShift);
    void selectAt(const Drag& drag, bool isClick, bool adding);
    void finishPolyline();
    void useTool(ObjectType type, const Path& points);

    Session& session_;
    ToolSystem& tools_;
    DocumentRef document_;

    MapPicture picture_;
    Viewport pictured_;  ///< the view that the picture shows
    bool isStale_ = true;
    bool drawsSlowly_ = false;
    /// Runs while the user moves the map. A map that draws slowly meanwhile moves its last picture.
    QTimer moving_;

    std::optional<Drag> drag_;
    Path corners_;  ///< of the polyline being drawn
    QPointF cursor_;
};

}  // namespace desk
