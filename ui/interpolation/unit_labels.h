#pragma once

#include <QLabel>
#include <vector>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// The labels behind the fields of a page that all name one unit.
class UnitLabels {
public:
    /// One more label, which belongs to the layout that it is put into.
    QLabel* add() {
        labels_.push_back(new QLabel);
        labels_.back()->setTextFormat(Qt::PlainText);
        return labels_.back();
    }

    void setText(const QString& unit) {
        for (QLabel* label : labels_) label->setText(unit);
    }

private:
    std::vector<QLabel*> labels_;
};

}  // namespace gridman
