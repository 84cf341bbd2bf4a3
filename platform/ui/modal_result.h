#pragma once

#include "platform/door.h"

namespace platform {
namespace ui LU_DOOR {

/// How a form or a message box was left.
enum class ModalResult { None, Ok, Cancel, Abort, Retry, Ignore, Yes, No, All, NoToAll, YesToAll };

}  // namespace ui
}  // namespace platform
