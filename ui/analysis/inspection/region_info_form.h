#pragma once

#include "platform/door.h"
#include "ui/analysis/inspection/object_info_form.h"

namespace gridman LU_DOOR {

/// "Region Info": what the open grids hold inside a clicked region, a block of lines for each grid.
class TRegionInfoF : public ObjectInfoForm {
public:
    explicit TRegionInfoF(const QStringList& lines);

    QLabel* Label14 = control<QLabel>("Label14", "Computations based on Coordinate System values.");
    QPushButton* Button1 = control<QPushButton>("Button1", "&Close");
};

}  // namespace gridman
