/*
 * Holds the entry points of the classifier, which turn thrown failures into a status code. One run
 * learns from teaching regions and classifies the grids at once. Two others split this: the first
 * stores the coefficients in a table, and the second reads them back and writes the classified
 * grid. The runs on grids go from GridInput to a common lattice and on to the features of its
 * cells; those that learn do this through Lesson. A further run takes plain arrays instead of
 * grids, and another only works out the extent that grids share.
 */
#include <algorithm>
#include <cmath>

#include "engines/analysis/plain_status.h"
#include "engines/analysis/potfunc/outputs.h"
#include "engines/analysis/potfunc/teaching.h"
#include "engines/analysis/result_table.h"
#include "gridfile/input_guard.h"
#include "gridfile/open_grid.h"
#include "spatial/grid_history.h"

namespace potfunc {
namespace {

using analysis::CommonLattice;
using analysis::Grids;
using analysis::stopUnless;
using gridfile::require;
using platform::Progress;

constexpr gridfile::Rgb paleGreen{237, 245, 211};

/// The grids of a run and what makes features of them.
struct GridInput {
    // The count is checked before the headers are read. The weights stay in the caller's array, of
    // which the span is only a view, so that array must outlive the run.
    GridInput(int count, const GridHeader* const* headers, double* weights, int cellChoice, int weighting)
        : takesLargestCell(cellChoice != 0), mode(WeightingMode(weighting)) {
        require(count >= 2, status::tooFewGrids);
        grids = analysis::continuousGrids(headers, count);
        this->weights = {&spatial::given(weights), grids.size()};
    }

    const char* clause() const { return grids.front()->coordSys; }

    /// The table that a caller names for the result. Throws when it would replace `table` or that of a grid.
    std::string outputBeside(const std::string& table, const char* path) const {
        std::string output = analysis::resultPathOf(path, grids);
        gridfile::refuseToReplace(output, table);
        return output;
    }

    Grids grids;
    std::span<double> weights;
    bool takesLargestCell;
    WeightingMode mode;
};

// Builds the lattice and reports progress from 0 to `endPercent`. Whatever goes wrong inside, a
// cancel included, comes out as preparationFailed, and so do all the lattice's own refusals. Only
// the first report stands outside, so a cancel there keeps its own code.
CommonLattice PrepareCommonGrids(const GridInput& input, const std::string& output, int endPercent,
                                 Progress& progress) {
    stopUnless(progress.reportPercent(0));
    progress.setStage(0, endPercent);
    constexpr LuErrorCode failed = status::preparationFailed;
    return gridfile::failingAs(failed, [&] {
        return CommonLattice(input.grids,
                             {.takesLargestCell = input.takesLargestCell,
                              .sharesResampledArea = false,
                              .limit = std::nullopt,
                              .refusals = {failed, failed, failed, failed, failed},
                              .output = output},
                             progress);
    });
}

// Standardises the grids up to 35 percent, then joins the scales with the caller's weights. The
// code for a stop depends on the step: standardisationFailed inside the first, weightingFailed at
// 45 percent when a weighting mode is set, and a plain cancel at 46 when none is.
CellFeatures featuresOf(const GridInput& input, const CommonLattice& lattice, int startPercent, Progress& progress) {
    stopUnless(progress.reportPercent(startPercent));
    progress.setStage(startPercent, 35);
    std::vector<GridScale> scales =
        gridfile::failingAs(status::standardisationFailed, [&] { return StandardiseGrids(lattice, progress); });
    CellFeatures features(lattice, std::move(scales), input.mode, input.weights);
    const bool combines = input.mode != WeightingMode::None;
    require(progress.reportPercent(combines ? 45 : 46), combines ? status::weightingFailed : status::cancelled);
    return features;
}

// The units are compared first, so a table in another unit is refused before any of its rings are
// read. The regions are read with the coordinate system of the first grid.
Teaching teachingOf(const GridInput& input, const std::string& table, int classColumn) {
    CheckTableUnits(input.grids, table);
    return ReadTrainingRegions(table, classColumn, input.clause());
}

/// The steps that both runs with a teaching table take, up to 80 percent.
struct Lesson {
    // The members are set in the order of their declaration: the teaching table is read and
    // checked before the lattice is built. The features are optional because they are made only
    // after the classes have proved separate, which needs the lattice but no features. Selecting
    // the samples needs all three, so it comes last.
    Lesson(const GridInput& input, const std::string& table, int classColumn, const std::string& output,
           Progress& progress)
        : teaching(teachingOf(input, table, classColumn)), lattice(PrepareCommonGrids(input, output, 30, progress)) {
        progress.setStage(30, 32);
        requireSeparateClasses(teaching, lattice, progress);
        features.emplace(featuresOf(input, lattice, 32, progress));
        progress.setStage(47, 60);
        samples = SelectTrainingSamples(teaching, *features, progress);
        stopUnless(progress.reportPercent(80));
    }

