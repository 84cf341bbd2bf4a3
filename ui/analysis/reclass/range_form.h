#pragma once

#include <QComboBox>
#include <QPushButton>
#include <string>

#include "platform/door.h"
#include "ui/analysis/reclass/range_sheet.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Numeric Grid Reclassification Tool": gives each cell of a continuous grid the class, or the new value, of the range
/// that holds it; or only edits a profile of such ranges.
class Treclass2 : public ToolForm {
    ClassRanges ranges_;  // before the sheet that shows it

public:
    /// For any of the open continuous grids, or in gate mode for the continuous `gateGrid` alone.
    explicit Treclass2(GridHeader* gateGrid = nullptr);
    /// In profile mode: edits the ranges of that file, without a grid.
    explicit Treclass2(std::string profilePath);

    void ComboBox1Change();  ///< another grid; the ranges stay
    void Button1Click();     ///< Insert
    void Button2Click();     ///< Delete
    void Button7Click();     ///< Intervals
    void Button3Click();     ///< Load
    void Button4Click();     ///< Save
    void Button5Click();     ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");      ///< the grid in gate mode
    TNTIBitBtn* NTIBitBtn1 = control<TNTIBitBtn>("NTIBitBtn1", "&Numeric");
    TNTIBitBtn* NTIBitBtn2 = control<TNTIBitBtn>("NTIBitBtn2", "&Classified");
    RangeSheet* vaSpread1 = control<RangeSheet>("vaSpread1", &ranges_);  ///< the ranges
    QLabel* AdviceLabel = hint({});
    QPushButton* Button1 = control<QPushButton>("Button1", "&Insert");
    QPushButton* Button2 = control<QPushButton>("Button2", "&Delete");
    QPushButton* Button7 = control<QPushButton>("Button7", "Inter&vals...");
    QPushButton* Button3 = control<QPushButton>("Button3", "&Load...");
    QPushButton* Button4 = control<QPushButton>("Button4", "&Save...");
    QLineEdit* Edit7 = control<QLineEdit>("Edit7");  ///< the output's name
    QPushButton* Button8 = control<QPushButton>("Button8", "Bro&wse...");
    QPushButton* Button5 = control<QPushButton>("Button5", "OK");
    QPushButton* Button6 = control<QPushButton>("Button6", "Cancel");

protected:
    void FormShow() override;

private:
    Treclass2(GridHeader* gateGrid, std::string profilePath);

    bool isProfileMode() const { return !profilePath_.empty(); }
    /// The grid to reclassify; null in profile mode.
    const GridHeader* grid() const { return isProfileMode() ? nullptr : source_.grid(); }
    ColourStops colours() const;

    void layOut();
    void setOutput(gridfile::GridType output);
    void showRanges();
    void showAdvice(const QString& refusal);
    bool loadProfile(const std::string& path);

    GridChoice source_;
    std::string profilePath_;
    ColourStops profileColours_;
};

}  // namespace gridman
