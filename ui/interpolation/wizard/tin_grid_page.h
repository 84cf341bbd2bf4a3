#pragma once

#include <QCheckBox>
#include <optional>
#include <string>

#include "platform/door.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/interpolation/wizard/method_page.h"

namespace gridman LU_DOOR {

constexpr const char* triFilter = "TRI Files (*.tri)|*.tri";

/// "TIN Interpolation": makes a grid of a network of triangles. The page never removes the network's file.
class TinGridPage : public GridPage {
public:
    explicit TinGridPage(TInterpolateWizard& wizard);

    /// Opens the page for the network that was just made of these points.
    void continueWith(const std::string& tinFile, const DataExtents& points, const QString& outputName);
    /// Lets the user choose a saved network, and opens the page for it.
    void openSavedNetwork();

    void NTIBitBtn6Click() { chooseSolution(true); }   ///< 5th order solution
    void NTIBitBtn7Click() { chooseSolution(false); }  ///< Linear solution
    void Button25Click();                              ///< Back
    void Button24Click();                              ///< Finish

    TDoubleEdit* DoubleEdit11 = realField("DoubleEdit11");     ///< cell size
    TDoubleEdit* DoubleEdit12 = realField("DoubleEdit12", 2);  ///< weight factor
    TDoubleEdit* DoubleEdit13 = realField("DoubleEdit13", 1);  ///< exponent
    TNTIBitBtn* NTIBitBtn6 = control<TNTIBitBtn>("NTIBitBtn6", "&5th order solution");
    TNTIBitBtn* NTIBitBtn7 = control<TNTIBitBtn>("NTIBitBtn7", "&Linear solution");
    QCheckBox* CheckBox2 = control<QCheckBox>("CheckBox2", "Create .&kvf from TIN");
    QLineEdit* Edit14 = control<QLineEdit>("Edit14");  ///< the output's name
    QPushButton* Button25 = backButton("Button25", [this] { Button25Click(); });
    QPushButton* Button24 = finishButton("Button24", [this] { Button24Click(); });

private:
    void setDefaults() override;
    /// A saved network comes without points.
    DataExtents inputExtents() const override { return isSavedNetwork_ ? data() : wizard.points.extents(); }
    GridDimensions dimensions(double cellSize) const override;
    void chooseSolution(bool isFifthOrder);
    /// Takes the file as the page's network. Nothing, after a message, when it is none.
    std::optional<DataExtents> load(const std::string& tinFile);
    static bool mayWriteInterchangeFiles(std::string kvfName);
    RunOutcome run(const std::string& output, const std::string& kvfName);

    std::string TinFileName;
    geometry::Box networkExtent_;
    bool isSavedNetwork_ = false;
    int preparedFor_ = 0;  ///< the revision of the points for which defaults were set; 0 for a saved network
};

}  // namespace gridman
