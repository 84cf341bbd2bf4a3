#include "ui/interpolation/wizard/start_page.h"

#include <array>

#include "ui/interpolation/wizard/table_page.h"

namespace gridman {
namespace {

struct Offer {
    InterpolationMethod method;
    const char* caption;
    const char* description;
    const char* more = nullptr;
};

constexpr std::array<Offer, 6> offers{{
    {InterpolationMethod::Triangulation, "&Triangulation with smoothing",
     "A triangular mesh using each data point for the triangle vertices is created. Cell values are then calculated "
     "based on the three data points that make up the triangle in which the cell falls."},
    {InterpolationMethod::InverseDistance, "&Inverse distance weighting",
     "Grid cell values are calculated from data points within a specified search radius. Points are weighted so that "
     "those found closer to the cell have more influence than ones farther away."},
    {InterpolationMethod::SimpleNaturalNeighbour, "&Natural Neighbour",
     "This area stealing method creates natural neighbourhood regions for each data point and each grid cell.",
     "Cell values are derived using a point-weighting system based on the area of overlap of the grid cells natural "
     "neighbourhood region and the regions of surrounding data points."},
    {InterpolationMethod::Rectangular, "&Rectangular (Bilinear) ",
     "Grid cell values are calculated from the closest data point found in each of the four quadrants around the "
     "cell. For best results, data points must be regularly spaced in a linear pattern."},
    {InterpolationMethod::Kriging, "&Kriging",
     "Grid cell values are calculated from data points within a specified search radius. These points are weighted "
     "based on distance and geographic orientation to the cell using a semivariogram to determine directional trends."},
    {InterpolationMethod::CustomEstimation, "&Custom Point Estimation",
     "Grid cell values are calculated from data points within a specified search radius using a user-defined math "
     "operation. Math operations include sum, minimum, maximum, average, count and median."},
}};

constexpr int advancedVariant = 1;

QStringList captions() {
    QStringList all;
    for (const Offer& offer : offers) all << offer.caption;
    return all;
}

}  // namespace

StartPage::StartPage(TInterpolateWizard& wizard)
    : WizardPage(wizard, "TabSheet1", "Select Interpolation Method"),
      RadioGroup10(control<TRadioGroup>("RadioGroup10", "Method", captions(), 1)),
      wizard_(wizard) {
    Memo1->setTextFormat(Qt::PlainText);
    Memo1->setWordWrap(true);
    Memo1->setAlignment(Qt::AlignTop);
    // Room for the longest description, so that the picture keeps its size from method to method.
    Memo1->setMinimumHeight(6 * Memo1->fontMetrics().lineSpacing());
    QGroupBox* explanation = group("How it works", column({grow(Image1), Memo1}));
    setContent("Choose how the values between your points are to be estimated.",
               {grow(row({column({RadioGroup10, Variant, stretch()}), grow(explanation)}))},
               buttonRow({Button2, cancelButton()}));
    form.on(RadioGroup10->buttons(), &QButtonGroup::idToggled, [this] { RadioGroup10Click(); });
    RadioGroup10Click();
}

void StartPage::RadioGroup10Click() {
    const Offer& offer = offers.at(RadioGroup10->ItemIndex());
    Image1->setMethod(offer.method);
    Variant->setEnabled(offer.method == InterpolationMethod::SimpleNaturalNeighbour);
    Memo1->setText(TranslateText(offer.description) + (offer.more ? '\n' + TranslateText(offer.more) : ""));
}

void StartPage::Button2Click() {
    const bool isAdvanced = Variant->isEnabled() && Variant->ItemIndex() == advancedVariant;
    wizard_.MethodCode =
        isAdvanced ? InterpolationMethod::AdvancedNaturalNeighbour : offers.at(RadioGroup10->ItemIndex()).method;
    wizard_.TabSheet2->Button12Click();
}

}  // namespace gridman
