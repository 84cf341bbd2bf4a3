#include "ui/interpolation/extents_page.h"

#include "ui/frame/forms/place_label.h"

namespace gridman {

ExtentsPage::ExtentsPage(WizardForm& form, const char* name, QString caption)
    : WizardPage(form, name, std::move(caption)) {
    const auto withUnit = [this](ValueLabel* value) { return row({value, DistanceUnits.add(), stretch()}); };
    QGroupBox* places = group("Places", fields({
                                            {"X-min:", withUnit(XMin)},
                                            {"X-max:", withUnit(XMax)},
                                            {"Y-min:", withUnit(YMin)},
                                            {"Y-max:", withUnit(YMax)},
                                            {"Point density:", withUnit(PointDensity)},
                                        }));
    QGroupBox* values = group("Values", fields({
                                            {"Z-min:", ZMin, ValueUnits.add()},
                                            {"Z-max:", ZMax, ValueUnits.add()},
                                        }));
    setContent("Where the points lie. The point density is the mean distance between neighbouring points.",
               {row({grow(places), values})}, buttonRow({Button18}));
}

void ExtentsPage::present(const DataExtents& data) {
    showPlace(XMin, data.box.low.x, data.unitOfPlaces);
    showPlace(XMax, data.box.high.x, data.unitOfPlaces);
    showPlace(YMin, data.box.low.y, data.unitOfPlaces);
    showPlace(YMax, data.box.high.y, data.unitOfPlaces);
    showNumber(ZMin, data.zmin, data.zmax);
    showNumber(ZMax, data.zmax, data.zmin);
    showPlace(PointDensity, data.spacing(), data.unitOfPlaces);
    DistanceUnits.setText(data.distanceUnit);
    ValueUnits.setText(data.valueUnit);
    ReturnPage = form.currentPage();
    open(Button18);
}

void ExtentsPage::Button18Click() {
    ReturnPage->open();
}

bool ExtentsPage::closeQuery() {
    Button18Click();
    return false;
}

}  // namespace gridman
