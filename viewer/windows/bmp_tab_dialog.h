#pragma once

#include <QFileDialog>
#include <string>

namespace viewer {

/// Asks for the name of a picture and the raster table beside it, and before either of them is replaced. The table
/// of a grid is never replaced.
class CBmpTabDlg : public QFileDialog {
public:
    /// The name that is proposed comes from `documentPath`. Both may be empty.
    CBmpTabDlg(const std::string& documentPath, const std::string& folder, QWidget* parent = nullptr);

    std::string GetPathName() const;

    void done(int result) override;
};

}  // namespace viewer
