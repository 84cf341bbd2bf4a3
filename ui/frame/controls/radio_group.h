#pragma once

#include <QButtonGroup>
#include <QStringList>
#include <QWidget>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// A titled card of radio buttons, of which the first is chosen at first.
///
///     TRadioGroup* RadioGroup1 = control<TRadioGroup>("RadioGroup1", "Shape", QStringList{"&Round", "&Square"}, 1);
///     on(RadioGroup1->buttons(), &QButtonGroup::idToggled, [this] { RadioGroup1Click(); });
class TRadioGroup : public QWidget {
public:
    /// The items fill the columns from top to bottom.
    TRadioGroup(const QString& title, const QStringList& items, int columns, QWidget* parent = nullptr);

    int ItemIndex() const { return buttons_.checkedId(); }
    void setItemIndex(int index);

    /// The radio buttons; each has its index as its id.
    QButtonGroup* buttons() { return &buttons_; }

private:
    QButtonGroup buttons_;
};

}  // namespace gridman
