#pragma once

#include <QMainWindow>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "viewer/windows/document.h"
#include "viewer/windows/view.h"

class QPrinter;

namespace viewer {

/// The program's window: the menus around the view. At first it fills the screen.
class CMainFrame : public QMainWindow {
public:
    explicit CMainFrame(CTsDoc& document);
    ~CMainFrame() override;

    CTsView& view() { return *view_; }

    /// The first file replaces the scene and the others join it. False when the first was not opened.
    bool openFiles(const std::vector<std::string>& paths);

protected:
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
    QAction* closeAll_ = nullptr;
    QAction* print_ = nullptr;
    QMenu* recentFiles_ = nullptr;
    QSize fittedPicture_;
    std::unique_ptr<QPrinter> printer_;  ///< made when it is needed, since looking for printers takes time
};

}  // namespace viewer
