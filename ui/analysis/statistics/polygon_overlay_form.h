#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <QStackedWidget>

#include "ui/analysis/statistics/overlay_run.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Polygon Overlay": shares a column of one table's regions out among the regions of another, by area.
class TpolygonOverlay : public ToolForm {
public:
    /// `updateTables` names at least one table.
    explicit TpolygonOverlay(const QStringList& updateTables);

    void ComboBox1Change();   ///< another update table
    void RadioGroup1Click();  ///< an existing or a new column
    void ListBox1Click();     ///< another data table
    void ListBox2Click();     ///< another data column
    void Button4Click();      ///< Advise
    void Button2Click();      ///< OK

    QLabel* Label8 = control<QLabel>("Label8", "Table to &update:");
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< the table to update
    TRadioGroup* RadioGroup1 =
        control<TRadioGroup>("RadioGroup1", "Update Column", QStringList{"&Existing Column", "&New Column"}, 2);
    QLabel* Label5 = control<QLabel>("Label5", "C&olumn:");
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");  ///< an existing column
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");          ///< the name of a new one, in the same place
    QLabel* Label1 = control<QLabel>("Label1", "&Data Table:");
    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< the data table
    QLabel* Label2 = control<QLabel>("Label2", "Data &Column:");
    QListWidget* ListBox2 = control<QListWidget>("ListBox2");  ///< the data column
    QLabel* Label4 = control<QLabel>("Label4", "Cell &size:");
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< cell size
    QLabel* Label3 = control<QLabel>("Label3", "m");                 ///< its unit
    QPushButton* Button4 = control<QPushButton>("Button4", "&Advise");
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "Create &problem table");
    QPushButton* Button2 = control<QPushButton>("Button2", "OK");
    QPushButton* Button3 = control<QPushButton>("Button3", "Cancel");

private:
    void layOut();
    /// Lists the data table's columns of numbers; false when it has none.
    bool listDataColumns();
    /// Proposes the existing column that is called like the data column, else a new one. What the user has chosen for
    /// this table stays.
    void proposeColumn();
    bool addsColumn() const { return RadioGroup1->ItemIndex() == 1; }
    OverlayJob job() const;

    // The checks of the user's choices. Each has told the user why when it answers false.
    bool acceptsColumnName();
    bool acceptsUpdateTable();
    bool acceptsData();

    /// Does the work, for a table in longitude and latitude in a projected copy. False when it was not done.
    bool fillColumn() const;

    QStackedWidget* columnPlace_ = new QStackedWidget(this);
    bool columnIsUsers_ = false;
    /// The size of the extent of the update table's objects.
    double width_ = 0;
    double height_ = 0;
};

}  // namespace gridman
