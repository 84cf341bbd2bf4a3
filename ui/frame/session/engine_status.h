#pragma once

#include <QString>

#include "gridfile/format/status.h"
#include "platform/door.h"

/// What an engine's status means, for a tool that shows it in another way than `ShowEngineError`.
namespace gridman LU_DOOR {

bool isCancelStatus(gridfile::LuErrorCode status);
/// The sentence of a failure, with its detail number on a second line.
QString engineErrorText(gridfile::LuErrorCode status);

}  // namespace gridman