    int classCount() const { return int(teaching.classes.size()); }

    const Teaching teaching;
    const CommonLattice lattice;
    std::optional<CellFeatures> features;
    Samples samples;
};

/// Trains, has `classify` deal with the items, and measures the errors; from 2 to 100 percent.
void learnAndApply(int degreeCount, int classCount, const Samples& samples, double itemCount, double* classError,
                   Progress& progress, const std::function<void(const Classifier&)>& classify) {
    stopUnless(progress.reportPercent(2));
    const HermiteBasis basis(int(samples.featureCount), degreeCount);
    // At least one sample is needed here also for the shares below: with no samples and no items
    // the division would be 0 by 0.
    require(classCount >= 2 && samples.size() > 0, status::tooFewClasses);
    stopUnless(progress.reportPercent(5));

    // Splits 85 percent by the number of rows handled: the samples once to train, the items once,
    // and the samples again to measure errors. With 1000 samples and 8000 items a pass over the
    // samples gets 8.5, so training runs from 5 to 13.5, the items to 81.5 and the errors to 90.
    const double perPass = 85 * double(samples.size()) / (itemCount + 2 * double(samples.size()));
    progress.setStage(5, 5 + perPass);
    const Classifier classifier = TrainPotentialFunctions(basis, classCount, samples, progress);
    progress.setStage(5 + perPass, 90 - perPass);
    classify(classifier);
    progress.setStage(90 - perPass, 90);
    classifier.measureErrors(samples, classError, progress);
    stopUnless(progress.reportPercent(100));
}

// Signs the history, which names the tables of all source grids and then the teaching or
// coefficient table, into the grid before finishing it. WriteClassifiedGrid leaves the grid
// unfinished, so this has to be the last step of a run.
void finishClassifiedGrid(gridfile::GridCreation& grid, const GridInput& input, const std::string& table) {
    std::vector<std::string> sources;
    for (const GridHeader* source : input.grids) sources.emplace_back(source->tablePath);
    sources.push_back(table);
    spatial::GridHistory("Predictive Analysis", sources)
        .addReal(spatial::text::CellSizeKey, grid.header().cellSize)
        .signInto(grid);
    grid.finish();
}

}  // namespace

LuErrorCode luCommonRegion(int gridCount, const GridHeader* const* grids, CommonExtent* extent) {
    return analysis::plainStatusOf([&] {
        gridfile::requireArguments(grids, extent);
        std::optional<geometry::Box> shared;
        // Stops at the first grid that leaves nothing shared, so later ones aren't opened. The
        // first grid is met with itself, which starts the extent. With a count of 0 the loop
        // doesn't run and the result is nothingShared. `extent` is written only on success.
        for (int i = 0; i < gridCount && (i == 0 || shared); ++i) {
            const geometry::Box own = gridfile::failingAs(status::cannotOpen, [&] {
                return analysis::nodeExtentOf(gridfile::OpenGrid(spatial::given(grids[i]).gridPath).header());
            });
            shared = analysis::sharedPart(shared.value_or(own), own);
        }
        if (!shared) throw gridfile::StatusError(status::nothingShared);
        *extent = {shared->low.x, shared->low.y, shared->high.x, shared->high.y};
    });
}

LuErrorCode luPotentialFunctionsArr(int featureCount, int degreeCount, int classCount, unsigned sampleCount,
                                    const int* sampleClass, const double* const* sampleFeatures, unsigned itemCount,
                                    const double* const* itemFeatures, int* itemClass, double* classError,
                                    ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        gridfile::requireArguments(classError);
        if (sampleCount > 0) gridfile::requireArguments(sampleClass, sampleFeatures);
        if (itemCount > 0) gridfile::requireArguments(itemFeatures, itemClass);
        // The errors need room for one number more than there are classes; the sum is made in 64
        // bits so that the largest count can't overflow. Results are preset before the samples are
        // checked, so a refused class leaves zeros and unlabelled items.
        std::fill_n(classError, std::int64_t{classCount} + 1, 0.0);
        std::fill_n(itemClass, itemCount, Samples::unlabelled);

        Samples samples{std::size_t(std::max(featureCount, 0)), {sampleClass, sampleClass + sampleCount}};
        // Classes count from 0. With a classCount of 3 the values -1 to 2 pass, where -1 marks a
        // sample without a class.
        for (const int own : samples.classes)
            require(own >= Samples::unlabelled && own < classCount, status::unknownClass);
        for (const double* features : std::span(sampleFeatures, sampleCount))
            samples.features.insert(samples.features.end(), features, features + samples.featureCount);

        Progress progress(callback);
        // The samples are learnt in the caller's order, as this run doesn't shuffle them. The
        // items are read straight from the caller's arrays.
        learnAndApply(degreeCount, classCount, samples, itemCount, classError, progress, [&](const Classifier& learnt) {
            learnt.decideEach([&](std::size_t item) { return itemFeatures[item]; }, {itemClass, itemCount}, progress);
        });
    });
}

