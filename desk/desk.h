#pragma once

#include "desk/desk_object.h"
#include "desk/session/session.h"
#include "desk/session/tool_system.h"
#include "desk/windows/main_window.h"

namespace desk {

/// A small host of our own: tables, maps, the language in which Lumatra speaks to its host, and Lumatra itself.
///
///     Desk desk;
///     desk.tools.start();
///     runStatements(desk.session, R"(Open Table "heights.tab" Map From heights)");
///     desk.tools.call("callInterpolate");
struct Desk {
    Desk() = default;
    /// Ends Lumatra and closes all tables; unsaved edits are lost.
    ~Desk() {
        tools.end();
        session.tables.closeAll();
    }

    QApplication& application = platform::ui::ensureApplication();
    Session session;
    DeskObject object{session};
    ToolSystem tools{session, object};
    MainWindow window{session, tools};  ///< hidden until it is shown
};

}  // namespace desk
