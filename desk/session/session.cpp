#include "desk/session/session.h"

#include "desk/data/host_error.h"

namespace desk {

Session::Session() {
    geo::SetStyleName32(styles.font, "Sans Serif");
    styles.font.size = 10;
    controls.offerCommand(command::redraw, [this] { windows.redraw(); });
    QObject::connect(&tables, &TableList::closing, &controls, [this](const TableRef& table) {
        std::erase_if(hits, [&](const Hit& hit) { return hit.table == table; });
    });
}

Map& Session::map(std::optional<int> windowId) {
    const DocumentRef document = windowId ? windows.byId(*windowId) : windows.frontMap();
    if (!document) throw HostError("No map window is open.");
    if (!document->map) throw HostError("The window " + inQuotes(document->title) + " is not a map.");
    return *document->map;
}

Map& Session::shownMap() {
    windows.raise(windows.frontMap());
    return map();
}

platform::ui::ModalResult Session::askToSave(const TableRef& table) const {
    using namespace platform::ui;
    return messageBox({.text = toQt("Save the changes to table " + tables.shownName(table) + "?"),
                       .kind = MessageKind::Confirmation,
                       .buttons = {MessageButton::Yes, MessageButton::No, MessageButton::Cancel},
                       .defaultButton = MessageButton::Yes,
                       .cancelButton = MessageButton::Cancel});
}

bool Session::closeAsking(const TableRef& table) {
    using platform::ui::ModalResult;
    if (table->hasUnsavedEdits()) {
        const ModalResult answer = askToSave(table);
        if (answer == ModalResult::Cancel) return false;
        if (answer == ModalResult::Yes) tables.commit(table);
    }
    tables.close(table);
    return true;
}

}  // namespace desk
