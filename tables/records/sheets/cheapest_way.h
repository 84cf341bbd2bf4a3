#pragma once

#include <algorithm>
#include <cstddef>
#include <limits>
#include <vector>

namespace tabrix {

/// Finds the cheapest way from one corner of a grid to the other, step by step:
///
///     for (row...)
///         for (column...)
///             if (way.costTo({row, column}) <= way.leastIn(row) + hopeless) way.step({row, column}, next, cost);
class CheapestWay {
public:
    struct Place {
        std::size_t row = 0;
        std::size_t column = 0;
        bool operator==(const Place&) const = default;
    };

    CheapestWay(std::size_t rows, std::size_t columns) : end_{rows, columns}, steps_((rows + 1) * (columns + 1)) {
        steps_.front().cost = 0;
    }

    /// Infinite where no way leads.
    double costTo(Place place) const { return steps_[indexOf(place)].cost; }
    double cost() const { return steps_.back().cost; }
    double leastIn(std::size_t row) const {
        const auto first = steps_.begin() + indexOf({row, 0});
        return std::ranges::min_element(first, first + end_.column + 1, {}, &Step::cost)->cost;
    }

    void step(Place from, Place to, double cost) {
        cost += costTo(from);
        Step& step = steps_[indexOf(to)];
        if (cost < step.cost) step = {cost, from};
    }

    /// The places on the way, from the beginning to the end.
    std::vector<Place> places() const {
        std::vector<Place> places{end_};
        while (places.back() != Place{}) places.push_back(steps_[indexOf(places.back())].from);
        std::ranges::reverse(places);
        return places;
    }

private:
    struct Step {
        double cost = std::numeric_limits<double>::infinity();
        Place from{};
    };
    std::size_t indexOf(Place place) const { return place.row * (end_.column + 1) + place.column; }

    Place end_;
    std::vector<Step> steps_;
};

}  // namespace tabrix
