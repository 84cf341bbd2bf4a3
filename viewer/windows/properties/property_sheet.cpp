/*
 * Runs the modal window in which pages, preview and layer list work on one scene. Typing starts a
 * timer that applies the active page's edits; a page that has applied something makes the list
 * follow and the preview redraw. The layer list in turn decides which layer the grids page shows
 * and which buttons work. A snapshot taken at the start lets Cancel put the settings back.
 * `activePage_` must be set before a handler runs, as most use it unchecked.
 */
#include "viewer/windows/properties/property_sheet.h"

#include <QKeyEvent>
#include <QShortcut>
#include <algorithm>

#include "about/product_support.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "viewer/windows/properties/grid_extents_dialog.h"
#include "viewer/windows/properties/lighting_page.h"
#include "viewer/windows/properties/viewing_page.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int sheetTopic = 1528;

}  // namespace

void CMyBtn::mouseReleaseEvent(QMouseEvent* event) {
    // Worked out before the base class handles the release, since that may run the click handler.
    const bool isOutside = event->button() == Qt::LeftButton && !hitButton(event->pos());
    QPushButton::mouseReleaseEvent(event);
    if (isOutside && onReleasedOutside) onReleasedOutside();
}

CTsPropertySheetBase::CTsPropertySheetBase(EditedDocument& document)
    : Form("3D Viewer: Scene Properties", sheetTopic),
      Preview(control<CTsPreviewWnd>("Preview", document)),
      GridList(control<LayerList>("GridList", document)),
      document_(document),
      snapshot_(document.scene),
      gridsPage_(new CTsGridPropertiesPropertyPage(document)) {
    addPage(new CTsViewingPropertyPage(document), "Viewing");
    addPage(new CTsSurfaceAndLightingPropertyPage(document), "Surface and Lighting");
    addPage(gridsPage_, "Loaded Grids");
    layOut();

    previewTimer_.setSingleShot(true);
    previewTimer_.setInterval(document.AppProperties.RefreshDelay);
    on(&previewTimer_, &QTimer::timeout, [this] { activePage_->ApplyPendingNow(); });
    // Connected after the pages are added, since adding the first tab already changes the current
    // one; `turnPage` is called below instead.
    on(Pages, &QTabWidget::currentChanged, [this] { turnPage(); });
    for (const auto& [key, pages] : {std::pair{QKeySequence::NextChild, 1}, {QKeySequence::PreviousChild, -1}}) {
        on(new QShortcut(key, this), &QShortcut::activated, [this, pages] {
            // Adding the count keeps the sum from going negative: with three pages, back from 0
            // gives (0 + 3 - 1) % 3 = 2, and on from 2 gives 6 % 3 = 0.
            Pages->setCurrentIndex((Pages->currentIndex() + Pages->count() + pages) % Pages->count());
        });
    }
    on(GridList, &LayerList::layerSelected, [this] { showSelectedLayer(); });
    on(GridList, &LayerList::applied, [this] { Preview->update(); });
    bind(LoadButton, [this] { OnLoad(); });
    bind(UnloadButton, [this] { OnUnload(); });
    bind(ExtentsButton, [this] { OnGridExtents(); });
    on(HelpButton, &QPushButton::clicked, [] { about::ShowHelpTopic(sheetTopic); });
    bindOk(OkButton, [this] { activePage_->ApplyPendingNow(); });
    bindCancel(CancelButton);
    // Letting go outside the button does not cancel, so the sheet stays open and a refused field
    // has to be reported now.
    CancelButton->onReleasedOutside = [this] { activePage_->CheckAllNumericFields(); };

    // Makes the first page active; the handlers can use `activePage_` from here on.
    turnPage();
    GridList->FillGridList({0});
    OkButton->setFocus();
}

bool CTsPropertySheetBase::DoModal() {
    const bool isConfirmed = showModal() == ModalResult::Ok;
    // A field applies its text when it loses the focus, which must not happen after the settings are back.
    if (focusWidget()) focusWidget()->clearFocus();
    // A late timeout could otherwise write typed values over the restored settings.
    previewTimer_.stop();
    if (!isConfirmed) snapshot_.restore(document_.scene);
    return isConfirmed;
}

void CTsPropertySheetBase::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1) {
        about::ShowHelpTopic(sheetTopic);
    } else {
        Form::keyPressEvent(event);
    }
}

void CTsPropertySheetBase::addPage(CTsPropertyPageBase* page, const QString& caption) {
    Pages->addTab(page, caption);
    // A restart at each edit puts the timeout off, so the scene is redrawn after a pause in typing
    // and not for each key.
    on(page, &CTsPropertyPageBase::typed, [this] { previewTimer_.start(); });
    on(page, &CTsPropertyPageBase::applied, [this] {
        GridList->followScene();
        Preview->update();
    });
}

