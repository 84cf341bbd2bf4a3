#include "viewer/windows/main_frame.h"

#include <QDragEnterEvent>
#include <QMenuBar>
#include <QMimeData>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrinter>
#include <QScreen>

#include "about/product_support.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/placement.h"
#include "viewer/windows/about_dialog.h"
#include "viewer/windows/close_grids_dialog.h"
#include "viewer/windows/preferences_dialog.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int overviewTopic = 1000;

std::vector<std::string> filesOf(const QDropEvent& event) {
    std::vector<std::string> paths;
    for (const QUrl& url : event.mimeData()->urls()) {
        if (url.isLocalFile()) paths.push_back(toUtf8(url.toLocalFile()));
    }
    return paths;
}

}  // namespace

QEvent::Type LoadWorkspaceEvent::registeredType() {
    static const auto type = static_cast<Type>(registerEventType());
    return type;
}

CMainFrame::CMainFrame(CTsDoc& document) : document_(document), view_(new CTsView(document, this)) {
    setCentralWidget(view_);
    setAcceptDrops(true);
    setMinimumSize(360, 240);
    buildMenus();
    fillScreen();
    followDocument();
    connect(&document, &CTsDoc::changed, this, &CMainFrame::followDocument);
    connect(&view_->picture(), &ScenePicture::updated, this, &CMainFrame::shrinkToPicture);
}

CMainFrame::~CMainFrame() = default;

OpenOutcome CMainFrame::openFiles(const std::vector<std::string>& paths) {
    if (paths.empty() || document_.LoadingScene()) return OpenOutcome::Cancelled;
    const OpenOutcome outcome = document_.OnOpenDocument(paths.front(), std::span(paths).subspan(1));
    if (outcome == OpenOutcome::Failed && !platform::fileExists(paths.front())) removeRecentFile(paths.front());
    listRecentFiles();
    return outcome;
}

void CMainFrame::customEvent(QEvent* event) {
    if (event->type() != LoadWorkspaceEvent::registeredType() || document_.LoadingScene()) return;
    runReported([&] { document_.LoadWorkspace(static_cast<LoadWorkspaceEvent*>(event)->path); });
}

void CMainFrame::dragEnterEvent(QDragEnterEvent* event) {
    if (filesOf(*event).empty()) return;
    event->setDropAction(Qt::CopyAction);  // after a move the sender would delete the files
    event->accept();
}

void CMainFrame::dropEvent(QDropEvent* event) {
    event->setDropAction(Qt::CopyAction);
    event->accept();
    // The program from which they come waits until the drop returns.
    QTimer::singleShot(0, this, [this, paths = filesOf(*event)] { runReported([&] { openFiles(paths); }); });
}

void CMainFrame::buildMenus() {
    addAction(command("New", "&New", [this] { document_.OnNewDocument(); }, {Qt::CTRL | Qt::Key_N}));
    closeSome_ = command("Close", "C&lose...", [this] { CTsCloseGridsDlg(document_).showModal(this); });
    const auto withGrid = [this](QAction* action) { return needingGrid_.emplace_back(action); };

    QMenu* file = menuBar()->addMenu("&File");
    file->addActions({
        command("Open", "&Open...", [this] { OnFileOpen(); }, {Qt::CTRL | Qt::Key_O}),
        closeSome_,
        withGrid(command("CloseAll", "&Close All", [this] { document_.closeAll(); })),
        withGrid(command("Export", "&Export to bmp && tab...", [this] { view_->OnExportBmpTab(); })),
    });
    file->addSeparator();
    file->addActions({
        command("OpenWorkspace", "Open &Workspace...", [this] { document_.OnOpenWorkspace(); }),
        withGrid(command("SaveWorkspace", "&Save Workspace...", [this] { document_.OnSaveWorkspace(); })),
    });
    file->addSeparator();
    file->addActions({
        withGrid(command("Print", "&Print...", [this] { OnFilePrint(); }, {Qt::CTRL | Qt::Key_P})),
        command("PrintSetup", "P&rint Setup...", [this] { OnFilePrintSetup(); }),
    });
    file->addSeparator();
    recentFiles_ = file->addMenu("Recent &File");
    recentFiles_->setObjectName("RecentFiles");
    recentFiles_->setToolTipsVisible(true);
    file->addSeparator();
    file->addAction(command("Exit", "E&xit", [this] { close(); }));

    const auto editPreferences = [this] { CAppPropertiesDlg(document_.AppProperties).showModal(this); };
    menuBar()->addMenu("&View")->addActions({
        withGrid(command("SceneProperties", "&Scene Properties...", [this] { document_.OnSceneProperties(); })),
        command("Preferences", "&Preferences...", editPreferences),
    });

    const auto showHelp = [] { about::ShowHelpTopic(overviewTopic); };
    menuBar()->addMenu("&Help")->addActions({
        command("Help", "&Help Topics", showHelp, {Qt::Key_F1, Qt::SHIFT | Qt::Key_F1}),
        command("About", "&About Terrascope", [this] { CTSAboutDlg().showModal(this); }),
    });
}

