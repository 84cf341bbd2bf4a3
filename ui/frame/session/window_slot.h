#pragma once

#include <QPointer>
#include <QWidget>
#include <utility>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// Why a window outlives its entry. When the system ends, the roles are freed in this order.
enum class WindowRole {
    GridTool,  ///< a modeless tool; it also goes with the last open grid
    Wizard,    ///< hidden while it waits for a pick in the map
    Standing,  ///< lives from the start to the end
};

class AnyWindowSlot {
public:
    AnyWindowSlot(const AnyWindowSlot&) = delete;
    AnyWindowSlot& operator=(const AnyWindowSlot&) = delete;

    /// Frees the window now. Not from one of its own handlers.
    void free();
    /// Hides and forgets the window, and frees it once control is back in the event loop: what a window calls when
    /// it closes.
    void release();

protected:
    explicit AnyWindowSlot(WindowRole role);
    ~AnyWindowSlot();

    QPointer<QWidget> window_;

private:
    friend void releaseWindows(WindowRole role);
    friend void freeWindows(WindowRole role);

    WindowRole role_;
};

/// Owns the one window of its kind, as a variable of the window's source:
///
///     WindowSlot<TGridInfo> gridInfo(WindowRole::GridTool);
///     gridInfo.open().showModeless();
template <class Window>
class WindowSlot : public AnyWindowSlot {
public:
    explicit WindowSlot(WindowRole role) : AnyWindowSlot(role) {}

    /// The window; null while there is none.
    Window* get() const { return static_cast<Window*>(window_.data()); }

    /// The window, made with these arguments if there is none.
    template <class... Arguments>
    Window& open(Arguments&&... arguments) {
        if (!window_) window_ = new Window(std::forward<Arguments>(arguments)...);
        return *get();
    }
};

void releaseWindows(WindowRole role);
/// Frees the windows of a role now, also those that were released and still wait.
void freeWindows(WindowRole role);

}  // namespace gridman
