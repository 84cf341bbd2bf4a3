#include "ui/interpolation/modelling/curves_page.h"

#include <QEvent>
#include <algorithm>

#include "ui/interpolation/modelling/location_page.h"

namespace gridman {

CurvesPage::CurvesPage(TModellingWizard& wizard)
    : WizardPage(wizard, "TabSheet6", "Location Profiler Decay Curves"), wizard_(wizard) {
    offer(ComboBox5, searchCurves_);
    offer(ComboBox6, exclusionCurves_);
    setContent("A site counts the less the nearer it lies to the search radius, and to the exclusion radius if any.",
               {
                   fields({
                       {"Decay &approaching search radius:", ComboBox5},
                       {"Decay approaching &exclusion radius:", ComboBox6},
                   }),
                   grow(Image1),
                   grow(Image2),
               },
               buttonRow({Button12}));
    form.on(ComboBox5, &QComboBox::currentIndexChanged, [this] { ComboBox5Enter(); });
    form.on(ComboBox6, &QComboBox::currentIndexChanged, [this] { ComboBox6Enter(); });
    ComboBox5Enter();
}

void CurvesPage::offer(QComboBox* list, const std::vector<DecayCurve>& curves) {
    for (const DecayCurve& curve : curves) list->addItem(curve.name);
    list->setCurrentIndex(std::min(1, list->count() - 1));
    list->installEventFilter(this);
}

interp::ProfileCurve CurvesPage::chosenCurve(CurveKind kind) const {
    return kind == CurveKind::Search ? searchCurves_.at(ComboBox5->currentIndex()).shape
                                     : exclusionCurves_.at(ComboBox6->currentIndex()).shape;
}

bool CurvesPage::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusIn) watched == ComboBox5 ? ComboBox5Enter() : ComboBox6Enter();
    return WizardPage::eventFilter(watched, event);
}

void CurvesPage::ComboBox5Enter() {
    showCurve(CurveKind::Search);
}

void CurvesPage::ComboBox6Enter() {
    showCurve(CurveKind::Exclusion);
}

void CurvesPage::showCurve(CurveKind kind) {
    const bool isSearch = kind == CurveKind::Search;
    (isSearch ? Image2 : Image1)->hide();
    CurvePicture* picture = isSearch ? Image1 : Image2;
    picture->setCurve(chosenCurve(kind));
    picture->show();
}

void CurvesPage::Button12Click() {
    wizard_.TabSheet5->open();
}

bool CurvesPage::closeQuery() {
    Button12Click();
    return false;
}

}  // namespace gridman