LuErrorCode luPotentialFunctionsGRD(int gridCount, const GridHeader* const* grids, const char* teachingTable,
                                    int classColumn, double* weights, int degreeCount, const CommonExtent* window,
                                    int cellChoice, int weighting, const char* output, double* classError,
                                    ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        const GridInput input(gridCount, grids, weights, cellChoice, weighting);
        gridfile::requireArguments(classError);
        const std::string table = spatial::tablePathOf(teachingTable);
        const std::string path = input.outputBeside(table, output);

        Progress progress(callback);
        Lesson lesson(input, table, classColumn, path, progress);
        std::vector<ClassItem> items;
        // The items follow the order of the taught classes, so the class with index 0 gets number
        // 1 in the grid. Its name shows the value from the table instead: values 5 and 7 become
        // "Class 5" and "Class 7", numbered 1 and 2.
        for (const TrainingClass& taught : lesson.teaching.classes)
            items.push_back({"Class " + std::to_string(taught.value), taught.colour});
        items.push_back({"Background", paleGreen});
        gridfile::GridCreation grid = createClassifiedGrid(path, lesson.lattice, input.clause(), items);

        progress.setStage(90, 100);
        // SelectTrainingSamples adds region after region, which leaves the classes in blocks; this
        // mixes them before training. learnAndApply then reports from 2 percent again, so the
        // caller sees the progress run twice.
        ShuffleSamples(lesson.samples, progress);
        stopUnless(progress.reportPercent(100));
        const auto cells = double(grid.lattice().cellCount());
        learnAndApply(
            degreeCount, lesson.classCount(), lesson.samples, cells, classError, progress,
            [&](const Classifier& learnt) { WriteClassifiedGrid(grid, *lesson.features, learnt, window, progress); });
        finishClassifiedGrid(grid, input, table);
    });
}

LuErrorCode luPotFuncCalcCoeff(int gridCount, const GridHeader* const* grids, const char* teachingTable,
                               int classColumn, double* weights, int degreeCount, const CommonExtent* /*window*/,
                               int cellChoice, int weighting, const char* coefficientTable, ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        const GridInput input(gridCount, grids, weights, cellChoice, weighting);
        const std::string table = spatial::tablePathOf(teachingTable);
        const std::string path = input.outputBeside(table, coefficientTable);

        Progress progress(callback);
        Lesson lesson(input, table, classColumn, path, progress);
        progress.setStage(80, 85);
        ShuffleSamples(lesson.samples, progress);
        progress.setStage(85, 100);
        const HermiteBasis basis(int(lesson.features->count()), degreeCount);
        // The table gets the coefficients alone, without the values or colours of the classes.
        // luPotFuncMakeClass therefore needs the class count and colours from its caller, and the
        // same number of terms, which follows from the features and degreeCount.
        WriteCoefficientTable(path, TrainPotentialFunctions(basis, lesson.classCount(), lesson.samples, progress));
    });
}

LuErrorCode luPotFuncMakeClass(int gridCount, const GridHeader* const* grids, const char* coefficientTable,
                               int /*ignored*/, double* weights, int degreeCount, const CommonExtent* window,
                               int cellChoice, int weighting, int classCount, const std::uint8_t* colours,
                               const char* output, ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        const GridInput input(gridCount, grids, weights, cellChoice, weighting);
        gridfile::requireArguments(colours);
        require(classCount >= 2, status::tooFewClasses);
        const std::string table = spatial::tablePathOf(coefficientTable);
        const std::string path = input.outputBeside(table, output);

        Progress progress(callback);
        const CommonLattice lattice = PrepareCommonGrids(input, path, 5, progress);
        const CellFeatures features = featuresOf(input, lattice, 30, progress);
        stopUnless(progress.reportPercent(70));
        const Classifier classifier =
            ReadCoefficientTable(table, HermiteBasis(int(features.count()), degreeCount), classCount);

        std::vector<ClassItem> items;
        // Takes three bytes for each class and three more for the background, so two classes need
        // 9 bytes. The names count from 1, since the values once taught aren't known here: what
        // the learning run calls "Class 5" may be "Class 1" in this grid.
        for (int number = 1; number <= classCount + 1; ++number, colours += 3)
            items.push_back({number <= classCount ? "Class " + std::to_string(number) : "Background",
                             {colours[0], colours[1], colours[2]}});
        gridfile::GridCreation grid = createClassifiedGrid(path, lattice, input.clause(), items);
        progress.setStage(80, 95);
        WriteClassifiedGrid(grid, features, classifier, window, progress);
        stopUnless(progress.reportPercent(100));
        finishClassifiedGrid(grid, input, table);
    });
}

}  // namespace potfunc
