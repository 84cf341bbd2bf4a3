#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "desk/map/scene.h"
#include "desk/map/viewport.h"

namespace desk {

/// A table on a map.
class Layer {
public:
    explicit Layer(TableRef table) : table_(std::move(table)) {}

    const TableRef& table() const { return table_; }
    /// The table's objects in that system, made anew when either has changed. Empty for a raster.
    const Scene& sceneIn(const CoordSys& system) const;

    bool isVisible = true;
    bool showsArrows = false;
    bool isEditable = false;

private:
    TableRef table_;
    mutable Scene scene_;
    mutable CoordSys sceneSystem_;
    mutable int sceneRevision_ = -1;
};

struct Hit {
    TableRef table;
    int row;
};

/// What a map window shows, without the window: layers, system and view.
class Map {
public:
    /// A map of one table, in its system and showing all of it.
    explicit Map(const TableRef& table);

    /// The layers, the topmost first.
    std::vector<Layer> layers;
    /// The unit in which positions are told.
    int xyUnit;

    /// Puts the table on top.
    void addLayer(const TableRef& table);
    /// The layer of that number, from 1; throws when there is none.
    Layer& layer(int number);

    const CoordSys& system() const { return system_; }
    /// Changes the map's system, and keeps showing the same ground.
    void setSystem(const CoordSys& system);
    /// Whether it is a drawing, such as a legend, whose coordinates are lengths on paper.
    bool isDrawing() const;
    /// A point of the map in `xyUnit`.
    Point inXyUnit(Point point) const;

    /// The view in the window. While all is shown, a page that is larger than the window is shrunk to fit.
    Viewport viewport() const;
    /// The view as statements see it: in the size that they asked for, if they did.
    Viewport page() const { return viewportOf(pageSize_.value_or(windowSize_)); }
    void setWindowSize(QSize size);
    /// Sets the size that statements see, which holds until the user moves the map.
    void setPageSize(QSize size) { pageSize_ = size; }

    /// Shows all visible layers whole. Their ground stays in view when the window changes its size, until the view is
    /// changed.
    void showAll();
    void show(const Extent& extent);
    void centreOn(Point centre);
    double metresPerPixel() const;
    void setMetresPerPixel(double metres);
    /// Sets the scale by the distance between the middles of the page's left and right edge. A page that reaches half
    /// round the earth or more is measured along its middle parallel.
    void setPageWidthOnGround(double metres);
    /// Moves the ground by so many pixels.
    void pan(QPointF pixels);
    /// Enlarges the ground about a pixel of the window.
    void zoom(double factor, QPointF pixel);

    /// For a tool that needs the map in another system or view for a while: notes how it looks, and at the end makes it
    /// look like that again.
    void setBorrowed(bool isBorrowed);

    Extent extentOf(const Layer& layer) const;
    /// The objects of the visible layers within a few pixels of a point, the topmost first. Regions that end beside the
    /// point come last, and only when it is in none: a neighbour would pass for the one that is meant. But an outline
    /// that is seen at the point, above any region around it, is found like a line.
    std::vector<Hit> hitsAt(Point point) const;
    /// The rasters of the visible layers that lie at a point, the topmost first, but last those that let the map below
    /// show through there.
    std::vector<TableRef> rastersAt(Point point) const;

private:
    Viewport viewportOf(QSize size) const { return {centre_, yPerPixel_ * stretch_, yPerPixel_, size}; }
    void setScale(double yPerPixel);

    CoordSys system_;
    Point centre_{};
    double yPerPixel_ = 1;
    double stretch_ = 1;  ///< how much shorter on the ground a unit of x is than one of y
    QSize windowSize_{1000, 700};
    std::optional<QSize> pageSize_;
    bool showsAll_ = false;
    Extent all_;                             ///< what `showAll` has shown
    std::shared_ptr<const Map> beforeLoan_;  ///< without the layers
};

}  // namespace desk
