#include "desk/windows/tool_controls.h"

#include <QMenu>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QToolButton>

#include "desk/windows/icons.h"
#include "platform/ui/placement.h"

namespace desk {
namespace {

/// The tools write a menu text as `caption\tshortcut/its forms on other machines`, with a plain backslash.
void setMenuText(QAction& action, const QString& text) {
    action.setText(text.section("\\t", 0, 0));
    const QString shortcut = text.section("\\t", 1).section('/', 0, 0);
    if (!shortcut.isEmpty()) action.setShortcut(QKeySequence(shortcut));
}

}  // namespace

ToolControls::ToolControls(QMainWindow& window, QToolBar& deskBar, Session& session, ToolSystem& tools, Runner run,
                           GridNamer gridName)
    : window_(window),
      session_(session),
      tools_(tools),
      run_(std::move(run)),
      gridName_(std::move(gridName)),
      pad_(window.addToolBar("Lumatra")) {
    pad_->setObjectName("LU");
    pad_->setAllowedAreas(Qt::TopToolBarArea);
    for (const ToolMenu& menu : toolMenus()) addMenu(menu.title, menu.tools);
    addMenu("&Help", helpTools());
    pad_->addSeparator();
    addMapTools(deskBar);

    connect(&tools, &ToolSystem::startedOrEnded, this, &ToolControls::refresh);
    connect(&session.controls, &Controls::changed, this, &ToolControls::refresh);
    connect(&session.controls, &Controls::padChanged, this, &ToolControls::placePad);
    connect(pad_, &QToolBar::topLevelChanged, this, &ToolControls::notePadPlace);
    connect(&tools, &ToolSystem::ending, this, &ToolControls::notePadPlace);
    refresh();
}

void ToolControls::addMenu(const QString& title, std::span<const MenuTool> items) {
    QMenu* menu = menus_.emplace_back(window_.menuBar()->addMenu(title));
    connect(menu, &QMenu::aboutToShow, this, &ToolControls::refresh);
    for (const MenuTool& item : items) {
        if (!item.caption) {
            menu->addSeparator();
            continue;
        }
        QAction* action = menu->addAction(item.caption);
        action->setObjectName(item.entry);
        connect(action, &QAction::triggered, this, [this, &item] { platform::ui::runReported([&] { run_(item); }); });
        menuItems_.emplace_back(action, &item);
        if (&item == &helpTools().front()) action->setShortcut(Qt::Key_F1);

        const bool interpolates = std::string_view(item.entry) == interpolateEntry;
        if (!interpolates && item.id != command::gridManager) continue;
        action->setIcon(iconOf(interpolates ? Sign::Interpolate : Sign::List));
        action->setIconText(interpolates ? "Interpolate" : "Grid Manager");
        if (interpolates) action->setShortcut(QKeySequence("Ctrl+I"));
        pad_->addAction(action);
        static_cast<QToolButton*>(pad_->widgetForAction(action))->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    }
}

void ToolControls::addMapTools(QToolBar& deskBar) {
    for (const MapTool& tool : mapTools()) {
        QAction* action = mapToolGroup_.addAction(iconOfMapTool(tool.id), tool.caption);
        action->setObjectName(tool.caption);
        action->setCheckable(true);
        action->setData(tool.id);
        action->setStatusTip(tool.hint);
        connect(action, &QAction::triggered, this, [this, &tool] { session_.controls.runCommand(tool.id); });
        (tool.entry ? pad_ : &deskBar)->addAction(action);
    }
}

void ToolControls::refresh() {
    for (const auto& [action, item] : menuItems_) refreshMenuItem(*action, *item);
    for (QMenu* menu : menus_) {
        const auto isItem = [](const QAction* action) { return action->isVisible() && !action->isSeparator(); };
        menu->menuAction()->setVisible(std::ranges::any_of(menu->actions(), isItem));
    }
    for (QAction* action : mapToolGroup_.actions()) {
        const MapTool& tool = *findMapTool(action->data().toInt());
        action->setVisible(!tool.entry || tools_.has(tool.entry));
        action->setEnabled(session_.controls.isEnabled(tool.id));
        action->setChecked(&tool == &session_.controls.activeTool());
    }
    pad_->setVisible(tools_.isStarted() && session_.controls.pad().isShown);
}

/// An item without a grid to work on stays enabled, so that it can say what it needs.
void ToolControls::refreshMenuItem(QAction& action, const MenuTool& item) {
    action.setVisible(tools_.offers(item));
    if (item.id != 0) setMenuText(action, platform::ui::toQt(session_.controls.menuText(item.id, item.caption)));
    if (!item.needsGrid()) return;
    // Behind a tab a menu shows its second column.
    const QString grid = gridName_(item.operand);
    action.setText(grid.isEmpty() ? item.caption : item.caption + ('\t' + grid));
}

/// A floating pad's place is given in inches from the corner of the main window.
void ToolControls::placePad() {
    if (isPlacingPad_) return;
    const QScopedValueRollback guard(isPlacingPad_, true);
    const PadPlace& place = session_.controls.pad();
    if (place.isFloating) {
        pad_->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
        pad_->move(window_.pos() + (QPointF(place.x, place.y) * pixelsPerInch).toPoint());
        refresh();  // Its size depends on which buttons it shows.
        pad_->adjustSize();
        return platform::ui::fitOnScreen(*pad_);
    }
    if (pad_->isWindow()) {
        pad_->setWindowFlags(Qt::Widget);
        window_.addToolBar(pad_);
    }
    refresh();
}

void ToolControls::notePadPlace() {
    if (isPlacingPad_) return;
    const QScopedValueRollback guard(isPlacingPad_, true);
    PadPlace place = session_.controls.pad();
    place.isFloating = pad_->isFloating();
    const QPointF inches = place.isFloating ? QPointF(pad_->pos() - window_.pos()) / pixelsPerInch : QPointF();
    place.x = inches.x();
    place.y = inches.y();
    session_.controls.setPad(place);
}

}  // namespace desk
