#pragma once

#include <QWidget>

#include "platform/door.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"

namespace gridman LU_DOOR {

/// A sketch of how a method finds the value of one cell from the points around it.
class MethodPicture : public QWidget {
public:
    explicit MethodPicture(QWidget* parent = nullptr);

    void setMethod(InterpolationMethod method);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    InterpolationMethod method_ = InterpolationMethod::Triangulation;
};

}  // namespace gridman
