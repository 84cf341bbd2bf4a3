#pragma once

#include <QString>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

/// What a class is called: its text or, where classes are numbers and have no text, its number.
QString classLabel(const gridfile::ClassDictItem& item);

/// Why no class can be called so, in words for the user; null when it can.
const char* refusalOfClassName(const QString& name);

}  // namespace gridman
