#include "ui/frame/session/window_slot.h"

#include <vector>

namespace gridman {
namespace {

std::vector<AnyWindowSlot*>& allSlots() {
    static std::vector<AnyWindowSlot*> known;
    return known;
}

std::vector<QPointer<QWidget>> released;

}  // namespace

AnyWindowSlot::AnyWindowSlot(WindowRole role) : role_(role) {
    allSlots().push_back(this);
}

AnyWindowSlot::~AnyWindowSlot() {
    std::erase(allSlots(), this);
}

void AnyWindowSlot::free() {
    const QPointer<QWidget> window = std::exchange(window_, nullptr);
    if (window) window->hide();
    delete window.data();
}

void AnyWindowSlot::release() {
    const QPointer<QWidget> window = std::exchange(window_, nullptr);
    if (!window) return;
    std::erase(released, nullptr);
    released.push_back(window);
    window->hide();
    window->deleteLater();
}

void releaseWindows(WindowRole role) {
    for (AnyWindowSlot* slot : allSlots()) {
        if (slot->role_ == role) slot->release();
    }
}

void freeWindows(WindowRole role) {
    for (const QPointer<QWidget>& window : std::exchange(released, {})) delete window.data();
    for (AnyWindowSlot* slot : allSlots()) {
        if (slot->role_ == role) slot->free();
    }
}

}  // namespace gridman
