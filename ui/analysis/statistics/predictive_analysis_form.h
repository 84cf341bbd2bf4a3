#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <optional>
#include <vector>

#include "engines/analysis/potfunc/luPotFunc.h"
#include "platform/ui/spreadsheet.h"
#include "ui/analysis/statistics/grid_selection.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Predictive Analysis": classifies the area of several grids after the examples that a table of regions gives.
class TPredictiveAnalysis : public ToolForm {
public:
    /// At least one continuous grid is open.
    TPredictiveAnalysis();

    void ComboBox1Change();   ///< another teaching table
    void RadioGroup1Click();  ///< another weighting
    void Button1Click();      ///< OK

    QLabel* Label4 = control<QLabel>("Label4", "Select grids to &analyse:");
    platform::ui::Spreadsheet* vaSpread1 = control<platform::ui::Spreadsheet>("vaSpread1");  ///< grids and weights
    TRadioGroup* RadioGroup1 =
        control<TRadioGroup>("RadioGroup1", "Weighting", QStringList{"&Statistical", "&User ", "N&one"}, 3);
    QLabel* Label2 = control<QLabel>("Label2", "&Teaching table:");
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< teaching table
    QLabel* Label3 = control<QLabel>("Label3", "&Class column:");
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");  ///< class column
    QLabel* Label11 = control<QLabel>("Label11", "File &name:");
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");  ///< the output's name
    QPushButton* Button31 = control<QPushButton>("Button31", "Bro&wse...");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button7 = control<QPushButton>("Button7", "Cancel");

protected:
    void FormShow() override;

private:
    struct WeightedGrids {
        GridSelection grids;
        std::vector<double> weights;
    };

    void layOut();
    void listGrids();
    potfunc::WeightingMode weighting() const { return potfunc::WeightingMode{RadioGroup1->ItemIndex()}; }
    /// The ticked grids with their weights. Nothing, after a message, when a weight is no number.
    std::optional<WeightedGrids> checkedGrids();

    /// The grids on offer, one for each row of the sheet.
    GridSelection listed_ = continuousOpenGrids();
};

}  // namespace gridman
