#pragma once

#include <QComboBox>
#include <vector>

#include "platform/door.h"
#include "ui/interpolation/modelling/curve_picture.h"
#include "ui/interpolation/modelling/modelling_wizard.h"

namespace gridman LU_DOOR {

/// "Location Profiler Decay Curves": the two curves, and a picture of the one whose list was entered last.
class CurvesPage : public WizardPage {
public:
    explicit CurvesPage(TModellingWizard& wizard);

    interp::ProfileCurve chosenCurve(CurveKind kind) const;

    void ComboBox5Enter();  ///< shows the search radius's curve
    void ComboBox6Enter();  ///< shows the exclusion radius's curve
    void Button12Click();   ///< Close
    bool closeQuery() override;

    QComboBox* ComboBox5 = control<QComboBox>("ComboBox5");                        ///< towards the search radius
    QComboBox* ComboBox6 = control<QComboBox>("ComboBox6");                        ///< towards the exclusion radius
    CurvePicture* Image1 = control<CurvePicture>("Image1", CurveKind::Search);     ///< the curve of ComboBox5
    CurvePicture* Image2 = control<CurvePicture>("Image2", CurveKind::Exclusion);  ///< the curve of ComboBox6
    QPushButton* Button12 = nextButton("Button12", [this] { Button12Click(); }, "&Close");

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void offer(QComboBox* list, const std::vector<DecayCurve>& curves);
    void showCurve(CurveKind kind);

    TModellingWizard& wizard_;
    std::vector<DecayCurve> searchCurves_ = availableCurves(CurveKind::Search);
    std::vector<DecayCurve> exclusionCurves_ = availableCurves(CurveKind::Exclusion);
};

}  // namespace gridman
