#pragma once

#include <QLineEdit>
#include <optional>
#include <string_view>

#include "platform/door.h"
#include "ui/host/controls/double_edit.h"
#include "ui/host/controls/radio_group.h"
#include "ui/host/forms/cell_size_fields.h"
#include "ui/host/forms/field_limits.h"
#include "ui/interpolation/unit_labels.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"

namespace gridman LU_DOOR {

/// A page with settings of one interpolation method.
class MethodPage : public WizardPage {
public:
    /// Opens the page with the defaults and limits that suit these points.
    void prepare(const DataExtents& points);

protected:
    MethodPage(TInterpolateWizard& wizard, const char* name, QString caption);

    /// `prepare` without opening the page.
    void setData(const DataExtents& points);
    /// Sets the fields from `data()`.
    virtual void setDefaults() = 0;
    const DataExtents& data() const { return data_; }
    /// For "Extents...": the points as the user gave them, before any were merged.
    virtual DataExtents inputExtents() const { return wizard.points.extents(); }

    /// A label for behind a field that holds a distance.
    QLabel* distanceUnit() { return distanceUnits_.add(); }
    /// A number field at the width that all have, with its unit behind it.
    static QLayout* number(QWidget* field, const QString& unit = {});
    QLayout* distance(TDoubleEdit* field);

    TDoubleEdit* realField(const char* name, double value = 0);
    TDoubleEdit* integerField(const char* name, int value = 0);
    QLineEdit* fileNameField(const char* name);
    QPushButton* extentsButton(const char* name, const QString& caption = "&Extents...");
    QPushButton* backToTableButton();

    /// The folder for outputs, the name of the value column and `suffix`.
    QString proposedName(std::string_view suffix) const;

    TInterpolateWizard& wizard;

private:
    DataExtents data_;
    UnitLabels distanceUnits_;
};

/// The last page of a method: it has the cell size and the name of the grid, and shows how large that will be.
class GridPage : public MethodPage {
public:
    ValueLabel* Dimensions = control<ValueLabel>("Dimensions");
    ValueLabel* FileSize = control<ValueLabel>("FileSize");

protected:
    using MethodPage::MethodPage;

    /// Of the grid that the engine will make with this cell size.
    virtual GridDimensions dimensions(double cellSize) const = 0;
    /// False after telling the user why not.
    virtual bool acceptsCellSize(double cellSize) const;
    /// Comes before the estimate is shown anew.
    virtual void cellSizeChanged() {}

    /// The card "Grid", which makes `cellSize` the page's cell size.
    QGroupBox* gridGroup(const QString& cellSizeCaption, TDoubleEdit* cellSize, QLineEdit* output,
                         const char* browseName);

    /// Gives the cell size this default and the limits that follow from `data()`.
    void proposeCellSize(double cellSize, const QString& nameInMessages = "Cell Size");
    void showEstimate() { fields_->showEstimate(); }

private:
    TDoubleEdit* cellSize_ = nullptr;
    std::optional<CellSizeFields> fields_;
};

}  // namespace gridman
