#pragma once

#include <QRadioButton>
#include <vector>

#include "platform/door.h"
#include "ui/interpolation/extents_page.h"
#include "ui/interpolation/points/event_pages.h"

namespace gridman LU_DOOR {

class TKernelSmoothing;

/// "Kernel Smoothing": which points count for a cell, and how their weight falls with the distance.
class KernelPage : public EventGridPage {
public:
    explicit KernelPage(TKernelSmoothing& owner);

    void RadioButton1Click();  ///< either way to search
    void Button72Click();      ///< Extents
    void Button73Click();      ///< Back
    void Button74Click();      ///< Finish

    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "In-&radius search");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "Closest &points");
    TDoubleEdit* DoubleEdit31 = integerField("DoubleEdit31", 1);  ///< fewest points in the radius
    TDoubleEdit* DoubleEdit32 = integerField("DoubleEdit32");     ///< closest points
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");       ///< kernel
    TDoubleEdit* DoubleEdit30 = realField("DoubleEdit30");        ///< adaptive exponent
    QCheckBox* CheckBox16 = control<QCheckBox>("CheckBox16", "Calculate b&ias grid");
    QCheckBox* CheckBox15 = control<QCheckBox>("CheckBox15", "Calculate &variance grid");
    QPushButton* Button72 = button("Button72", "&Extents...", [this] { Button72Click(); });
    QPushButton* Button73 = backButton("Button73", [this] { Button73Click(); });
    QPushButton* Button74 = finishButton("Button74", [this] { Button74Click(); });

private:
    void layOut();
    void setDefaults() override;
    /// The tables of the variance and the bias, as far as they are wanted.
    std::vector<std::string> companionsOf(const std::string& output) const;

    TKernelSmoothing& owner_;
};

/// A grid of the kernel density of points, and perhaps grids of its variance and its bias.
class TKernelSmoothing : public WizardForm {
public:
    explicit TKernelSmoothing(const QStringList& tables);

    EventTablePage* Table;
    KernelPage* Parameters;
    ExtentsPage* Extents;

protected:
    void FormShow() override;
};

}  // namespace gridman
