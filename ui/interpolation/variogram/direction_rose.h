#pragma once

#include <QWidget>

#include "platform/door.h"
#include "ui/interpolation/variogram/directions.h"

namespace gridman LU_DOOR {

/// A compass rose that shows each direction as an arrow within the sector of its tolerance.
class DirectionRose : public QWidget {
public:
    explicit DirectionRose(QWidget* parent = nullptr);

    /// The sector of the `active` one, counted from 0, is solid; the others are hatched.
    void setDirections(const Directions& directions, int active);

    QSize minimumSizeHint() const override { return {110, 110}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void paintSector(QPainter& painter, int index, double radius) const;

    Directions directions_;
    int active_ = 0;
};

}  // namespace gridman