QAction* CMainFrame::command(const char* name, const QString& text, std::function<void()> handler,
                             const QList<QKeySequence>& keys) {
    auto* action = new QAction(text, this);
    action->setObjectName(name);
    action->setShortcuts(keys);
    connect(action, &QAction::triggered, this, [handler = std::move(handler)] { runReported(handler); });
    return action;
}

void CMainFrame::listRecentFiles() {
    // One of them may be the entry whose handler is running.
    for (QAction* entry : recentFiles_->actions()) {
        recentFiles_->removeAction(entry);
        entry->deleteLater();
    }
    int number = 0;
    for (const std::string& path : recentFiles()) {
        const QString name = toQt(platform::fileNameOf(path)).replace("&", "&&");
        QAction* entry = command("Recent", QString("&%1 ").arg(++number) + name, [this, path] { openFiles({path}); });
        entry->setToolTip(toQt(path));
        recentFiles_->addAction(entry);
    }
    recentFiles_->setEnabled(number > 0);
}

void CMainFrame::followDocument() {
    const std::string title = document_.title();
    setWindowTitle(toQt(title.empty() ? "Terrascope" : title + " - Terrascope"));
    const std::size_t grids = document_.scene.Grids.size();
    closeSome_->setEnabled(grids >= 2);
    for (QAction* action : needingGrid_) action->setEnabled(grids >= 1);
    listRecentFiles();
}

void CMainFrame::fillScreen() {
    const QRect room = screen()->availableGeometry().marginsRemoved(frameAround(*this));
    setGeometry(room);
    const double scale = screen()->devicePixelRatio();
    const int height = room.height() - menuBar()->sizeHint().height();
    document_.fullScreenSize = {static_cast<int>(room.width() * scale), static_cast<int>(height * scale)};
}

void CMainFrame::shrinkToPicture() {
    const QSize picture = view_->pictureSize();
    if (picture.isEmpty() || std::exchange(fittedPicture_, picture) == picture || isMaximized()) return;
    resize(size().boundedTo(picture + size() - view_->size()));
}

void CMainFrame::OnFileOpen() {
    const std::vector<std::string> recent = recentFiles();
    openFiles(chooseFilesToOpen({.title = "Open",
                                 .filter = "Grid Files (*.grd)|*.grd;*.GRD|All Files (*.*)|*.*",
                                 .folder = recent.empty() ? "" : platform::folderOf(recent.front())}));
}

void CMainFrame::OnFilePrint() {
    printer().setDocName(toQt(document_.title()));
    QPrintDialog dialog(&printer(), this);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange, false);
    if (dialog.exec() == QDialog::Accepted) view_->OnPrint(printer());
}

void CMainFrame::OnFilePrintSetup() {
    QPageSetupDialog(&printer(), this).exec();
}

QPrinter& CMainFrame::printer() {
    if (!printer_) printer_ = std::make_unique<QPrinter>(QPrinter::HighResolution);
    return *printer_;
}

}  // namespace viewer
