#include "platform/ui/placement.h"

#include <QApplication>
#include <QCursor>
#include <QMainWindow>
#include <QScreen>
#include <QSplitter>
#include <QWindow>
#include <algorithm>
#include <ranges>
#include <tuple>
#include <vector>

#include "platform/ui/app.h"

namespace platform::ui {
namespace {

/// Until the desktop has framed a first window.
constexpr QMargins likelyFrame{4, 36, 4, 4};

bool hasFrame(const QWidget& window) {
    const bool isBare = window.windowFlags() & (Qt::FramelessWindowHint | Qt::BypassWindowManagerHint);
    return !isBare && (window.windowType() == Qt::Window || window.windowType() == Qt::Dialog);
}

QMargins frameOfShown(const QWidget& window) {
    const QWindow* handle = window.isVisible() ? window.windowHandle() : nullptr;
    return handle ? handle->frameMargins() : QMargins();
}

QRect screenAround(const QRect& window) {
    const QScreen* screen = QGuiApplication::screenAt(window.center());
    return (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
}

QRect withFrame(const QWidget& window) {
    return window.geometry().marginsAdded(frameAround(window));
}

QRect onScreen(const QWidget& part) {
    return {part.mapToGlobal(QPoint()), part.size()};
}

qint64 areaOf(const QRect& rect) {
    return rect.isEmpty() ? 0 : qint64{rect.width()} * rect.height();
}

/// What `owner` shows: of a main window the part without bars and panels, which may stand in splitters too.
QRect contentOf(const QWidget* owner) {
    if (!owner || !owner->isVisible()) return QGuiApplication::primaryScreen()->availableGeometry();
    const auto* main = qobject_cast<const QMainWindow*>(owner->window());
    const QWidget* content = main && main->centralWidget() ? main->centralWidget() : owner->window();
    while (const auto* splitter = qobject_cast<const QSplitter*>(content)) {
        if (splitter->count() == 0) break;
        const auto parts = std::views::iota(0, splitter->count());
        content = splitter->widget(*std::ranges::max_element(
            parts, {}, [splitter](int part) { return areaOf(splitter->widget(part)->rect()); }));
    }
    return onScreen(*content);
}

std::vector<QRect> placesTaken(const QWidget& window, const QWidget* shown) {
    constexpr int aroundMouse = 60;
    std::vector<QRect> taken;
    if (shown) taken.push_back(onScreen(*shown));
    for (const QWidget* other : QApplication::topLevelWidgets()) {
        const bool isTool = other->isVisible() && hasFrame(*other) && other != &window && other != hostWindow();
        if (isTool) taken.push_back(withFrame(*other));
    }
    taken.push_back(QRect(QCursor::pos(), QSize(1, 1)).marginsAdded(QMargins() + aroundMouse));
    return taken;
}

QPoint cornerWithin(const QRect& room, QPoint corner, QSize size) {
    return {std::max(room.left(), std::min(corner.x(), room.right() + 1 - size.width())),
            std::max(room.top(), std::min(corner.y(), room.bottom() + 1 - size.height()))};
}

}  // namespace

QMargins frameAround(const QWidget& window) {
    if (!hasFrame(window)) return {};
    if (const QMargins own = frameOfShown(window); !own.isNull()) return own;
    for (const QWidget* other : QApplication::topLevelWidgets()) {
        if (!hasFrame(*other)) continue;
        if (const QMargins frame = frameOfShown(*other); !frame.isNull()) return frame;
    }
    return hasDisplay() ? likelyFrame : QMargins();
}

void centreOn(QWidget& window, const QWidget* owner) {
    const bool isOver = owner && owner->isVisible();
    const QRect area = isOver ? owner->window()->geometry() : QGuiApplication::primaryScreen()->availableGeometry();
    window.setGeometry(QRect(area.center() - window.rect().center(), window.size()));
    fitOnScreen(window);
}

void fitOnScreen(QWidget& window) {
    const QRect room = screenAround(window.geometry()).marginsRemoved(frameAround(window));
    QSize size = window.size();
    // The stand-in for a screen is small, and says nothing about the pictures that are made on it.
    if (hasDisplay()) size = size.boundedTo(room.size()).expandedTo(window.minimumSize());
    window.setGeometry(QRect(cornerWithin(room, window.geometry().topLeft(), size), size));
}

void standBeside(QWidget& window, const QWidget* owner, const QWidget* shown) {
    const QRect content = contentOf(owner);
    const QRect screen = screenAround(content);
    const QMargins frame = frameAround(window);
    const QSize size = window.size().grownBy(frame);
    const QPoint preferred = cornerWithin(screen, {content.right() + 1 - size.width(), content.top()}, size);

    // If anything is free, there is also a free place that touches a border of the screen or of what is there.
    const std::vector<QRect> taken = placesTaken(window, shown);
    std::vector<int> lefts{preferred.x(), content.left(), screen.left(), screen.right() + 1 - size.width()};
    std::vector<int> tops{preferred.y(), content.bottom() + 1 - size.height(), screen.top(),
                          screen.bottom() + 1 - size.height()};
    for (const QRect& each : taken) {
        lefts.insert(lefts.end(), {each.left() - size.width(), each.right() + 1});
        tops.insert(tops.end(), {each.top() - size.height(), each.bottom() + 1});
    }
    const auto cost = [&](const QRect& place) {
        qint64 hidden = 0;
        for (const QRect& each : taken) hidden += areaOf(each & place);
        return std::tuple(hidden, areaOf(place) - areaOf(place & content),
                          (place.topLeft() - preferred).manhattanLength());
    };
    QRect best(preferred, size);
    for (const int left : lefts) {
        for (const int top : tops) {
            const QRect place(cornerWithin(screen, {left, top}, size), size);
            if (cost(place) < cost(best)) best = place;
        }
    }
    window.setGeometry(best.marginsRemoved(frame));
    fitOnScreen(window);
}

}  // namespace platform::ui
