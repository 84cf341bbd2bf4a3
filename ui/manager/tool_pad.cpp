/*
 * Carries the place of the button pad from one session to the next through the user's settings.
 * Saving asks the host for the place and stores it, and restoring builds one statement from the
 * stored values and has the host run it.
 */
#include "ui/manager/tool_pad.h"

#include "platform/numbers.h"
#include "platform/registry.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::RegKey;

struct PadPlace {
    bool isFloating;
    std::string x;
    std::string y;
    std::string width;
};

RegKey padKey() {
    return RegKey::create(platform::RegRoot::User, std::string(platform::lumatraKey) + R"(\ButtonPads\LU)");
}

std::string storedNumber(const RegKey& key, const char* name, const char* fallback) {
    const std::string stored = key.text(name).value_or("");
    // The result becomes part of a statement that the host runs, so only text that reads as a
    // number gets through. A missing value or one like "0) Drop Table X (" gives the fallback.
    return platform::parseReal(stored) ? platform::hostNumber(stored) : fallback;
}

std::optional<PadPlace> askHost() {
    // One refused question discards the whole answer, so a place is never stored in part and the
    // earlier one stays.
    try {
        return PadPlace{HostDispatch.evalLogical(R"(ButtonPadInfo("LU", 1))"),
                        HostDispatch.eval(R"(ButtonPadInfo("LU", 4))"), HostDispatch.eval(R"(ButtonPadInfo("LU", 5))"),
                        HostDispatch.eval(R"(ButtonPadInfo("LU", 2))")};
    } catch (const platform::DispatchError&) {
        return {};
    }
}

}  // namespace

void restoreToolPad() {
    const RegKey key = padKey();
    const PadPlace pad{key.number("Floating").value_or(0) != 0, storedNumber(key, "Pos x", "0"),
                       storedNumber(key, "Pos y", "0"), storedNumber(key, "Width", "2")};
    // A fixed pad takes y before x and has no width. The spacing matters to the tests, which
    // compare the whole statement.
    const std::string place = pad.isFloating ? "Width " + pad.width + "Position(" + pad.x + "," + pad.y + ") Float"
                                             : " ToolbarPosition(" + pad.y + "," + pad.x + ") Fixed";
    HostDispatch.run(R"(Alter ButtonPad "LU" )" + place + " Show");
}

void saveToolPad() {
    const std::optional<PadPlace> pad = askHost();
    if (!pad) return;
    RegKey key = padKey();
    key.setNumber("Floating", pad->isFloating ? 1 : 0);
    key.setText("Pos x", pad->x);
    key.setText("Pos y", pad->y);
    key.setText("Width", pad->width);
}

}  // namespace gridman
