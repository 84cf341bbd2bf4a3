#pragma once

#include "platform/door.h"
#include "ui/interpolation/regions/region_pages.h"

namespace gridman LU_DOOR {

class TPointDensity;

/// "Region Area: Settings": the boundary, and the name of the new column.
class RegionAreaPage : public HullPage {
public:
    explicit RegionAreaPage(TPointDensity& wizard);

    void Button2Click();  ///< Finish

    QLineEdit* Edit1 = control<QLineEdit>("Edit1", "PointDensity");  ///< the new column's name
    QPushButton* Button2 = finishButton("Button2", [this] { Button2Click(); });

private:
    void setDefaults() override;
    /// The name as the column will have it, which is also written back. Nothing after telling the user why not.
    std::optional<std::string> columnName(const std::string& table);

    TPointDensity& wizard_;
    QLabel* areaUnit_ = new QLabel(this);
};

/// Gives every point of a table the area of its Voronoi region, in a new column of that table.
class TPointDensity : public WizardForm {
public:
    explicit TPointDensity(const QStringList& tables);

    void Button4Click();  ///< Next

    PointInput points;
    RegionTablePage* TabSheet1;
    RegionAreaPage* TabSheet2;

protected:
    void FormShow() override;
};

}  // namespace gridman
