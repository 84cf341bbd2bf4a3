#pragma once

#include <QComboBox>
#include <QFileSystemModel>
#include <QListWidget>
#include <QPushButton>
#include <QTimer>
#include <QToolButton>
#include <QTreeView>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/manager/file_scan.h"

namespace gridman LU_DOOR {

/// "Open Grid": lists the raster tables of a folder that belong to grids, and has the host open and map the chosen.
class TGridFiles : public ToolForm {
public:
    TGridFiles();
    ~TGridFiles() override;

    /// Goes to a folder, whose grids are listed once the form is idle. Nothing happens when there is no such folder.
    void chooseFolder(const QString& path);
    const QString& folder() const { return folder_; }

    void ListBox1Click();  ///< the selection has changed
    void OkButtonClick();
    void NewFolderButtonClick();

    QComboBox* PTShellCombo1 =
        control<QComboBox>("PTShellCombo1");  ///< the folder and those above it; takes a typed one
    QToolButton* UpButton = control<QToolButton>("UpButton");
    QToolButton* DesktopButton = control<QToolButton>("DesktopButton");
    QToolButton* NewFolderButton = control<QToolButton>("NewFolderButton");
    QToolButton* TreeButton = control<QToolButton>("TreeButton");  ///< shows or hides the tree
    QTreeView* PTShellTree1 = control<QTreeView>("PTShellTree1");  ///< folders
    QListWidget* ListBox1 = control<QListWidget>("ListBox1");      ///< tables
    ValueLabel* Edit1 = control<ValueLabel>("Edit1");              ///< the selected names
    QComboBox* FileTypesCbx = control<QComboBox>("FileTypesCbx");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

protected:
    void FormShow() override;
    void FormClose() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    void setUpTree();
    void showFolderInCombo();
    QString typedFolder() const;
    void chooseTypedFolder();
    void takeTypedFolder();
    void scanFolder();
    std::vector<QListWidgetItem*> selectedTables() const;

    QFileSystemModel* folders_ = new QFileSystemModel(this);
    QLabel* emptyHint_ = nullptr;
    TFileScan FileScan1;
    QString firstFolder_;
    QString folder_;
    QTimer whenIdle_;
    bool isScanning_ = false;
    bool needsScan_ = false;
};

}  // namespace gridman
