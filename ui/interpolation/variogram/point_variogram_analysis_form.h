#pragma once

#include <QCheckBox>
#include <QListWidget>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Semi-Variogram Analysis": asks for a table of points and a column, and shows their variogram.
class TpointVariogramAnalysis : public ToolForm {
public:
    TpointVariogramAnalysis();

    /// Lists the tables with map objects, and says so when there are none.
    void FillTableList();
    void ListBox1Click();  ///< another table
    void Button4Click();   ///< OK

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< tables
    QListWidget* ListBox2 = control<QListWidget>("ListBox2");  ///< columns
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Ignore records containing zero");
    QPushButton* Button4 = control<QPushButton>("Button4", "OK");
    QPushButton* Button3 = control<QPushButton>("Button3", "Cancel");

protected:
    void FormShow() override;

private:
    QLabel* textColumns_ = hint({});  ///< names the columns that are not listed
    QLabel* missing_ = hint({});      ///< why the table in front is not listed
};

}  // namespace gridman
