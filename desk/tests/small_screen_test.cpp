/*
 * Opens the windows of the tool catalogue one after another and checks that each can be used on a
 * small screen. The test calls the tools with tables, grids and a selection at hand; an event
 * filter on the application catches each dialog as it is shown, measures it once its layout is
 * done, and closes it, so that a call waiting for its dialog can return. Titles are gathered in a
 * set, by which the test finally knows that windows did come up. The filter must be in place
 * before the first tool is called.
 */
#include <QRegularExpression>
#include <QScrollArea>
#include <QScrollBar>
#include <QStackedWidget>
#include <set>

#include "desk/session/tool_catalogue.h"
#include "desk/tests/manager_fixture.h"

namespace desk {
namespace {

namespace made = tabrix::samples;

/// Looks at every window that comes up as a screen of 1366 x 768 at 150 percent would show it, and closes it.
class SmallScreen : public QObject {
public:
    // On the application, the filter gets to see the events of all its objects. Messages are
    // answered with their default button, as one that waited for a user would stop the test.
    SmallScreen() {
        qApp->installEventFilter(this);
        platform::ui::answerMessagesWith(
            [](const platform::ui::Message& message) { return platform::ui::resultOf(message.defaultButton); });
    }
    // The answers are set for the whole program, so they must not outlast this object. Qt removes
    // the event filter by itself.
    ~SmallScreen() override { platform::ui::answerMessagesWith({}); }

    std::set<std::string> seen;

protected:
    // At the Show event the layout is not yet settled, so the look waits for the next turn of the
    // event loop. The window may be gone by then, which the QPointer tells. A dialog can decline
    // to be rejected; hiding it ends its loop all the same. Returning false lets the event go on
    // to the window.
    bool eventFilter(QObject* watched, QEvent* event) override {
        const QPointer<QDialog> window = event->type() == QEvent::Show ? qobject_cast<QDialog*>(watched) : nullptr;
        if (window) {
            QTimer::singleShot(0, this, [this, window] {
                if (window && window->isVisible()) look(*window);
                if (window && window->isVisible()) window->reject();
                if (window && window->isVisible()) window->hide();
            });
        }
        return false;
    }

private:
    void look(QDialog& window) {
        // 1366 x 768 at 150 percent is about 910 x 512, and the rest goes to the frame and title.
        constexpr QSize room(906, 480);  // without a frame and its title
        const std::string title = window.windowTitle().toStdString();
        seen.insert(title);
        // Has to come before the resizing, as it checks the size the window came up with.
        expectRoomInWizard(window);
        // Only ever shrinks: 700 x 500 becomes 700 x 480, and a smaller window stays as it is. One
        // whose minimum size is larger refuses, which the check below notices.
        window.resize(window.size().boundedTo(room));
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        EXPECT_EQ(window.size(), window.size().boundedTo(room)) << title;
        savePicture(window, "small-" + window.windowTitle().replace(QRegularExpression("[^A-Za-z0-9]+"), "-"));
        expectButtonsWithin(window, title);
        platform::ui::expectKeysOfTheirOwn(window, title);
        for (QStackedWidget* pages : window.findChildren<QStackedWidget*>()) {
            if (!pages->isVisible()) continue;
            // Turning the pages must not set off what the window does when a user turns them.
            const QSignalBlocker quiet(pages);
            const int shown = pages->currentIndex();
            for (int page = 0; page < pages->count(); ++page) {
                pages->setCurrentIndex(page);
                QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
                const std::string where = title + ", page " + std::to_string(page + 1);
                expectButtonsWithin(window, where);
                platform::ui::expectKeysOfTheirOwn(window, where);
            }
            pages->setCurrentIndex(shown);
        }
    }

