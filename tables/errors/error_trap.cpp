/*
 * Holds one program-wide switch, off at the start, that `ThrowFatalError` consults at every call.
 */
#include "tables/errors/error_trap.h"

#include <string>

namespace tabrix {
namespace {

bool trapOn = false;

}  // namespace

void ThrowFatalError(std::string_view message) {
    if (trapOn) throw FatalError(std::string(message));
}

bool isErrorTrapOn() {
    return trapOn;
}

void setErrorTrap(bool on) {
    trapOn = on;
}

}  // namespace tabrix
