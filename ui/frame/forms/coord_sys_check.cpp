#include "ui/frame/forms/coord_sys_check.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/clause_bounds.h"
#include "platform/locale_settings.h"
#include "platform/numbers.h"
#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

constexpr double farthestDegree = 360;

double farthestOf(const geometry::Box& places) {
    const auto [low, high] = places;
    return std::max({std::abs(low.x), std::abs(low.y), std::abs(high.x), std::abs(high.y)});
}

QString wholeNumberText(double value) {
    return platform::ui::toQt(platform::localizeNumber(platform::formatGeneral(std::round(value), 15)));
}

}  // namespace

bool suitsCoordSys(const geometry::Box& places, const std::string& clause) {
    const double farthest = farthestOf(places);
    const GridUnitCode unit = unitOfCoordSys(clause);
    if (unit == GridUnitCode::Degrees) return farthest <= farthestDegree;
    return gridfile::isNonEarth(clause) || farthest * gridfile::metresPerUnit(unit).value_or(1) > farthestDegree;
}

bool acceptCoordSys(const geometry::Box& places, const std::string& clause, const QString& systemName) {
    if (suitsCoordSys(places, clause)) return true;
    if (unitOfCoordSys(clause) != GridUnitCode::Degrees) {
        return ask(
            TranslateText("These places seem to be in degrees, and not in %1. Go on all the same?").arg(systemName));
    }
    const QString question = TranslateText(
        "These places reach to %1, but none on earth lies beyond 360 degrees. They seem to be in another "
        "system than %2. Go on all the same?");
    return ask(question.arg(wholeNumberText(farthestOf(places)), systemName));
}

}  // namespace gridman
