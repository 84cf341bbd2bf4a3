#include "ui/interpolation/regions/region_pages.h"

#include <array>

#include "ui/frame/controls/name_list.h"
#include "ui/frame/forms/table_list.h"
#include "ui/interpolation/point_table_page.h"

namespace gridman {
namespace {

/// Coarse, medium, fine.
constexpr std::array smoothnessFactors{15.0, 8.0, 2.0};

}  // namespace

RegionTablePage::RegionTablePage(WizardForm& form, const char* name, QString caption, const QString& explanation,
                                 const char* nextName, const Handler& next)
    : WizardPage(form, name, std::move(caption)) {
    ListBox1->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    QPushButton* onwards = nextButton(nextName, [this, next] {
        tableName().empty() ? this->form.refuse("Please select a table", ListBox1) : next();
    });
    setContent(explanation, {grow(captioned("&Create from table: ", grow(ListBox1))), missing_},
               buttonRow({onwards, cancelButton()}));
}

void RegionTablePage::offerTables(const QStringList& tables) {
    setItems(*ListBox1, tables, proposedTable(tables, ObjectKind::Points));
    showMissing(*missing_, tables);
}

std::string RegionTablePage::tableName() const {
    return platform::ui::toUtf8(chosenIn(*ListBox1));
}

HullPage::HullPage(WizardForm& form, const char* name, QString caption)
    : SettingsPage(form, name, std::move(caption)),
      RadioGroup1(
          control<TRadioGroup>("RadioGroup1", "Boundary smoothness", QStringList{"&Coarse", "&Medium", "F&ine"}, 1)) {
    refuseUpTo(DoubleEdit1, 0, "Distance must be greater than 0");
    RadioButton1->setChecked(true);
    form.on(RadioButton1, &QRadioButton::toggled, [this] { RadioButton1Click(); });
}

QLayout* HullPage::hullRow(const QString& widthCaption) {
    QLayout* width = fields({{RadioButton1}, {widthCaption, distance(DoubleEdit1)}, {RadioButton2}});
    return row({RadioGroup1, grow(group("Hull boundary width", width))});
}

void HullPage::setDefaults() {
    propose(DoubleEdit1, data().spacing() / 2);
}

void HullPage::RadioButton1Click() {
    enableField(DoubleEdit1, !picksBoundary());
}

Hull HullPage::hull() const {
    return {DoubleEdit1->Value(), smoothnessFactors.at(RadioGroup1->ItemIndex())};
}

}  // namespace gridman
