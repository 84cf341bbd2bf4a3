#pragma once

#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <string>

#include "platform/door.h"
#include "ui/analysis/reclass/new_class_tree.h"
#include "ui/analysis/reclass/regrouping.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Classified Grid Reclassification Tool": merges, renames and regroups the classes of a grid into a new one.
class TGRCReclass : public ToolForm {
public:
    /// For a classified grid.
    explicit TGRCReclass(const gridfile::GridHeader& grid);

    void Button3Click();       ///< assigns the selected original class
    void Button1Click();       ///< frees the selected entries of the list
    void Button5Click();       ///< Add
    void TreeView2DblClick();  ///< changes the selected new class or group
    void Button16Click();      ///< Delete
    void Button13Click();      ///< Verify
    void Button14Click();      ///< Reduce
    void Button9Click();       ///< Load
    void Button10Click();      ///< Save
    void Button11Click();      ///< OK

    LegendTree* TreeView1 = control<LegendTree>("TreeView1");      ///< the original classes
    NewClassTree* TreeView2 = control<NewClassTree>("TreeView2");  ///< the new ones
    QListWidget* ListBox1 = control<QListWidget>("ListBox1");      ///< what the selected new class holds
    QPushButton* Button3 = control<QPushButton>("Button3", "&>");
    QPushButton* Button1 = control<QPushButton>("Button1", "&<");
    QPushButton* Button5 = control<QPushButton>("Button5", "&Add...");
    QPushButton* Button16 = control<QPushButton>("Button16", "&Delete");
    QPushButton* Button13 = control<QPushButton>("Button13", "&Verify");
    QPushButton* Button14 = control<QPushButton>("Button14", "&Reduce");
    QPushButton* Button9 = control<QPushButton>("Button9", "&Load...");
    QPushButton* Button10 = control<QPushButton>("Button10", "&Save...");
    QLineEdit* Edit7 = control<QLineEdit>("Edit7");  ///< the output's name
    QPushButton* Button15 = control<QPushButton>("Button15", "&Browse...");
    QPushButton* Button11 = control<QPushButton>("Button11", "OK");
    QPushButton* Button12 = control<QPushButton>("Button12", "Cancel");

private:
    void layOut();
    void linkTrees();
    /// Selects a node of the new tree, or none, and lists what it holds.
    void select(QTreeWidgetItem* node);
    void showAssigned();
    void enableCommands();
    /// Whether every original class is held by a new one; those that are not are named to the user.
    bool checkAssigned();

    const gridfile::GridHeader& grid_;
    Regrouping regrouping_;
    std::string profilePath_;  ///< that was loaded or saved last
};

/// Shows the tool for a grid, or tells the user that it is not a classified one.
void regroupClasses(const gridfile::GridHeader& grid);

}  // namespace gridman
