#include "ui/frame/controls/empty_hint.h"

#include <QAbstractItemView>

#include "platform/ui/layout.h"

namespace gridman {

QLabel* hintWhileEmpty(QAbstractItemView* list, const QString& text) {
    QLabel* label = platform::ui::hint(text);
    label->setAlignment(Qt::AlignCenter);
    label->setAttribute(Qt::WA_TransparentForMouseEvents);
    (new QVBoxLayout(list->viewport()))->addWidget(label);

    const QAbstractItemModel* rows = list->model();
    const auto follow = [label, rows] { label->setHidden(rows->rowCount() > 0); };
    QObject::connect(rows, &QAbstractItemModel::rowsInserted, label, follow);
    QObject::connect(rows, &QAbstractItemModel::rowsRemoved, label, follow);
    QObject::connect(rows, &QAbstractItemModel::modelReset, label, follow);
    follow();
    return label;
}

}  // namespace gridman
