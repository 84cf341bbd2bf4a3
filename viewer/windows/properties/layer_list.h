#pragma once

#include <QTreeWidget>

#include "platform/ui/sorted_list.h"
#include "viewer/windows/properties/edited_document.h"
#include "viewer/windows/properties/number_field.h"

namespace viewer {

/// The scene's grids and drapes as they lie on each other, the topmost first. A check mark shows or hides a layer; a
/// click on a grid's height, or F2, edits it.
class LayerList : public platform::ui::SortedList<QTreeWidget> {
    Q_OBJECT

public:
    explicit LayerList(EditedDocument& document, QWidget* parent = nullptr);

    /// Lists the layers anew and selects one of them, or else the row of that number.
    void FillGridList(Layer selected, int otherwiseRow = 0);
    /// Fills the list anew when the grids have changed their order.
    void followScene();
    Layer GetSelectedLayer() const;

    QSize sizeHint() const override { return {300, 130}; }

signals:
    void layerSelected();
    /// The scene has changed.
    void applied();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void addRow(Layer layer);
    void SyncGridListChecks();
    void toggle(QTreeWidgetItem* item);
    void beginHeightEdit();
    void EndInPlaceEdit();

    EditedDocument& document_;
    CTsNumEditCtrl* HeightEditor;
    int HeightEditGrid = -1;
    std::vector<int> listedOrder_;
};

}  // namespace viewer
