#pragma once

#include <QString>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

/// What a class is called: its text or, where classes are numbers and have no text, its number.
QString classLabel(const gridfile::ClassDictItem& item);

}  // namespace gridman
