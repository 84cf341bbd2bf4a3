#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/door.h"
#include "ui/interpolation/point_table_page.h"

namespace gridman LU_DOOR {

/// The table whose places stand in two columns, and the name of the table with points that is made of it.
class ColumnsToPointsPage : public PlacedTablePage {
public:
    ColumnsToPointsPage(WizardForm& form, const QStringList& tables);

    void ListBox1Click() override;
    void Button2Click();  ///< Finish

    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< the output's name
    QPushButton* Button1 = control<QPushButton>("Button1", "Bro&wse...");
    QPushButton* Button2 = finishButton("Button2", [this] { Button2Click(); });

private:
    PointInput points_{"There are no points to work on.", PointInput::Least::OnePoint};
};

/// "Columns to Points": makes map objects for the rows of a table without any, such as a CSV.
class TColumnsToPoints : public WizardForm {
public:
    explicit TColumnsToPoints(const QStringList& tables);

    ColumnsToPointsPage* TabSheet1;

protected:
    void FormShow() override { TabSheet1->open(); }
};

}  // namespace gridman
