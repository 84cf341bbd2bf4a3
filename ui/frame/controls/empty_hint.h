#pragma once

#include <QString>

#include "platform/door.h"

class QAbstractItemView;
class QLabel;

namespace gridman LU_DOOR {

/// Puts a quiet text in the middle of a list for as long as it has no rows. The label is the list's.
QLabel* hintWhileEmpty(QAbstractItemView* list, const QString& text);

}  // namespace gridman
