#pragma once

#include <QListWidget>
#include <QPushButton>

#include "platform/ui/form.h"
#include "viewer/windows/document.h"

namespace viewer {

/// Takes grids other than the master out of the scene.
class CTsCloseGridsDlg : public platform::ui::Form {
public:
    explicit CTsCloseGridsDlg(CTsDoc& document);

    QListWidget* GridList = control<QListWidget>("GridList");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    void OnInitDialog();
    void OnOK();

    CTsDoc& document_;
};

}  // namespace viewer
