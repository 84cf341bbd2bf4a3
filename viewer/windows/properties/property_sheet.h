#pragma once

#include <QPushButton>
#include <QTabWidget>
#include <QTimer>

#include "platform/ui/form.h"
#include "viewer/windows/properties/edited_document.h"
#include "viewer/windows/properties/grids_page.h"
#include "viewer/windows/properties/layer_list.h"
#include "viewer/windows/properties/preview_window.h"

namespace viewer {

/// A button that also tells when the user pressed it, but let go somewhere else.
class CMyBtn : public QPushButton {
public:
    using QPushButton::QPushButton;

    std::function<void()> onReleasedOutside;

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
};

/// The one window in which the user edits the scene: three pages beside a live preview and the list of layers.
/// Changes go into the scene while it is open. The scene must have a grid.
class CTsPropertySheetBase : public platform::ui::Form {
public:
    explicit CTsPropertySheetBase(EditedDocument& document);

    /// Shows the sheet. False after Cancel, which puts all settings back. Layers that were loaded or unloaded stay so.
    bool DoModal();

    QTabWidget* Pages = control<QTabWidget>("Pages");
    CTsPreviewWnd* Preview;
    LayerList* GridList;
    QPushButton* ExtentsButton = control<QPushButton>("ExtentsButton", "Grid &Extents");
    QPushButton* UnloadButton = control<QPushButton>("UnloadButton", "&Unload...");
    QPushButton* LoadButton = control<QPushButton>("LoadButton", "&Load...");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    CMyBtn* CancelButton = control<CMyBtn>("CancelButton", "Cancel");
    QPushButton* HelpButton = control<QPushButton>("HelpButton", "&Help");

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void addPage(CTsPropertyPageBase* page, const QString& caption);
    void layOut();
    void turnPage();
    void showSelectedLayer();
    void nameGridsPage();
    void UpdateLayerButtons();

    void OnLoad();
    void OnUnload();
    void OnGridExtents();

    EditedDocument& document_;
    SceneSnapshot snapshot_;
    CTsGridPropertiesPropertyPage* gridsPage_;
    CTsPropertyPageBase* activePage_ = nullptr;
    QTimer previewTimer_;  ///< runs from the last key that was typed
};

}  // namespace viewer
