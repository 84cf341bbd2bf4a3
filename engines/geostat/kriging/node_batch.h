#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "engines/geostat/kriging/covariances.h"

namespace kriging {

/// Simple and ordinary kriging of several nodes at once, one in each lane of the processor's vectors. A single system
/// of some ten samples is too small to fill them, and mostly waits for its own results.
class NodeBatch {
public:
    static constexpr std::size_t capacity = 8;
    static constexpr std::size_t mostSamples = 28;

    struct Node {
        int column;
        std::optional<NodeEstimate> estimate;  ///< none where the samples' matrix is not positive definite
    };

    /// Kriging is simple when the mean is known. The covariances are borrowed.
    NodeBatch(const Covariances& covariances, std::optional<double> mean);

    /// Whether a node with these samples fits into a batch: it is a point, and lies on none of them.
    static bool takes(const Covariances& covariances, Samples samples) {
        return samples.size() <= mostSamples && covariances.block().size() == 1 && !covariances.isOnSample(samples);
    }
    /// All nodes of a batch have equally many samples.
    void add(int column, geometry::Point2 place, Samples samples);
    bool isFull() const { return size_ == capacity; }

    /// Krigs the nodes that were added, and empties the batch. The answer is valid until the next node is added.
    std::span<const Node> solve();

private:
    template <class Item>
    using OfEach = std::array<Item, capacity>;

    void findCovariances();

    const Covariances& covariances_;
    std::optional<double> mean_;
    std::size_t size_ = 0;
    std::size_t sampleCount_ = 0;
    OfEach<Node> nodes_;
    OfEach<double> levels_{};                                         ///< what the values are measured from
    std::array<OfEach<double>, mostSamples> values_{};                ///< by sample
    std::array<OfEach<double>, mostSamples> ownVariances_{};          ///< by sample
    std::array<OfEach<geometry::Point2>, mostSamples + 1> places_{};  ///< by sample, then those of the nodes
    std::vector<geometry::Point2> lags_;
    std::vector<double> lagCovariances_;  ///< column after column, without the diagonal
};

}  // namespace kriging
