#pragma once

#include <QComboBox>
#include <QFileSystemModel>
#include <QListWidget>
#include <QPushButton>
#include <QTreeView>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Convert Grid to Version 2.0": converts one older grid file under a new name, or several into another folder. It
/// stays open for the next ones until the user cancels.
class TConvertGRD : public ToolForm {
public:
    TConvertGRD();

    void PTShellTree1Change();  ///< another folder
    void PTShellList1Click();   ///< other files
    void Button2Click();        ///< OK

    QTreeView* PTShellTree1 = control<QTreeView>("PTShellTree1");      ///< folders
    QListWidget* PTShellList1 = control<QListWidget>("PTShellList1");  ///< the grid files of the chosen one
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");            ///< the unit of the values
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");                    ///< the output table of a single file
    QPushButton* Button1 = control<QPushButton>("Button1", "&Browse...");
    QPushButton* Button2 = control<QPushButton>("Button2", "OK");
    QPushButton* Button3 = control<QPushButton>("Button3", "Cancel");

protected:
    void FormShow() override;

private:
    void layOut();
    /// The folder that is selected in the tree, ending with "/"; empty while there is none.
    std::string chosenFolder() const;
    /// The files that are selected, in the order of the list.
    std::vector<std::string> selectedFiles() const;
    void convertOne(const std::string& input);
    void convertSeveral(const std::vector<std::string>& inputs);

    QFileSystemModel* folders_ = new QFileSystemModel(this);
};

}  // namespace gridman
