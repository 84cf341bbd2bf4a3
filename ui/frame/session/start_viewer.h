#pragma once

#include <string>

#include "platform/path.h"
#include "platform/system.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {

/// Starts the 3-D viewer with a grid or a workspace; it lives on by itself. The user is told when it doesn't start.
inline void startViewer(const std::string& path) {
    // The whole path, so that the viewer takes no name for an option.
    if (!platform::startProgram(ApplicationDirectory + "terrascope", {platform::absolutePath(path)})) {
        plainNotice("Error loading terrascope");
    }
}

}  // namespace gridman