    /// On a larger screen all wizards have one size, in which no page scrolls.
    static void expectRoomInWizard(const QDialog& window) {
        // A window without such a direct child is no wizard and may have any size.
        auto* pages = window.findChild<QStackedWidget*>("PageControl1", Qt::FindDirectChildrenOnly);
        if (!pages) return;
        EXPECT_EQ(window.size(), QSize(700, 500)) << window.windowTitle().toStdString();
        const QSignalBlocker quiet(pages);
        const int shown = pages->currentIndex();
        for (int page = 0; page < pages->count(); ++page) {
            pages->setCurrentIndex(page);
            QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
            for (const QScrollArea* area : pages->currentWidget()->findChildren<QScrollArea*>()) {
                // A maximum of 0 means that the whole page is in view.
                EXPECT_EQ(area->verticalScrollBar()->maximum(), 0)
                    << window.windowTitle().toStdString() << ", page " << page + 1;
            }
        }
        pages->setCurrentIndex(shown);
    }

    static void expectButtonsWithin(const QDialog& window, const std::string& where) {
        for (const QPushButton* button : window.findChildren<QPushButton*>()) {
            // A button in a scrolled area can be brought into view, so it may lie outside; hidden
            // ones are looked at when their page is turned up.
            if (!button->isVisible() || isScrolled(*button)) continue;
            const QRect place(button->mapTo(&window, QPoint()), button->size());
            EXPECT_TRUE(window.rect().contains(place)) << where << ": " << button->text().toStdString();
        }
    }

    static bool isScrolled(const QWidget& widget) {
        for (const QWidget* around = widget.parentWidget(); around; around = around->parentWidget()) {
            if (qobject_cast<const QAbstractScrollArea*>(around)) return true;
        }
        return false;
    }
};

TEST_F(ManagedDesk, EveryWindowOfTheCatalogueFitsASmallScreen) {
    // Takes the fixture's user out of the way, leaving the windows to the SmallScreen below.
    qApp->removeEventFilter(&user);
    const std::string wells =
        made::writePointTable(folder.path("wells.tab"), {{0, 0, 1}, {900, 0, 2}, {0, 900, 3}, {400, 500, 5}});
    const std::string lots = made::writeShapeTable(folder.path("lots.tab"),
                                                   {{made::Shape::region({made::rectangleRing(100, 100, 500, 800)})},
                                                    {made::Shape::polyline({{{100, 100}, {400, 700}, {700, 800}}})}});
    const testgrids::GridOptions metres{.cellSize = 300};
    const std::string dem =
        show(testgrids::makeGrid(folder.path("dem.tab"), {{1, 2, 3}, {3, 4, 5}, {5, 6, 9}}, metres));
    const std::string cover = show(testgrids::makeClassGrid(folder.path("cover.tab"), {{1, 2}, {2, 1}}, {"A", "B"}));
    open(wells);
    open(lots);

    SmallScreen screen;
    // Tools that work on a grid get its path, the one with classes where they ask for it; the
    // others rely on the selection.
    const auto call = [&](const MenuTool& tool) {
        const bool isForClasses = tool.operand == Operand::ClassifiedGrid;
        tool.needsGrid() || tool.operand == Operand::IgnoredPath
            ? desk.tools.call(tool.entry, isForClasses ? cover : dem)
            : desk.tools.call(tool.entry);
        // Gives the delayed look its turn for windows that do not hold up the call.
        QTest::qWait(0);
    };
    // A point, a region and a polyline, since a tool may depend on the kind of object selected.
    for (const std::string selection : {"wells Where rowid = 4", "lots Where rowid = 1", "lots Where rowid = 2"}) {
        run("Select * From " + selection);
        for (const ToolMenu& menu : toolMenus()) {
            for (const MenuTool& tool : menu.tools) {
                if (!tool.entry || tool.needsProfile() || std::string_view(tool.entry) == "call3DViewGateMode")
                    continue;
                call(tool);
            }
        }
    }
    // Without this the test would also pass if no window had come up.
    EXPECT_GT(screen.seen.size(), 35U);
    EXPECT_TRUE(screen.seen.contains("Viewshed"));
}

}  // namespace
}  // namespace desk
