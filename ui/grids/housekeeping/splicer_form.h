#pragma once

#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <vector>

#include "platform/door.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// "Grid Splicer": joins open grids into one. The first of the process list is the base grid, which gives the result
/// its cells and decides which others can join; it stays in its place.
class TGridSplicerForm : public ToolForm {
public:
    TGridSplicerForm();

    void ComboBox1Change();  ///< another base grid
    void Button2Click();     ///< Add
    void Button3Click();     ///< Add All
    void Button4Click();     ///< Remove
    void Button5Click();     ///< Remove All
    void ButtonOkClick();

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");    ///< the base grid
    ValueLabel* panel14 = control<ValueLabel>("panel14");      ///< its projection
    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< spliceable grids
    QPushButton* Button2 = control<QPushButton>("Button2", "&Add");
    QPushButton* Button3 = control<QPushButton>("Button3", "A&dd All");
    QPushButton* Button4 = control<QPushButton>("Button4", "&Remove");
    QPushButton* Button5 = control<QPushButton>("Button5", "R&emove All");
    QLabel* Label5 = control<QLabel>("Label5");                ///< the title of the process list
    QListWidget* ListBox2 = control<QListWidget>("ListBox2");  ///< the process list
    TNTIBitBtn* NTIBitBtn1 = control<TNTIBitBtn>("NTIBitBtn1", "&Stamp");
    TNTIBitBtn* NTIBitBtn2 = control<TNTIBitBtn>("NTIBitBtn2", "&Merge");
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");  ///< the rule for overlaps
    QLabel* Label1 = control<QLabel>("Label1");              ///< what the process does
    QLineEdit* EditFilename = control<QLineEdit>("EditFilename");
    QPushButton* ButtonBrowse = control<QPushButton>("ButtonBrowse", "&Browse...");
    QPushButton* ButtonOk = control<QPushButton>("ButtonOk", "OK");
    QPushButton* ButtonCancel = control<QPushButton>("ButtonCancel", "Cancel");

protected:
    void FormShow() override;

private:
    enum class Mode { Stamp, Merge };

    void layOut();
    void FillJoinableGrids();
    void setMode(Mode mode);
    void explainProcess();
    void addToProcess(const std::vector<GridHeader*>& grids);
    /// Moves an entry of the process list; nothing moves the first or gets above it.
    void moveEntry(int from, int to);
    void keepBaseGridFirst();
    void forget(const GridHeader* grid);
    void updateButtons();
};

}  // namespace gridman
