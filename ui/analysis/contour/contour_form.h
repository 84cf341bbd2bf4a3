#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>
#include <optional>
#include <string>

#include "platform/door.h"
#include "ui/analysis/contour/borrowed_gradient.h"
#include "ui/analysis/contour/contour_preview.h"
#include "ui/analysis/contour/level_sheet.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// "Contour": turns a continuous grid into a table of lines or bands, or only edits a profile of levels.
class TContour2 : public ToolForm {
    LevelList levels_;  // before the controls that show it

public:
    /// For any of the open continuous grids, or in gate mode for the continuous `gateGrid` alone.
    explicit TContour2(GridHeader* gateGrid = nullptr);
    /// In profile mode: edits the levels of that file, without a grid.
    explicit TContour2(std::string profilePath);

    const LevelList& levels() const { return levels_; }
    /// In profile mode: the file that was loaded, or after OK the one that was saved.
    const std::string& profilePath() const { return profilePath_; }

    void ComboBox1Change();  ///< another grid
    void Button1Click();     ///< Insert
    void Button2Click();     ///< Delete
    void Button10Click();    ///< Intervals
    void Button7Click();     ///< Gradient
    void Button3Click();     ///< Load
    void Button4Click();     ///< Save As
    void Button5Click();     ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");      ///< the grid in gate mode
    TNTIBitBtn* NTIBitBtnPolyline = control<TNTIBitBtn>("NTIBitBtnPolyline", "&Polylines");
    TNTIBitBtn* NTIBitBtnRegion = control<TNTIBitBtn>("NTIBitBtnRegion", "&Regions");
    LevelSheet* vaSpread1 = control<LevelSheet>("vaSpread1", &levels_);  ///< the levels
    QLabel* AdviceLabel = hint({});
    ContourPreview* Preview = control<ContourPreview>("Preview", &levels_);
    QPushButton* Button1 = control<QPushButton>("Button1", "&Insert");
    QPushButton* Button2 = control<QPushButton>("Button2", "&Delete");
    QPushButton* Button10 = control<QPushButton>("Button10", "I&ntervals...");
    QPushButton* Button7 = control<QPushButton>("Button7", "Gr&adient...");
    QPushButton* Button3 = control<QPushButton>("Button3", "&Load...");
    QPushButton* Button4 = control<QPushButton>("Button4", "&Save As...");
    QCheckBox* CheckBox12 = control<QCheckBox>("CheckBox12", "Create &contours");
    QCheckBox* CheckBox11 = control<QCheckBox>("CheckBox11", "Create l&egend");
    QLineEdit* Edit7 = control<QLineEdit>("Edit7");  ///< the output's name
    QPushButton* Button8 = control<QPushButton>("Button8", "&Browse...");
    QPushButton* Button5 = control<QPushButton>("Button5", "OK");
    QPushButton* Button13 = control<QPushButton>("Button13", "Cancel");

protected:
    void FormShow() override;
    void FormHide() override;

private:
    TContour2(GridHeader* gateGrid, std::string profilePath);

    bool isProfileMode() const { return !profilePath_.empty(); }
    void layOut();
    void takeGrid(GridHeader* grid);
    void setMode(ContourMode mode);
    void showLevels();
    void showAdvice(const QString& refusal);
    bool loadProfile(const std::string& path);
    void saveProfile(const std::string& path);
    void createContours();

    GridChoice source_;
    std::string profilePath_;
    GridHeader* grid_ = nullptr;
    std::optional<BorrowedGradient> gradient_;
    ColourStops colours_;
};

}  // namespace gridman
