#include "ui/frame/forms/grid_list.h"

#include <QComboBox>

#include "platform/ui/app.h"

namespace gridman {
namespace {

QVariant asItemData(const GridHeader* grid) {
    return QVariant::fromValue(static_cast<void*>(const_cast<GridHeader*>(grid)));
}

bool isOf(GridKinds kinds, const GridHeader& grid) {
    return kinds == GridKinds::Both || kinds == (grid.isClassified() ? GridKinds::Classified : GridKinds::Continuous);
}

}  // namespace

void FillGridComboBox(QComboBox* combo, GridKinds kinds) {
    const QSignalBlocker quiet(combo);
    combo->clear();
    combo->setSizeAdjustPolicy(
        QComboBox::AdjustToMinimumContentsLengthWithIcon);  // a long path must not widen the form
    combo->setMinimumContentsLength(20);
    for (GridHeader* grid : openGrids().all()) {
        if (!isOf(kinds, *grid)) continue;
        combo->addItem(gridLabel(*grid), asItemData(grid));
        combo->setItemData(combo->count() - 1, platform::ui::toQt(grid->gridPath), Qt::ToolTipRole);
    }
    selectGrid(combo, CurrentGrid());

    QObject::disconnect(&openGrids(), &OpenGrids::closing, combo, nullptr);
    QObject::connect(&openGrids(), &OpenGrids::closing, combo,
                     [combo](const GridHeader* grid) { combo->removeItem(combo->findData(asItemData(grid))); });
}

GridHeader* selectedGrid(const QComboBox* combo) {
    return gridAt(combo, combo->currentIndex());
}

GridHeader* gridAt(const QComboBox* combo, int index) {
    return static_cast<GridHeader*>(combo->itemData(index).value<void*>());
}

bool selectGrid(QComboBox* combo, const GridHeader* grid) {
    const int index = combo->findData(asItemData(grid));
    if (index >= 0) combo->setCurrentIndex(index);
    return index >= 0;
}

}  // namespace gridman
