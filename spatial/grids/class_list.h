#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "gridfile/format/class_dictionary.h"
#include "gridfile/grid_creation.h"

namespace spatial {

/// The text of a class; a numeric class has its value for one.
std::string classText(const gridfile::GridHeader& grid, const gridfile::ClassDictItem& item);

/// New class numbers, by the old ones.
using Renumbering = std::vector<float>;

/// Replaces the class numbers among `cells`; nulls stay.
void renumber(std::span<float> cells, const Renumbering& numbers);

/// Classes gathered for a new grid, numbered 1, 2, 3 ... as they come. A 65536th throws status::gridTooLarge.
class ClassList {
public:
    int size() const { return static_cast<int>(entries_.size()); }

    int add(const std::string& text, gridfile::Rgb colour, double value = 0);
    /// The first class of that text, else a new one.
    int findOrAdd(const std::string& text, gridfile::Rgb colour, double value = 0);
    /// The same for all classes of a grid.
    Renumbering merge(const gridfile::GridHeader& grid);

    /// A classified grid with these classes, in the narrowest storage; numeric when `grid` asks for such storage.
    gridfile::GridCreation create(gridfile::NewGrid grid) const;

private:
    std::vector<gridfile::ClassEntry> entries_;
    std::unordered_map<std::string, int> numbers_;
};

}  // namespace spatial
