#pragma once

#include <QCheckBox>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Poly-to-Point": makes a table of points from the nodes of a table's lines and outlines.
class Tpoly2point : public ToolForm {
public:
    /// Offers these tables, of which there is at least one.
    explicit Tpoly2point(const QStringList& tables);

    void ListBox1Click();  ///< another table
    void Button1Click();   ///< OK

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< source table
    QCheckBox* CheckBox3 = control<QCheckBox>("CheckBox3", "Include &existing points");
    QCheckBox* CheckBox4 = control<QCheckBox>("CheckBox4", "&Lines");
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Polylines");
    QCheckBox* CheckBox2 = control<QCheckBox>("CheckBox2", "&Regions");
    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "Use &nodes only");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "&Set maximum");
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< distance between points
    QLabel* Panel1 = control<QLabel>("Panel1");                      ///< its unit
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");                  ///< output name
    QPushButton* Button4 = control<QPushButton>("Button4", "&Browse...");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    void FormShow() override { ListBox1->setFocus(); }

private:
    void layOut();
    std::string tableName() const;
};

}  // namespace gridman
