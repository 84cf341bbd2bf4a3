#pragma once

#include <array>
#include <vector>

#include "platform/door.h"
#include "ui/grids/legends/legend_sheet.h"

namespace gridman LU_DOOR {

/// Where the key of a legend, its ramp or its boxes, lies: it begins at the origin and runs up or to the right.
struct KeyShape {
    bool isVertical;
    double length;
    double thickness;

    QPointF place(double along, double across) const {
        return isVertical ? QPointF(across, along) : QPointF(along, across);
    }
    /// The point so far out from that side of the key.
    QPointF beside(LabelSide side, double along, double distance) const {
        return place(along, side == HighSide ? thickness + distance : -distance);
    }
};

/// Labels of one style that stand in a line beside a key.
struct LabelColumn {
    struct Label {
        QString text;  ///< may be empty, to keep a place in step with another column
        double along;  ///< where on the key it belongs
    };

    LabelStyle style;
    double distance;                 ///< from the key to the beginning of the texts, if there is room
    std::vector<Label> labels = {};  ///< ascending
    /// Whether the labels stand at odd places and move apart where they crowd. All such columns have the same places.
    /// Of the others, only every second, third ... label is drawn when they crowd.
    bool spreads = false;
};

/// Writes labels beside a key so that none touches another, the key or its ticks.
class KeyLabels {
public:
    KeyLabels(LegendSheet& sheet, KeyShape key) : sheet_(sheet), key_(key) {}

    /// Labels keep clear of so much beside the key.
    void reserve(LabelSide side, double distance) { taken_[side] = std::max(taken_[side], distance); }

    /// How much of the key a label of this column needs at the sheet's present scale.
    double pitchOf(const LabelColumn& column);
    /// Makes the texts smaller, by the sheet's scale, until one of this column takes no more than `pitch` of the key.
    void fitInto(const LabelColumn& column, double pitch);

    /// Columns on one side follow each other in the order of their distances. In the one next to the key, labels that
    /// have moved, or have no ticks, are tied to their places by lines in the pen of their ticks. Behind other labels
    /// such a line would read as a minus.
    void draw(std::vector<LabelColumn> columns);

private:
    LegendText textOf(const LabelColumn& column, const QString& text) const;
    double lineHeightOf(const LabelColumn& column);
    void drawColumn(const LabelColumn& column, const std::vector<double>& places, bool withLeaders);

    LegendSheet& sheet_;
    const KeyShape key_;
    std::array<double, 2> taken_{};
};

/// Ascending places moved as little as possible, in the sense of least squares, until they are `pitch` apart. They stay
/// within 0 and `length` if there is room.
std::vector<double> spreadApart(const std::vector<double>& places, double pitch, double length);

}  // namespace gridman
