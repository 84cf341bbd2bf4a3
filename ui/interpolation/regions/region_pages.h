#pragma once

#include <QListWidget>
#include <QRadioButton>

#include "platform/door.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/interpolation/regions/voronoi_run.h"
#include "ui/interpolation/settings_page.h"

/// The two pages that the Voronoi wizard and the region area wizard are both made of.
namespace gridman LU_DOOR {

/// The table whose points get regions.
class RegionTablePage : public WizardPage {
public:
    /// `next` is called once a table is chosen.
    RegionTablePage(WizardForm& form, const char* name, QString caption, const QString& explanation,
                    const char* nextName, const Handler& next);

    void offerTables(const QStringList& tables);
    std::string tableName() const;

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< tables

private:
    QLabel* missing_ = hint({});  ///< why the table in front is not listed
};

/// Where the outer regions end: at a distance from the points, or at a region of the map.
class HullPage : public SettingsPage {
public:
    void RadioButton1Click();  ///< either kind of boundary

    TRadioGroup* RadioGroup1;  ///< smoothness
    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "&User defined");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "&Select region from map");
    TDoubleEdit* DoubleEdit1 = realField("DoubleEdit1", 1);  ///< width

protected:
    HullPage(WizardForm& form, const char* name, QString caption);

    /// The smoothness beside the card "Hull boundary width".
    QLayout* hullRow(const QString& widthCaption);
    void setDefaults() override;

    Hull hull() const;
    bool picksBoundary() const { return RadioButton2->isChecked(); }
};

}  // namespace gridman
