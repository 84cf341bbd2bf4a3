#pragma once

#include "platform/door.h"
#include "ui/interpolation/regions/region_pages.h"

namespace gridman LU_DOOR {

class TVoronoiWizard;

/// "Voronoi Options": the boundary, the style and the name of the table of regions.
class VoronoiOptionsPage : public HullPage {
public:
    explicit VoronoiOptionsPage(TVoronoiWizard& wizard);

    void Button1Click();  ///< Set Region Style
    void Button4Click();  ///< Finish

    /// How the regions are drawn: all 0, a plain outline, until the user has chosen one.
    tin::RegionStyle RegionStyle{};

    QPushButton* Button1 = button("Button1", "Set &Region Style...", [this] { Button1Click(); });
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< the output's name
    QPushButton* Button2 = control<QPushButton>("Button2", "Bro&wse...");
    QPushButton* Button4 = finishButton("Button4", [this] { Button4Click(); });

private:
    TVoronoiWizard& wizard_;
};

/// From a table of points to a table of their Voronoi regions, each with the row of its point.
class TVoronoiWizard : public WizardForm {
public:
    explicit TVoronoiWizard(const QStringList& tables);

    void ListBox1Click();  ///< another table
    void Button13Click();  ///< Next

    /// What `points` were read from.
    const PointChoice& choice() const { return choice_; }

    PointInput points;
    RegionTablePage* Panel1;
    VoronoiOptionsPage* Panel2;

protected:
    void FormShow() override;

private:
    PointChoice choice_;
};

}  // namespace gridman
