#pragma once

#include "platform/door.h"

namespace tabrix LU_DOOR {

/// The fixed text of a message id. An id without one is a fatal failure and gives the empty text.
const char* GetMessageText(int id);

}  // namespace tabrix
