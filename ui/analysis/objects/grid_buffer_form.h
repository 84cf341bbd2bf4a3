#pragma once

#include <QComboBox>
#include <QListWidget>
#include <QRadioButton>
#include <optional>

#include "platform/door.h"
#include "ui/analysis/objects/buffer_points.h"
#include "ui/frame/forms/cell_size_fields.h"
#include "ui/frame/forms/wizard_form.h"

namespace gridman LU_DOOR {

class TGridBuffer;

/// The first page of the buffer wizard: the table, and how densely its objects are turned into points.
class BufferTablePage : public WizardPage {
public:
    explicit BufferTablePage(TGridBuffer& wizard);

    void ListBox1Click();  ///< another table
    void Button6Click();   ///< Next

    BufferPoints::Choice choice() const;
    /// Whether the distance between points is still the one that the page proposed.
    bool leavesSpacingOpen() const { return RadioButton2->isChecked() && !isSpacingTyped_; }

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< source table
    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "Use n&odes only");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "Use &maximum distance");
    TDoubleEdit* DoubleEdit3 = control<TDoubleEdit>("DoubleEdit3");  ///< distance between points
    QLabel* Label7 = control<QLabel>("Label7");                      ///< its unit
    QPushButton* Button6 = nextButton("Button6", [this] { Button6Click(); });
    QPushButton* Button7 = control<QPushButton>("Button7", "Cancel");

private:
    TGridBuffer& wizard_;
    bool isSpacingTyped_ = false;
};

/// The second page: the cell size, how far the buffer reaches, and the grid's name.
class BufferGridPage : public WizardPage {
public:
    explicit BufferGridPage(TGridBuffer& wizard);

    /// Sets defaults and limits from the wizard's points.
    void setDefaults();

    void ComboBox2Change();  ///< another unit of the buffer distance
    void Button1Click();     ///< Finish

    TDoubleEdit* DoubleEdit2 = control<TDoubleEdit>("DoubleEdit2");  ///< cell size
    QLabel* Label4 = control<QLabel>("Label4");                      ///< its unit
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< buffer distance
    QLabel* Label5 = control<QLabel>("Label5");                      ///< its unit, or the caption of the list
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");          ///< its unit in longitude and latitude
    ValueLabel* Dimensions = control<ValueLabel>("Dimensions");
    ValueLabel* FileSize = control<ValueLabel>("FileSize");
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");  ///< description
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< output name
    QPushButton* Button3 = control<QPushButton>("Button3", "Bro&wse...");
    QPushButton* Button1 = finishButton("Button1", [this] { Button1Click(); });
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

private:
    void layOut();
    const BufferPoints& points() const;
    bool DoubleEdit2VerifyValue(double cellSize) const;  ///< whether that cell size is accepted
    /// The buffer distance as the engine takes it.
    double reach() const;

    TGridBuffer& wizard_;
    CellSizeFields cellSize_{DoubleEdit2, Dimensions, FileSize};
    int shownUnit_ = 0;
    /// The buffer distance as it was last typed or proposed. Other units are reckoned from it, so that nothing drifts.
    double givenDistance_ = 0;
    int givenUnit_ = 0;
};

/// "Grid Buffer": makes a grid of the distances to a table's objects.
class TGridBuffer : public WizardForm {
public:
    /// Offers these tables, of which there is at least one.
    explicit TGridBuffer(const QStringList& tables);

    /// The points of the last extraction that succeeded.
    std::optional<BufferPoints> points;

    BufferTablePage* TabSheet1 = new BufferTablePage(*this);
    BufferGridPage* TabSheet2 = new BufferGridPage(*this);

protected:
    void FormShow() override { TabSheet1->open(); }
};

}  // namespace gridman
