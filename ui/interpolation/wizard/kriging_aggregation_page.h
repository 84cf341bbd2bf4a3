#pragma once

#include <optional>

#include "platform/door.h"
#include "platform/system.h"
#include "ui/interpolation/wizard/method_page.h"

namespace gridman LU_DOOR {

/// "Kriging: Point Aggregation": merges points that lie at one place, which no kriging system could tell apart.
class KrigingAggregationPage : public MethodPage {
public:
    explicit KrigingAggregationPage(TInterpolateWizard& wizard);

    void Button67Click();  ///< Next

    TDoubleEdit* DoubleEdit28 = realField("DoubleEdit28");  ///< coincident point distance
    TRadioGroup* RadioGroup6;                               ///< the value that merged points get
    QPushButton* Button67 = nextButton("Button67", [this] { Button67Click(); });

private:
    /// Everything that goes into the file of merged points.
    struct Recipe {
        int pointsRevision;
        double distance;
        int method;

        bool operator==(const Recipe&) const = default;
    };

    struct MergedPoints {
        Recipe recipe;
        platform::TempFile file;
        spatial::PointFileHeader KrigPointHeader = {};
    };

    void setDefaults() override;
    std::optional<MergedPoints> merge(const Recipe& recipe) const;

    std::optional<MergedPoints> merged_;
    std::optional<Recipe> preparedFor_;  ///< by the revision of the values, what the next page has its defaults for
    bool areDirections_ = false;         ///< whether the points' values were directions then
};

}  // namespace gridman
