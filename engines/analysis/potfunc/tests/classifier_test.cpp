#include <random>

#include "engines/analysis/potfunc/luPotFunc.h"
#include "engines/analysis/tests/engine_test.h"

namespace potfunc {
namespace {

using gridfile::messageNumber;
using testing::Each;
using testing::ElementsAre;
using Vectors = std::vector<std::vector<double>>;

class Classifier : public analysis::EngineTest {
protected:
    Classifier() : EngineTest("luPotFunc.dll") {}

    LuErrorCode run(int degrees, int classCount, ProgressCallback progress = nullptr) {
        const auto pointers = [](const Vectors& vectors) {
            std::vector<const double*> all;
            for (const auto& vector : vectors) all.push_back(vector.data());
            return all;
        };
        decided.assign(items.size(), 77);
        errors.assign(classCount + 1, 77);
        return EXPORTED(potfunc, luPotentialFunctionsArr)(
            int(items.at(0).size()), degrees, classCount, unsigned(samples.size()), classes.data(),
            pointers(samples).data(), unsigned(items.size()), pointers(items).data(), decided.data(), errors.data(),
            progress);
    }

    Vectors randomVectors(int count, int features) {
        Vectors vectors(count, std::vector<double>(features));
        for (auto& vector : vectors) std::ranges::generate(vector, [&] { return uniform_(random_); });
        return vectors;
    }

    Vectors samples, items;
    std::vector<int> classes, decided;
    std::vector<double> errors;

private:
    std::mt19937 random_{11};
    std::uniform_real_distribution<double> uniform_{-1, 1};
};

TEST_F(Classifier, SeparatesWhatAPlaneSeparates) {
    const auto height = [](const std::vector<double>& x) { return x[0] - 2 * x[1] + 0.5 * x[2] - 0.3; };
    const auto isNearPlane = [&](const std::vector<double>& x) { return std::abs(height(x)) < 0.3; };
    std::erase_if(items = randomVectors(500, 3), isNearPlane);
    // Given a gap between the classes it makes only so many mistakes (Novikoff, 1962), so repeating leaves none.
    for (int round = 0; round < 20; ++round) samples.insert(samples.end(), items.begin(), items.end());
    for (const auto& sample : samples) classes.push_back(height(sample) > 0);
    ASSERT_EQ(run(2, 2), 0u);
    for (std::size_t i = 0; i < items.size(); ++i) ASSERT_EQ(decided[i], height(items[i]) > 0) << i;
    EXPECT_THAT(errors, Each(0));
}

TEST_F(Classifier, AgreesWithTheSumOfThePotentialsOfItsMistakes) {
    // The same method without coefficients: a kernel between two points, summed over the samples that it got wrong.
    const auto kernel = [](const std::vector<double>& a, const std::vector<double>& b) {
        double product = 1;
        for (std::size_t f = 0; f < a.size(); ++f) {
            double sum = 0;
            for (unsigned degree = 0; degree < 4; ++degree)
                sum += std::hermite(degree, a[f]) * std::hermite(degree, b[f]);
            product *= sum;
        }
        return product;
    };
    samples = randomVectors(150, 2);
    items = randomVectors(300, 2);
    for (const auto& x : samples)
        classes.push_back(x[0] > 0.9 ? -1 : std::hypot(x[0], x[1]) < 0.6 ? 1 : x[1] > 0 ? 0 : 2);

    std::vector<std::pair<std::size_t, int>> charges[2];
    const auto potential = [&](int k, const std::vector<double>& x) {
        double sum = 0;
        for (const auto& [sample, sign] : charges[k]) sum += sign * kernel(samples[sample], x);
        return sum;
    };
    for (int k = 0; k < 2; ++k) {
        charges[k] = {{std::ranges::find_if(classes, [k](int own) { return own >= k; }) - classes.begin(), 1}};
        for (std::size_t i = 1; i < samples.size(); ++i)
            if (classes[i] >= k && (potential(k, samples[i]) >= 0) != (classes[i] == k))
                charges[k].emplace_back(i, classes[i] == k ? 1 : -1);
    }
    const auto classOf = [&](const auto& x) { return potential(0, x) >= 0 ? 0 : potential(1, x) >= 0 ? 1 : 2; };

    ASSERT_EQ(run(4, 3), 0u);
    for (std::size_t i = 0; i < items.size(); ++i) ASSERT_EQ(decided[i], classOf(items[i])) << i;
    double wrong[3] = {};
    for (std::size_t i = 0; i < samples.size(); ++i)
        if (classes[i] >= 0 && classes[i] != classOf(samples[i])) ++wrong[classes[i]];
    const double all = wrong[0] + wrong[1] + wrong[2];
    ASSERT_GT(all, 0);
    EXPECT_THAT(errors, ElementsAre(100 * wrong[0] / all, 100 * wrong[1] / all, 100 * wrong[2] / all, 100 * all / 150));
}

TEST_F(Classifier, PotentialOfZeroGoesToTheEarlierClass) {
    samples = {{0.5}};
    classes = {0};
    items = {{-0.5}, {-0.51}};
    ASSERT_EQ(run(2, 2), 0u);
    EXPECT_THAT(decided, ElementsAre(0, 1));
}

TEST_F(Classifier, RefusesWhatItCannotLearn) {
    items = randomVectors(2, 2);
    EXPECT_EQ(run(2, 2), status::tooFewClasses);
    samples = items;
    classes = {0, 1};
    EXPECT_EQ(run(1, 2), status::badTermCount);
    EXPECT_THAT(errors, Each(0));
    EXPECT_THAT(decided, Each(-1));
    EXPECT_EQ(run(2, 2, analysis::cancelFrom<6>), messageNumber(status::cancelled));
    classes = {0, 2};
    EXPECT_EQ(run(2, 2), status::unknownClass);
    classes = {0, 0};
    EXPECT_EQ(run(2, 1), status::tooFewClasses);
    samples = items = randomVectors(2, 70);
    EXPECT_EQ(run(2, 2), status::badTermCount);
}

TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {
        {status::tooFewGrids, 901},        {status::nothingShared, 906},       {status::badTermCount, 913},
        {status::preparationFailed, 918},  {status::weightingFailed, 919},     {status::standardisationFailed, 920},
        {status::classWithoutCells, 923},  {status::gridNotCreated, 924},      {status::regionsOverlap, 927},
        {status::teachingUnreadable, 928}, {status::noClassColumn, 929},       {status::unknownClass, 933},
        {status::tooFewClasses, 934},      {status::teachingUnitDiffers, 937}, {status::tooManyRegions, 938}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace potfunc
