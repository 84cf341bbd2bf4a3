#include "ui/frame/controls/radio_group.h"

#include <QRadioButton>

#include "platform/ui/layout.h"

namespace gridman {

TRadioGroup::TRadioGroup(const QString& title, const QStringList& items, int columns, QWidget* parent)
    : QWidget(parent) {
    const int count = static_cast<int>(items.size());
    const int rows = (count + columns - 1) / columns;
    auto* grid = new QGridLayout;
    grid->setVerticalSpacing(6);
    for (int index = 0; index < count; ++index) {
        auto* button = new QRadioButton(items[index]);
        buttons_.addButton(button, index);
        grid->addWidget(button, index % rows, index / rows);
    }
    setLayout(platform::ui::column({platform::ui::group(title, grid)}));
    layout()->setContentsMargins({});
    setItemIndex(0);
}

void TRadioGroup::setItemIndex(int index) {
    if (QAbstractButton* button = buttons_.button(index)) button->setChecked(true);
}

}  // namespace gridman
