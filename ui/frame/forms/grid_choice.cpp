#include "ui/frame/forms/grid_choice.h"

#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"
#include "ui/frame/forms/output_name.h"

namespace gridman {

GridChoice::GridChoice(QComboBox* list, platform::ui::ValueLabel* gateName, GridKinds kinds, GridHeader* gateGrid)
    : list_(list), gateName_(gateName), gateGrid_(gateGrid) {
    if (gateGrid) {
        gateName->setText(gridFileName(*gateGrid));
        list->hide();
    } else {
        FillGridComboBox(list, kinds);
        gateName->hide();
    }
}

QLayout* GridChoice::field() const {
    using platform::ui::grow;
    return platform::ui::row({grow(list_), grow(gateName_)});
}

void GridChoice::requireFor(std::initializer_list<QWidget*> controls) const {
    if (isGateMode()) return;
    for (QWidget* control : controls) {
        control->setEnabled(grid() != nullptr);
        // A list only ever loses grids.
        QObject::connect(list_, &QComboBox::currentIndexChanged, control, [control](int index) {
            if (index < 0) control->setEnabled(false);
        });
    }
}

QString GridChoice::proposedName(std::string_view ending) const {
    if (!grid()) return {};
    return platform::ui::toQt(freeOutputName(platform::replaceExtension(grid()->tablePath, "").append(ending)));
}

}  // namespace gridman
