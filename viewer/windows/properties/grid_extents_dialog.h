#pragma once

#include "platform/ui/form.h"
#include "viewer/scene/grid_layer.h"

namespace viewer {

/// Shows where a grid lies and the range of its values.
class CTsGridExtentsDialog : public platform::ui::Form {
public:
    CTsGridExtentsDialog(const CTsGrid& grid, int decimals);

protected:
    void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace viewer
