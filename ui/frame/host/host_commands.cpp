/*
 * Turns the numbered commands, tools and menu items into statements for the host.
 */
#include "ui/frame/host/host_commands.h"

#include "ui/frame/host/host_dispatch.h"

namespace gridman {
namespace {

constexpr const char* selectTool = "Run Menu Command 1701";

// MapTool::Pick becomes "ID 1118".
template <class Numbered>
std::string id(Numbered item) {
    return "ID " + std::to_string(static_cast<int>(item));
}

}  // namespace

int runHostCommand(HostCommand command) {
    return HostDispatch.menuCommand(static_cast<int>(command));
}

void chooseMapTool(MapTool tool) {
    HostDispatch.run("Run Menu Command " + id(tool));
}

void chooseHostTool() {
    HostDispatch.run(selectTool);
}

void enablePickTool() {
    HostDispatch.run("Alter Button " + id(MapTool::Pick) + " Enable");
}

void disablePickTool() {
    // Both statements go in one run, so the user is not left holding a tool that has just been
    // disabled.
    HostDispatch.run("Alter Button " + id(MapTool::Pick) + " Disable " + selectTool);
}

void nameMenuItem(HostMenuItem item, std::string_view text) {
    // A failure is let pass, as only a caption depends on it.
    if (HostDispatch) HostDispatch.tryRun("Alter Menu Item " + id(item) + " Text " + platform::hostText(text));
}

}  // namespace gridman
