#pragma once

#include <stdexcept>
#include <string_view>

#include "platform/door.h"

/// The trap decides what becomes of a fault within the library itself, such as a text that it lacks: with the trap on
/// it ends the running operation, which then fails with 479; with the trap off the library goes on without.
namespace tabrix LU_DOOR {

class FatalError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Throws `FatalError` while the trap is on; returns while it is off.
void ThrowFatalError(std::string_view message);
bool isErrorTrapOn();
void setErrorTrap(bool on);

}  // namespace tabrix
