#pragma once

#include <span>

#include "engines/natneigh/gridding/gradients.h"
#include "engines/natneigh/gridding/stolen_areas.h"

namespace natneigh {

/// The rule by which a node's value follows from its natural neighbours, all in normalised units. Directions may come
/// out a whole circle too high.
class Surface {
public:
    /// `gradients` is empty unless the method needs them.
    Surface(const Diagram& diagram, Gradients gradients, const AggPointFileHeader& header);

    const Diagram& diagram() const { return diagram_; }

    /// The value of a node with these neighbours; not a number when only ghosts are near.
    double valueAmong(std::span<const NaturalNeighbour> neighbours) const;

private:
    /// A circle has no ends to overshoot.
    bool isRestricted() const { return settings_.restrictOvershoot == 1 && !circle_; }
    const NaturalNeighbour* nearestWithValue(std::span<const NaturalNeighbour> neighbours) const;
    double SibsonNodeValue(std::span<const NaturalNeighbour> neighbours, const NaturalNeighbour& owner) const;
    double valueCarriedFrom(const NaturalNeighbour& neighbour) const;
    double ownersAdvantage(const NaturalNeighbour& owner) const;

    const Diagram& diagram_;
    Gradients gradients_;
    NatNeighParameterBlock settings_;
    std::optional<gridfile::Circle> circle_;  ///< of values that are directions
    double samePlaceDistance_;
    double lowest_;
    double highest_;
};

}  // namespace natneigh
