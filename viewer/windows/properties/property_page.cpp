/*
 * Carries edits between a page's controls and the scene. Fields made by `numberField` are kept in
 * a list, over which the page checks for refused or changed values. A settled field leads to
 * `ApplyPendingNow`, which hands over to the derived page's `ApplyChanges` and `LoadValues` and
 * then announces `applied`.
 */
#include "viewer/windows/properties/property_page.h"

#include <algorithm>

#include "platform/ui/app.h"
#include "platform/ui/scroll_page.h"

namespace viewer {

using namespace platform::ui;

CTsPropertyPageBase::CTsPropertyPageBase(EditedDocument& document, int helpTopic)
    : document_(document), scene_(document.scene) {
    setHelpTopic(this, helpTopic);
}

bool CTsPropertyPageBase::OnKillActive() {
    // `ApplyPendingNow` is silent about a refused field, so the check with its message comes
    // first.
    if (!CheckAllNumericFields()) return false;
    ApplyPendingNow();
    return true;
}

void CTsPropertyPageBase::ApplyPendingNow() {
    if (HasPendingChanges() && !hasRefusedField()) apply();
}

bool CTsPropertyPageBase::hasRefusedField() const {
    return std::ranges::any_of(fields_, [](const auto* field) { return field->isEnabled() && !field->isValid(); });
}

bool CTsPropertyPageBase::CheckAllNumericFields() {
    // `all_of` stops at the first failure, so the user gets one message rather than a row of them.
    // Disabled fields are passed over.
    return std::ranges::all_of(fields_, [](CTsNumEditCtrl* field) { return !field->isEnabled() || field->commit(); });
}

bool CTsPropertyPageBase::HasPendingChanges() const {
    return std::ranges::any_of(fields_, &CTsNumEditCtrl::isModified);
}

void CTsPropertyPageBase::apply() {
    ApplyChanges();
    // Reading back shows what the scene now holds. It also has to clear the fields' modified
    // flags, or the same changes would stay pending.
    LoadValues();
    emit applied();
}

CTsNumEditCtrl* CTsPropertyPageBase::numberField(const char* name, double minimum, double maximum,
                                                 CTsNumEditCtrl::Spin spin) {
    auto* field = control<CTsNumEditCtrl>(name);
    field->setRange(minimum, maximum);
    field->setDecimals(document_.AppProperties.Precision);
    field->setSpin(spin);
    connect(field, &CTsNumEditCtrl::typed, this, &CTsPropertyPageBase::typed);
    connect(field, &CTsNumEditCtrl::settled, this, &CTsPropertyPageBase::ApplyPendingNow);
    return fields_.emplace_back(field);
}

CTsNumEditCtrl* CTsPropertyPageBase::placeField(const char* name, double minimum, double maximum) {
    CTsNumEditCtrl* field = numberField(name, minimum, maximum);
    // Replaces the decimals that `numberField` has just set.
    field->setDecimals(decimalsOfPlaces());
    return field;
}

int CTsPropertyPageBase::decimalsOfPlaces() const {
    const CTsGrid* master = scene_.master();
    return coordinateDecimals(master ? master->CoordSys : "", document_.AppProperties.Precision);
}

void CTsPropertyPageBase::onClick(QAbstractButton* button, std::function<void()> handler) {
    connect(button, &QAbstractButton::clicked, this, [handler = std::move(handler)] { runReported(handler); });
}

void CTsPropertyPageBase::setContent(LayoutItem content) {
    // The stretch takes the spare height, so the content stays at the top.
    setLayout(column({new ScrollPage(column({content, stretch()}))}));
}

}  // namespace viewer
