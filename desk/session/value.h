#pragma once

#include <string>
#include <variant>

#include "desk/data/shape.h"

namespace desk {

/// A word that is no variable: it stands for a table or a column.
struct Name {
    std::string text;
};

/// What an expression gives. What cannot be converted throws HostError.
class Value {
public:
    Value() = default;
    Value(double number) : content_(number) {}
    Value(int number) : content_(static_cast<double>(number)) {}
    Value(bool truth) : content_(std::string(truth ? "T" : "F")) {}
    Value(std::string text) : content_(std::move(text)) {}
    Value(const char* text) : content_(std::string(text)) {}
    Value(Name name) : content_(std::move(name)) {}
    Value(PlacedShape object) : content_(std::move(object)) {}
    Value(const Pen& pen) : content_(pen) {}
    Value(const Brush& brush) : content_(brush) {}
    Value(const Font& font) : content_(font) {}

    template <class Kind>
    bool is() const {
        return std::holds_alternative<Kind>(content_);
    }

    /// The value as text: numbers in the C form, styles as their clauses, of an object the name of its type.
    std::string text() const;
    /// The value as a number, also that of a text that is one.
    double number() const;
    /// The same, rounded to the nearest.
    int integer() const;
    const PlacedShape& object() const;
    const Pen& pen() const;
    const Brush& brush() const;
    const Font& font() const;

private:
    template <class Kind>
    const Kind& as(const char* wanted) const;

    std::variant<std::string, double, Name, PlacedShape, Pen, Brush, Font> content_;
};

}  // namespace desk
