#pragma once

#include "platform/door.h"
#include "ui/interpolation/modelling/huff_run.h"
#include "ui/interpolation/modelling/site_page.h"

namespace gridman LU_DOOR {

/// "Huff Model": the trade area of one site, or of whichever is strongest at each cell.
class HuffPage : public SitePage {
public:
    explicit HuffPage(TModellingWizard& wizard);

    void Button8Click();  ///< Finish

    TDoubleEdit* DoubleEdit4 = realField("DoubleEdit4", 1);  ///< cell size
    TDoubleEdit* DoubleEdit5 = realField("DoubleEdit5", 1);  ///< display radius
    TDoubleEdit* DoubleEdit6 = realField("DoubleEdit6", 2);  ///< decay coefficient
    TDoubleEdit* DoubleEdit7 = realField("DoubleEdit7", 1);  ///< attractiveness coefficient
    QComboBox* ComboBox7 = control<QComboBox>("ComboBox7");  ///< unit of the radius
    ValueLabel* Panel2 = control<ValueLabel>("Panel2");      ///< the same when there is no choice
    ValueLabel* Panel20 = control<ValueLabel>("Panel20");    ///< dimensions
    ValueLabel* Panel21 = control<ValueLabel>("Panel21");    ///< file size
    TNTIBitBtn* NTIBitBtn6 = control<TNTIBitBtn>("NTIBitBtn6", "&Crow fly (straight line)");
    TNTIBitBtn* NTIBitBtn7 = control<TNTIBitBtn>("NTIBitBtn7", "&Manhattan (orthogonal)");
    QLineEdit* Edit9 = control<QLineEdit>("Edit9");  ///< the output's name
    QPushButton* Button10 = control<QPushButton>("Button10", "Bro&wse...");
    QPushButton* Button8 = finishButton("Button8", [this] { Button8Click(); });

private:
    void setDefaults() override;
    HuffRun chosenRun(const std::string& output) const;
};

}  // namespace gridman
