#pragma once

#include <QComboBox>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/forms/cell_size_fields.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/forms/unit_fields.h"
#include "ui/frame/host/host_table.h"

namespace gridman LU_DOOR {

/// "Region to Grid": makes a grid whose cells hold a column of the regions that cover them. A column of numbers gives
/// a continuous grid, one of texts a classified grid.
class TRegiontoGrid : public ToolForm {
public:
    /// Offers these tables, of which there is at least one.
    explicit TRegiontoGrid(const QStringList& tables);

    void ComboBox1Click();   ///< another table
    void ComboBox2Change();  ///< another column
    void Edit1Change();      ///< another output name
    void Button3Click();     ///< Browse
    void Button1Click();     ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");          ///< source table
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");          ///< column
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< cell size
    QLabel* Label4 = control<QLabel>("Label4");                      ///< its unit
    ValueLabel* Panel10 = control<ValueLabel>("Panel10");            ///< dimensions
    ValueLabel* Panel11 = control<ValueLabel>("Panel11");            ///< file size
    QLineEdit* Edit3 = control<QLineEdit>("Edit3");                  ///< description
    QComboBox* ComboBox3 = control<QComboBox>("ComboBox3");          ///< unit of the values
    QLineEdit* Edit4 = control<QLineEdit>("Edit4");                  ///< the user's own unit
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");                  ///< output name
    QPushButton* Button3 = control<QPushButton>("Button3", "&Browse...");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    void FormShow() override { ComboBox1->setFocus(); }

private:
    void layOut();
    void LoadTableExtent();
    void LoadColumns();
    HostTable table() const;
    bool isTextColumn() const;
    /// How many each cell of a grid of the chosen column takes.
    int bytesPerCell() const;

    CellSizeFields cellSize_{DoubleEdit1, Panel10, Panel11};
    UnitFields unit_{ComboBox3, Edit4};
    bool isNamedByUser_ = false;
};

}  // namespace gridman
