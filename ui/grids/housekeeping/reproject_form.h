#pragma once

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <optional>
#include <string>

#include "platform/door.h"
#include "spatial/records.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/cell_size_fields.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/projection_form.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// "Reproject Grid": writes a copy of a grid in another coordinate system.
class TReproject : public ToolForm {
public:
    /// For any of the open grids, or in gate mode for `gateGrid` alone.
    explicit TReproject(GridHeader* gateGrid = nullptr);

    void ComboBox1Change();  ///< another grid
    void Button5Click();     ///< Projection
    void Button2Click();     ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< the open grids
    ValueLabel* Panel6 = control<ValueLabel>("Panel6");      ///< the grid in gate mode
    ValueLabel* Panel5 = control<ValueLabel>("Panel5");      ///< old projection
    ValueLabel* Panel14 = control<ValueLabel>("Panel14");    ///< new projection
    QPushButton* Button5 = control<QPushButton>("Button5", "&Projection...");
    ValueLabel* Panel3 = control<ValueLabel>("Panel3");              ///< old cell size
    QLabel* Panel1 = control<QLabel>("Panel1");                      ///< its units
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< new cell size
    QLabel* Panel2 = control<QLabel>("Panel2");                      ///< its units
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");              ///< suggested range
    ValueLabel* Panel12 = control<ValueLabel>("Panel12");            ///< dimensions
    ValueLabel* Panel11 = control<ValueLabel>("Panel11");            ///< file size
    QLineEdit* Edit3 = control<QLineEdit>("Edit3");                  ///< the output table
    QPushButton* Button4 = control<QPushButton>("Button4", "&Browse...");
    QPushButton* Button2 = control<QPushButton>("Button2", "OK");
    QPushButton* Button3 = control<QPushButton>("Button3", "Cancel");

protected:
    void FormShow() override;

private:
    /// A projection that the library has found the grid to fit into.
    struct Target {
        std::string NewCoordSys;
        spatial::ReprojectParameters parameters;
    };

    void layOut();
    void RefreshGridInfo();
    void showTarget(const Target& target);
    /// As the field for the new cell size shows it.
    QString cellSizeText(double cellSize) const;

    GridChoice source_;
    CellSizeFields cellSize_{DoubleEdit1, Panel12, Panel11};
    TProjection chooser_;
    std::optional<Target> target_;
};

}  // namespace gridman
