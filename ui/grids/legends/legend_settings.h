#pragma once

#include <QString>
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "platform/ui/number_text.h"

namespace gridman LU_DOOR {

constexpr double centimetresPerInch = 2.54;

/// The three kinds of label along a colour ramp. Classes are labelled as values are.
enum LabelKind { ValueLabels, PercentileLabels, ScaleLabels };
constexpr std::array<LabelKind, 3> labelKinds{ValueLabels, PercentileLabels, ScaleLabels};

/// Left of a vertical key or below a horizontal one; right of it or above it.
enum LabelSide { LowSide, HighSide };

struct LabelStyle {
    bool isShown = true;
    LabelSide side = HighSide;
    double offset = 0;  ///< from the key
    int rotation = 0;   ///< in degrees; at 0 a label stands across the key
    double tickLength = 0;
    std::string font = {};  ///< as the host gives them
    std::string tickPen = {};

    bool operator==(const LabelStyle&) const = default;
};

enum TitleKind { MainTitle, Subtitle, OtherLine };
constexpr std::array<TitleKind, 3> titleKinds{MainTitle, Subtitle, OtherLine};

struct TitleLine {
    QString text;
    std::string font;

    bool operator==(const TitleLine&) const = default;
};

/// A value that is labelled on the ramp.
struct LegendEntry {
    std::optional<double> value;       ///< none in a row that a file left empty
    std::optional<double> percentile;  ///< none for a value outside the grid's, which is not drawn
    std::array<int, 2> decimals{};     ///< of its labels, by `LabelKind`

    /// The label without its "%"; empty without a number.
    QString text(LabelKind kind) const {
        const std::optional<double>& number = kind == ValueLabels ? value : percentile;
        return number ? platform::ui::fixedText(*number, decimals.at(kind)) : QString();
    }

    bool operator==(const LegendEntry&) const = default;
};

/// How a legend is to look: what the Legend Generator gathers, a legend file keeps and the host is told to draw.
/// All lengths are in the legend's unit.
struct LegendSettings {
    static constexpr int mostEntries = 129;

    /// The defaults with the host's current pen and font.
    static LegendSettings withHostStyles();

    /// Changes the legend's unit, and converts all lengths to it.
    void setUnit(bool toInches);
    double centimetre() const { return isInInches ? 1 / centimetresPerInch : 1; }

    /// Whether a row has its value, or its percentile, labelled.
    bool shows(LabelKind kind, int row) const { return !hidden.at(kind).at(row); }
    /// Sets `isShown` of that kind of label, and the same for every row.
    void showAll(LabelKind kind, bool shown);

    bool isVertical = true;
    bool isInInches = false;
    double cellHeight = 1.5;  ///< of one of the ramp's cells, or a class's box
    double cellWidth = 3;
    bool framesLegend = false;
    bool framesRamp = false;
    std::array<TitleLine, 3> titles;
    std::array<LabelStyle, 3> labels{{{.offset = 5}, {.offset = 12}, {.isShown = false, .side = LowSide, .offset = 8}}};
    double scaleStart = 0;
    double scaleStep = 0;
    std::vector<LegendEntry> entries;
    /// Which rows lack their label, for values and percentiles. The flags belong to the places, not to the entries.
    std::array<std::array<bool, mostEntries>, 2> hidden{};

    bool operator==(const LegendSettings&) const = default;
};

}  // namespace gridman
