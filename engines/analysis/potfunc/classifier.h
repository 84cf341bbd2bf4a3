#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "engines/analysis/potfunc/hermite_basis.h"
#include "engines/analysis/potfunc/samples.h"

namespace potfunc {

/// Tells classes apart by one discriminant for each but the last: an item takes the first class whose discriminant is
/// not negative, else the last class. A cancel is thrown. Any number of threads may decide at once.
class Classifier {
public:
    /// The coefficients of one discriminant, one for each term of the basis.
    using Discriminant = std::vector<double>;

    Classifier(const HermiteBasis& basis, std::vector<Discriminant> discriminants);

    const std::vector<Discriminant>& discriminants() const { return discriminants_; }
    std::size_t classCount() const { return discriminants_.size() + 1; }

    /// Fills `classes` for as many items; feature f of item i is features[f * stride + i]. `scratch` is any vector
    /// that no other thread uses.
    void DecideClass(const double* features, std::size_t stride, std::span<int> classes,
                     std::vector<double>& scratch) const;

    /// The same on all cores, for items whose features lie together.
    void decideEach(const std::function<const double*(std::size_t item)>& featuresOf, std::span<int> classes,
                    platform::Progress& progress) const;

    /// Fills classCount() + 1 percentages: each class's share of the samples that get another class than their own,
    /// then the share of those among all.
    void measureErrors(const Samples& samples, double* percentages, platform::Progress& progress) const;

private:
    HermiteBasis basis_;
    std::vector<Discriminant> discriminants_;
    /// So many items are decided at once that their terms stay in the cache.
    std::size_t runLength_;
};

/// Learns in one pass over at least one sample. Discriminant k begins as the terms of the first sample of class k or
/// later; each further such sample that it gets wrong adds its terms (class k) or takes them away (later classes).
Classifier TrainPotentialFunctions(const HermiteBasis& basis, int classCount, const Samples& samples,
                                   platform::Progress& progress);

}  // namespace potfunc
