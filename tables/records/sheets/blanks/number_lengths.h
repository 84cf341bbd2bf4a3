#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

namespace tabrix {

/// How long the longest numbers of a column are, before the decimal sign and behind it. It tells columns that go
/// together, as X and Y do, from others.
struct NumberLengths {
    std::size_t whole = 0;
    std::size_t decimals = 0;

    void add(std::string_view number) {
        const std::size_t sign = std::min(number.find_last_of(".,"), number.size());
        whole = std::max(whole, sign);
        decimals = std::max(decimals, number.size() - std::min(sign + 1, number.size()));
    }

    /// Whether both are about as long. Their decimals may differ by `most`.
    bool areLike(const NumberLengths& other, std::size_t most = 1) const {
        const auto areNear = [](std::size_t m, std::size_t n, std::size_t apart) {
            return m <= n + apart && n <= m + apart;
        };
        return areNear(whole, other.whole, most + 1) && areNear(decimals, other.decimals, most);
    }
};

}  // namespace tabrix