void CTsPropertySheetBase::layOut() {
    const CTsProperties& scene = document_.scene.Properties;
    // The frame gets the aspect once and keeps this shape while the sheet is open.
    auto* picture = new PreviewFrame(Preview, scene.BitmapAspect);
    Pages->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    Pages->setUsesScrollButtons(false);
    QLayout* layers = column({grow(picture, 3), grow(captioned("Grid List: (&1)", GridList)),
                              row({stretch(), ExtentsButton, UnloadButton, LoadButton})});
    layers->setContentsMargins(6, 0, 0, 0);
    setContent(column({grow(row({Pages, grow(layers)})), buttonRow({OkButton, CancelButton}, {HelpButton})}));
}

/// A page with a field that is refused cannot be left.
void CTsPropertySheetBase::turnPage() {
    auto* wanted = static_cast<CTsPropertyPageBase*>(Pages->currentWidget());
    // Also ends the nested call that `setCurrentWidget` sets off below when it turns back to the
    // active page.
    if (wanted == activePage_) return;
    if (activePage_ && activePage_->hasRefusedField()) {
        // The page must show again before the check, which puts the focus into the refused field.
        Pages->setCurrentWidget(activePage_);
        activePage_->CheckAllNumericFields();
        return;
    }
    // Pending edits go into the scene before the next page reads it in `OnSetActive`.
    if (activePage_) activePage_->ApplyPendingNow();
    activePage_ = wanted;
    activePage_->OnSetActive();
    nameGridsPage();
}

void CTsPropertySheetBase::showSelectedLayer() {
    gridsPage_->showLayer(GridList->GetSelectedLayer());
    nameGridsPage();
    UpdateLayerButtons();
}

/// While it shows, the page goes by the name of its grid.
void CTsPropertySheetBase::nameGridsPage() {
    constexpr int widest = 150;
    const CTsGrid* grid = document_.scene.GetGrid(GridList->GetSelectedLayer().grid);
    const QString name = grid && activePage_ == gridsPage_ ? toQt(grid->GetFileTitle()) : "Loaded Grids";
    // An ampersand in a tab's text marks a shortcut key, so those in a file name are doubled. This
    // comes after the shortening, which would otherwise measure the doubled signs and could cut a
    // pair apart.
    Pages->setTabText(Pages->indexOf(gridsPage_),
                      fontMetrics().elidedText(name, Qt::ElideMiddle, widest).replace("&", "&&"));
}

void CTsPropertySheetBase::UpdateLayerButtons() {
    const Layer layer = GridList->GetSelectedLayer();
    // Grids and drapes can both be unloaded, while the extents are for grids.
    UnloadButton->setEnabled(layer.grid >= 0);
    ExtentsButton->setEnabled(layer.isGrid());
    ExtentsButton->setToolTip(layer.isGrid() ? "" : "Select a grid in the list first");
}

void CTsPropertySheetBase::OnLoad() {
    activePage_->ApplyPendingNow();  // so that the timer has nothing to do during the load
    const Layer selected = GridList->GetSelectedLayer();
    CTsGrid* grid = document_.scene.GetGrid(selected.grid);
    // The dialog opens in the folder of the selected grid, or else of the master grid.
    const CTsGrid* beside = grid ? grid : document_.scene.master();
    const QString grids = "Grid Files (*.grd)|*.grd;*.GRD";
    // Drape files are offered only while a grid is selected, because a drape is loaded onto that
    // grid.
    const std::vector<std::string> paths =
        chooseFilesToOpen({.title = grid ? "Load Grid File or Drape File" : "Load Grid File",
                           .filter = grid ? grids + "|Drape Files (*.drp)|*.drp;*.DRP" : grids,
                           .folder = beside ? platform::folderOf(beside->GridFileName) : ""});
    for (const std::string& path : paths) {
        if (platform::hasExtension(paths.front(), ".grd")) document_.LoadGridFile(path);
        if (platform::hasExtension(paths.front(), ".drp") && grid) document_.LoadDrape(path, *grid);
        // Refilled after each file, so that the earlier ones are already listed if a later one
        // fails.
        GridList->FillGridList(selected);
        Preview->update();
    }
}

void CTsPropertySheetBase::OnUnload() {
    activePage_->ApplyPendingNow();
    const Layer layer = GridList->GetSelectedLayer();
    if (layer == Layer{0}) {
        messageBox({.text = "The master grid cannot be unloaded."});
        return;
    }
    // Noted while the layer is still listed: after row 3 goes, row 2 is selected, and row 0 stays
    // 0.
    const int rowBefore = std::max(GridList->currentIndex().row() - 1, 0);
    // Without this, Cancel would try to restore the settings of a layer that is gone.
    snapshot_.forget(layer);
    document_.unload(layer);
    GridList->FillGridList({}, rowBefore);
    Preview->update();
}

void CTsPropertySheetBase::OnGridExtents() {
    const CTsGrid* grid = document_.scene.GetGrid(GridList->GetSelectedLayer().grid);
    if (grid) CTsGridExtentsDialog(*grid, document_.AppProperties.Precision).showModal(this);
}

}  // namespace viewer
