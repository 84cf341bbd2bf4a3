#pragma once

#include <QString>
#include <cmath>
#include <cstdint>
#include <vector>

#include "gridfile/format/header_image.h"
#include "platform/door.h"
#include "ui/analysis/contour/level_list.h"

namespace gridman LU_DOOR {

/// What the cells of one range become. It keeps both forms, whichever is in use. Colours are 0x00BBGGRR.
struct RangeClass {
    /// Whether a grid can hold that value; one that is much lower would be taken for null.
    static bool fitsGrid(double value) { return std::abs(value) <= 1e36; }

    QString name;
    double value;
    std::uint32_t classColour;
    std::uint32_t valueColour;

    std::uint32_t& colourFor(gridfile::GridType output) {
        return output == gridfile::GridType::Classified ? classColour : valueColour;
    }
    bool operator==(const RangeClass&) const = default;
};

/// The default name of a class: "Class 3"
QString numberedClassName(int number);

/// The rows of the numeric reclassification, counted from 0: ranges of values without gaps between them, each with its
/// class. There is always at least one.
class ClassRanges {
public:
    ClassRanges() = default;
    /// From 1 to `mostLevels` classes; `bounds` ascend and are one more.
    ClassRanges(const std::vector<double>& bounds, std::vector<RangeClass> classes, gridfile::GridType kind);

    const LevelList& bounds() const { return bounds_; }
    int count() const { return bounds_.count(); }
    RangeClass& at(int row) { return classes_.at(row); }
    const RangeClass& at(int row) const { return classes_.at(row); }
    /// A row's colour for the present kind of output.
    std::uint32_t colour(int row) const { return isClassified() ? at(row).classColour : at(row).valueColour; }
    bool isClassified() const { return output == gridfile::GridType::Classified; }

    /// Makes a class for each step, with a numbered name, its upper bound as value, and the colour of its lower bound.
    /// Names that the user has chosen stay with their rows.
    void generate(const LevelSpacing& spacing, const ColourStops& colours);
    /// Halves a range; the lower half is the new one.
    void insert(int row, const ColourStops& colours);
    /// Removes a row, unless it is the only one. The class below takes over the room of one between others.
    void remove(int row);
    /// Moves a bound, as `LevelList::edit` does.
    bool edit(int row, LevelList::Bound bound, double value) { return bounds_.edit(row, bound, value); }

    /// The colours of the first rows at their lower bounds, for where there is no grid to ask.
    ColourStops colourStops() const;

    /// The kind of grid that the classes make.
    gridfile::GridType output = gridfile::GridType::Classified;

private:
    RangeClass newClass(int row, int number, const ColourStops& colours) const;

    LevelList bounds_;
    std::vector<RangeClass> classes_{RangeClass{}};
};

}  // namespace gridman
