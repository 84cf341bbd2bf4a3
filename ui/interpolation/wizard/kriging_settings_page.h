#pragma once

#include <QCheckBox>
#include <QRadioButton>
#include <QSpinBox>
#include <array>
#include <utility>

#include "engines/geostat/support/kriging_parameters.h"
#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"

namespace gridman LU_DOOR {

struct KrigingSettings {
    /// 1 for each `geostat::TrendTerm` that is used.
    using Trend = std::array<int, geostat::TrendTermCount>;

    geostat::KrigingType method = geostat::OrdinaryKriging;
    double mean = 0;  ///< for simple kriging
    bool usesBlocks = false;
    int xBlock = 1;
    int yBlock = 1;
    Trend trend = {1, 1, 0, 0, 0};  ///< for universal kriging

    Trend usedTrend() const { return method == geostat::UniversalKriging ? trend : Trend{}; }

    bool operator==(const KrigingSettings&) const = default;
};

/// "Kriging: Set Model Parameters": a small dialog within the wizard, which leads back to the kriging grid page.
class KrigingSettingsPage : public WizardPage {
public:
    explicit KrigingSettingsPage(TInterpolateWizard& wizard);

    KrigingSettings settings() const;
    /// Proposes the mean of the wizard's points, unless it has done so for these very points.
    void followPoints();

    /// Opens the page and remembers the settings, for a cancel.
    void TabSheet14Show();
    void Button65Click();   ///< OK
    void CheckBox5Click();  ///< Use block kriging
    bool closeQuery() override;

    QRadioButton* RadioButton8 = control<QRadioButton>("RadioButton8", "&Ordinary kriging");
    QRadioButton* RadioButton5 = control<QRadioButton>("RadioButton5", "&Simple kriging");
    QRadioButton* RadioButton9 = control<QRadioButton>("RadioButton9", "&Universal kriging");
    TDoubleEdit* DoubleEdit26 = control<TDoubleEdit>("DoubleEdit26");  ///< mean
    QCheckBox* CheckBox5 = control<QCheckBox>("CheckBox5", "Use &block kriging");
    QSpinBox* SpinEdit6 = control<QSpinBox>("SpinEdit6");  ///< X block
    QSpinBox* SpinEdit7 = control<QSpinBox>("SpinEdit7");  ///< Y block
    QPushButton* Button65 = nextButton("Button65", [this] { Button65Click(); }, "OK");

private:
    struct TrendTerm {
        QCheckBox* box;
        QLabel* formula;
    };

    TrendTerm trendTerm(const char* name, const QString& caption, const QString& formula);
    void layOut();
    void showSettings(const KrigingSettings& settings);
    /// Enables what the chosen method uses, and has the grid page name it.
    void showMethod();

    TInterpolateWizard& wizard_;
    const std::array<TrendTerm, geostat::TrendTermCount> trend_{
        trendTerm("CheckBox7", "&A10", "a10 * X +"),          trendTerm("CheckBox8", "A&01", "a01 * Y +"),
        trendTerm("CheckBox9", "A&11", "a11 * XY +"),         trendTerm("CheckBox11", "A&20", "a20 * (X * X) + "),
        trendTerm("CheckBox12", "A02(&  )", "a02 * (Y * Y)"),
    };
    QGroupBox* trendCard_ = nullptr;
    KrigingSettings SavedKrigingSettings;
    std::pair<int, double> meanProposedFor_;  ///< the revision of the values, and their mean
};

}  // namespace gridman
