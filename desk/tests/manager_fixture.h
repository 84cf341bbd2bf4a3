// The real desk with the Grid Manager on it.
//
//     show(testgrids::makeGrid(folder.path("dem.tab"), ...));
//     user.willUse<QDialog>([](QDialog& form) { press(form, "OK"); });
//     command("ReProject1");
#pragma once

#include <QAction>
#include <QListWidget>

#include "desk/tests/desk_fixture.h"
#include "gridfile/tests/test_grids.h"

namespace desk {

/// The visible window with that caption; null when there is none.
inline QWidget* shownWindow(const QString& caption) {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->isVisible() && window->windowTitle() == caption) return window;
    }
    return nullptr;
}

/// The rows of a list or the top level of a tree, with "|" between the columns.
inline std::vector<std::string> rowsOf(const QAbstractItemView& list) {
    std::vector<std::string> rows;
    const QAbstractItemModel& model = *list.model();
    for (int row = 0; row < model.rowCount(); ++row) {
        QStringList cells;
        for (int column = 0; column < model.columnCount(); ++column)
            cells << model.index(row, column).data().toString();
        rows.push_back(cells.join('|').toStdString());
    }
    return rows;
}

class ManagedDesk : public StartedDesk {
protected:
    void SetUp() override {
        StartedDesk::SetUp();
        showActive(desk.window);
        desk.tools.call("callGridManager");
        manager_ = shownWindow("Grid Manager");
        ASSERT_TRUE(manager_);
    }

    QWidget& manager() const { return *manager_; }
    QListWidget& gridList() const { return controlOf<QListWidget>(manager(), "CheckNListBox1"); }

    /// Opens and maps a grid, makes it the current one and answers with its path.
    std::string show(const std::string& gridPath) const {
        host.openAndMap(gridfile::rasterTablePath(gridPath));
        gridList().setCurrentRow(gridList().count() - 1);
        return gridPath;
    }

    /// Chooses a button or menu item by its name in the table of commands.
    void command(const char* name) const {
        auto* action = manager().findChild<QAction*>(name);
        ASSERT_TRUE(action && action->isEnabled()) << name << " is missing or grey";
        action->trigger();
    }

    /// Boxes count from 1.
    void clickBox(int row, int box) const {
        const QRect place = gridList().visualItemRect(gridList().item(row));
        const int width = gridList().fontMetrics().height() + 6;
        QTest::mouseClick(gridList().viewport(), Qt::LeftButton, {}, {box * width - width / 2, place.center().y()});
    }

private:
    QWidget* manager_ = nullptr;
};

}  // namespace desk
