#pragma once

#include <string>
#include <string_view>

#include "platform/door.h"

namespace tabrix LU_DOOR {

/// A connect text as it is compared and stored: "key=value" items between semicolons, without blanks around them, and
/// without passwords and what only says how to connect (PWD, UPWD, PASSWORD, DLG, SCROLL).
std::string normalisedConnectText(std::string_view text);

}  // namespace tabrix
