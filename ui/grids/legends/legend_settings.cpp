/*
 * Fills legend settings with the host's pen and font, and makes the changes that must reach
 * several fields together.
 */
#include "ui/grids/legends/legend_settings.h"

#include "ui/frame/host/host_styles.h"

namespace gridman {

LegendSettings LegendSettings::withHostStyles() {
    const std::string pen = currentPenClause();
    const std::string font = currentFontClause();
    LegendSettings settings;
    for (TitleLine& title : settings.titles) title.font = font;
    for (LabelStyle& style : settings.labels) {
        style.font = font;
        style.tickPen = pen;
    }
    return settings;
}

void LegendSettings::setUnit(bool toInches) {
    // A repeated call must not convert again: 2.54 cm becomes 1 inch, and would then become 0.39.
    if (toInches == isInInches) return;
    isInInches = toInches;
    const auto convert = [toInches](double& length) {
        length = toInches ? length / centimetresPerInch : length * centimetresPerInch;
    };
    convert(cellHeight);
    convert(cellWidth);
    for (LabelStyle& style : labels) {
        convert(style.offset);
        convert(style.tickLength);
    }
}

void LegendSettings::showAll(LabelKind kind, bool shown) {
    labels.at(kind).isShown = shown;
    // `hidden` has flags for values and percentiles alone, so `at(ScaleLabels)`, index 2 of two,
    // would throw.
    if (kind != ScaleLabels) hidden.at(kind).fill(!shown);
}

}  // namespace gridman
