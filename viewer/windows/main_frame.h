#pragma once

#include <QEvent>
#include <QMainWindow>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "viewer/windows/document.h"
#include "viewer/windows/view.h"

class QPrinter;

namespace viewer {

/// The message "Load Terrascope Workspace", with which a component inside the program has the frame load one.
struct LoadWorkspaceEvent : QEvent {
    explicit LoadWorkspaceEvent(std::string workspace) : QEvent(registeredType()), path(std::move(workspace)) {}
    static Type registeredType();

    std::string path;
};

/// The program's window: the menus around the view. At first it fills the screen.
class CMainFrame : public QMainWindow {
public:
    explicit CMainFrame(CTsDoc& document);
    ~CMainFrame() override;

    CTsView& view() { return *view_; }

    /// Opens files: the first replaces the scene and the others join it.
    OpenOutcome openFiles(const std::vector<std::string>& paths);

protected:
    void customEvent(QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void buildMenus();
    QAction* command(const char* name, const QString& text, std::function<void()> handler,
                     const QList<QKeySequence>& keys = {});
    void listRecentFiles();
    void followDocument();
    void fillScreen();
    void shrinkToPicture();

    void OnFileOpen();
    void OnFilePrint();
    void OnFilePrintSetup();
    QPrinter& printer();

    CTsDoc& document_;
    CTsView* view_;
    QAction* closeSome_ = nullptr;
    QList<QAction*> needingGrid_;
    QMenu* recentFiles_ = nullptr;
    QSize fittedPicture_;
    std::unique_ptr<QPrinter> printer_;  ///< made when it is needed, since looking for printers takes time
};

}  // namespace viewer
