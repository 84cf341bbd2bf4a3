#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "gridfile/format/class_dictionary.h"
#include "gridfile/format/grid_header.h"

namespace gridfile {

/// Owns a grid's classes and shows them as the ClassDictionary of its record.
class ClassTable {
public:
    ClassTable() { assign({}, false); }
    ClassTable(const ClassTable&) = delete;
    ClassTable& operator=(const ClassTable&) = delete;

    ClassDictionary& dictionary() { return dictionary_; }

    /// Replaces all classes. Entries may come in any order; class 0 is skipped, and of two with one number the later
    /// counts.
    void assign(std::span<const ClassEntry> entries, bool withTexts);

    /// Adds a class under the lowest free number, unless that is above `highestAllowed`. `text` may be null.
    std::optional<std::uint16_t> add(const char* text, double value, Rgb colour, std::uint16_t highestAllowed);

    /// These change a class, which must exist.
    void setText(std::uint16_t number, const char* text);
    void setColour(std::uint16_t number, Rgb colour);

private:
    struct OwnedClass {
        ClassDictItem item{};
        std::string text;
    };

    void put(std::uint16_t number, const char* text, double value, Rgb colour);

    ClassDictionary dictionary_{};
    std::vector<std::unique_ptr<OwnedClass>> classes_;  ///< By number
    std::vector<ClassDictItem*> items_;                 ///< The same, as the dictionary shows them
    std::size_t lowestFree_ = 1;                        ///< No number below it is free.
};

/// The classes that a dictionary holds, ascending.
std::vector<ClassEntry> entriesOf(const ClassDictionary& dictionary);

}  // namespace gridfile
