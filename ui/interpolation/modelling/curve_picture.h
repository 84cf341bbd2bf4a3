#pragma once

#include <QWidget>

#include "platform/door.h"
#include "ui/interpolation/modelling/decay_curves.h"

namespace gridman LU_DOOR {

/// The weight that one curve gives to a site, from the exclusion radius to the search radius.
class CurvePicture : public QWidget {
public:
    explicit CurvePicture(CurveKind kind, QWidget* parent = nullptr);

    void setCurve(const interp::ProfileCurve& curve);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    CurveKind kind_;
    interp::ProfileCurve curve_;
};

}  // namespace gridman
