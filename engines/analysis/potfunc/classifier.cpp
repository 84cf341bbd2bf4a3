/*
 * Learns discriminants from samples and applies them to items. TrainPotentialFunctions expands one
 * sample at a time into Hermite terms and corrects the discriminants that judge it wrongly; the
 * result depends on the order of the samples, so this runs on one thread. Deciding is parallel:
 * decideEach rearranges features into columns for each worker, and DecideClass expands them run by
 * run and lets the discriminants claim items. measureErrors feeds the samples back through the
 * same path.
 */
#include "engines/analysis/potfunc/classifier.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "engines/analysis/plain_status.h"
#include "engines/analysis/potfunc/luPotFunc.h"
#include "gridfile/format/vectorised.h"
#include "platform/parallel.h"
#include "platform/system.h"

namespace potfunc {
namespace {

// Also the size of the array in claim, so no run may be longer. With 8 terms the cache would hold
// 2048 items, cut to 256; 1024 terms give runs of 16. Above 16384 terms the quotient is 0 and the
// constructor raises it to 1, without which DecideClass would not advance.
constexpr std::size_t longestRun = 256;
constexpr std::size_t termsInCache = 1 << 14;

/// Gives `classNumber` to the items whose potential is not negative.
LU_VECTORISED void claim(std::span<const double> coefficients, const double* terms, int classNumber,
                         std::span<int> classes) {
    std::array<double, longestRun> potentials;
    std::fill_n(potentials.begin(), classes.size(), 0.0);
    for (const double coefficient : coefficients) {
        for (std::size_t i = 0; i < classes.size(); ++i) potentials[i] += coefficient * terms[i];
        terms += classes.size();
    }
    // A NaN potential fails the comparison, so the item keeps the class it had.
    for (std::size_t i = 0; i < classes.size(); ++i) classes[i] = potentials[i] >= 0 ? classNumber : classes[i];
}

void CorrectPotential(Classifier::Discriminant& coefficients, std::span<const double> terms, bool belongs) {
    const double potential = std::inner_product(terms.begin(), terms.end(), coefficients.begin(), 0.0);
    // Only a wrong sign changes anything. With coefficients (1, 0) and terms (1, 4) the potential
    // is 1; if the sample doesn't belong, the coefficients become (0, -4) and its potential falls
    // to -16.
    if ((potential >= 0) == belongs) return;
    for (std::size_t term = 0; term < terms.size(); ++term) coefficients[term] += belongs ? terms[term] : -terms[term];
}

}  // namespace

Classifier::Classifier(const HermiteBasis& basis, std::vector<Discriminant> discriminants)
    : basis_(basis),
      discriminants_(std::move(discriminants)),
      runLength_(std::clamp<std::size_t>(termsInCache / basis.termCount(), 1, longestRun)) {}

void Classifier::DecideClass(const double* features, std::size_t stride, std::span<int> classes,
                             std::vector<double>& scratch) const {
    scratch.resize(runLength_ * basis_.termCount());
    for (std::size_t first = 0; first < classes.size(); first += runLength_) {
        const std::span<int> run = classes.subspan(first, std::min(runLength_, classes.size() - first));
        basis_.expand(features + first, stride, run.size(), scratch.data());
        std::ranges::fill(run, int(discriminants_.size()));
        // Runs backwards so that a lower class overwrites a higher one: an item claimed by
        // discriminants 0 and 2 ends in class 0. Items that none claims keep the last class,
        // filled in above.
        for (std::size_t k = discriminants_.size(); k-- > 0;) claim(discriminants_[k], scratch.data(), int(k), run);
    }
}

void Classifier::decideEach(const std::function<const double*(std::size_t)>& featuresOf, std::span<int> classes,
                            platform::Progress& progress) const {
    struct Buffers {
        std::vector<double> features;
        std::vector<double> scratch;
    };
    std::vector<Buffers> buffers(platform::workerCount());
    analysis::stopUnless(platform::parallelFor(classes.size(), 16 * runLength_, progress, [&](platform::Share share) {
        auto& [features, scratch] = buffers[share.worker];
        const std::size_t count = share.end - share.begin;
        features.resize(basis_.featureCount() * count);
        // Gathers the items' features by column, with the share's item count as the stride, which
        // is the layout that DecideClass expects.
        for (std::size_t i = 0; i < count; ++i) {
            const double* const item = featuresOf(share.begin + i);
            for (std::size_t feature = 0; feature < basis_.featureCount(); ++feature)
                features[feature * count + i] = item[feature];
        }
        DecideClass(features.data(), count, classes.subspan(share.begin, count), scratch);
    }));
}

void Classifier::measureErrors(const Samples& samples, double* percentages, platform::Progress& progress) const {
    std::vector<int> decided(samples.size());
    decideEach([&](std::size_t sample) { return samples.featuresOf(sample); }, decided, progress);
    std::vector<double> errors(classCount());
    for (std::size_t sample = 0; sample < samples.size(); ++sample)
        if (const int own = samples.classes[sample]; own != Samples::unlabelled && own != decided[sample])
            ++errors[own];
    // If 10 of 200 samples are wrong, 4 of class 0 and 6 of class 2, the entries are 40, 0, 60 and
    // at the end 5. Unlabelled samples are not counted as wrong but are part of the 200.
    const double total = std::accumulate(errors.begin(), errors.end(), 0.0);
    for (std::size_t k = 0; k < classCount(); ++k) percentages[k] = total > 0 ? 100 * errors[k] / total : 0;
    percentages[classCount()] = 100 * total / double(samples.size());
}

Classifier TrainPotentialFunctions(const HermiteBasis& basis, int classCount, const Samples& samples,
                                   platform::Progress& progress) {
    const double bytes = double(basis.termCount()) * sizeof(double) * classCount;
    gridfile::require(bytes < double(platform::availableMemory()), status::badTermCount);
    std::vector discriminants(classCount - 1, Classifier::Discriminant(basis.termCount()));
    std::size_t seed = 0;
    for (int k = 0; k < classCount - 1; ++k) {
        // Samples of classes 0, 2, 1 seed discriminant 0 with the first and discriminant 1 with
        // the second. When no sample has class k or later, the previous seed serves again.
        const auto first = std::ranges::find_if(samples.classes, [k](int own) { return own >= k; });
        if (first != samples.classes.end()) seed = std::size_t(first - samples.classes.begin());
        basis.expand(samples.featuresOf(seed), 1, 1, discriminants[k].data());
    }

    // The discriminants don't depend on each other, so a sample's terms serve them all.
    const std::size_t samplesPerReport = termsInCache / basis.termCount() + 1;
    std::vector<double> terms(basis.termCount());
    // Sample 0 can be left out: if it has a class, it is already the seed of each discriminant
    // that it concerns.
    for (std::size_t sample = 1; sample < samples.size(); ++sample) {
        if (sample % samplesPerReport == 0) analysis::stopUnless(progress.report(sample, samples.size()));
        basis.expand(samples.featuresOf(sample), 1, 1, terms.data());
        const int own = samples.classes[sample];
        // A sample trains its own discriminant to accept it and the earlier ones to refuse it;
        // later ones are not asked about it when deciding. For an unlabelled sample, with class
        // -1, the loop doesn't run.
        for (int k = 0; k <= std::min(own, classCount - 2); ++k) CorrectPotential(discriminants[k], terms, own == k);
    }
    analysis::stopUnless(progress.report(1, 1));
    return {basis, std::move(discriminants)};
}

}  // namespace potfunc
