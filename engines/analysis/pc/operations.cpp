#include <algorithm>
#include <cmath>

#include "engines/analysis/pc/components.h"
#include "engines/analysis/plain_status.h"
#include "engines/analysis/result_table.h"
#include "gridfile/input_guard.h"
#include "platform/file_set.h"

namespace pc {
namespace {

using analysis::Grids;
using gridfile::require;

/// Shows the Grid Manager's progress window for as long as it lives, when there is a callback.
class ShownProgress : public platform::Progress {
public:
    ShownProgress(const char* title, unsigned start, unsigned end, ProgressCallback callback) : Progress(callback) {
        if (!hasListener()) return;
        require(start <= end && end <= 100, status::badProgressRange);
        spatial::luInitProgress(title, std::int32_t(start));
        setStage(start, end);
    }
    ~ShownProgress() {
        if (hasListener()) spatial::luDestroyProgress();
    }
    ShownProgress(const ShownProgress&) = delete;
    ShownProgress& operator=(const ShownProgress&) = delete;
};

Grids gridsToCompare(const GridHeader* const* grids, int count) {
    require(count >= 2, status::tooFewGrids);
    return analysis::continuousGrids(grids, count);
}

/// The places of the three tables of the components. They differ from each other and from the correlation table.
struct ComponentPaths {
    ComponentPaths(const PcTableNames& names, const std::string& correlation, Grids inputs)
        : eigenvectors(analysis::resultPathOf(names.eigenvectors, inputs)),
          variance(analysis::resultPathOf(names.variance, inputs)),
          loadings(analysis::resultPathOf(names.loadings, inputs)) {
        const auto placeOf = [](const std::string& path) {
            return platform::resolvePath(platform::absolutePath(path));
        };
        std::vector places{placeOf(correlation)};
        for (const std::string& path : {eigenvectors, variance, loadings}) {
            gridfile::refuseToReplace(path, correlation);
            const std::string place = placeOf(path);
            require(std::ranges::count(places, place) == 0, status::outOfRange, path + " is named twice");
            places.push_back(place);
        }
    }

    std::string eigenvectors;
    std::string variance;
    std::string loadings;
};

/// Adds the three tables to those that are made already, and puts all in their places.
void finishWithComponents(std::vector<MatrixTable> tables, const Components& components, const ComponentPaths& paths,
                          std::span<const std::string> gridNames) {
    tables.push_back(components.writeEigenvectors(paths.eigenvectors));
    tables.push_back(components.writeVariance(paths.variance));
    tables.push_back(components.writeLoadings(paths.loadings, gridNames));
    platform::FileSet files;
    for (const MatrixTable& table : tables) table.writer().finishInto(files);
    files.commit();
}

}  // namespace

LuErrorCode luCorrelationGRD(int gridCount, const GridHeader* const* grids, const AnalysisExtent* extent,
                             const char* table, int cellChoice, unsigned progressStart, unsigned progressEnd,
                             ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        require(gridCount >= 0, status::negativeCount);
        ShownProgress progress("Calculating Correlation Matrix", progressStart, progressEnd, callback);
        const Grids inputs = gridsToCompare(grids, gridCount);
        const std::string path = analysis::resultPathOf(table, inputs);
        const SquareMatrix matrix = correlate(inputs, extent, cellChoice, path, progress, progressStart, progressEnd);
        writeCorrelation(path, inputs, matrix).writer().finish();
    });
}

LuErrorCode luFindPC(const char* correlationTable, const PcTableNames* names, double variancePercent,
                     int componentCount, double loadingCut, unsigned progressStart, unsigned progressEnd,
                     ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        ShownProgress progress("Finding Principal Components...", progressStart, progressEnd, callback);
        const std::string input = spatial::tablePathOf(correlationTable);
        const NamedMatrix correlation = readCorrelation(input);
        const ComponentChoice choice{variancePercent, componentCount, loadingCut};
        choice.check(int(correlation.names.size()));
        const ComponentPaths paths(spatial::given(names), input, {});
        analysis::stopUnless(progress.report(0, 1));
        const Components components(correlation.matrix, choice);
        analysis::stopUnless(progress.report(1, 1));
        finishWithComponents({}, components, paths, correlation.names);
    });
}

LuErrorCode luPrincipalComponents(int gridCount, const GridHeader* const* grids, const AnalysisExtent* extent,
                                  const PcTableNames* names, int cellChoice, double variancePercent, int componentCount,
                                  double loadingCut, unsigned progressStart, unsigned progressEnd,
                                  ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        ShownProgress progress("Principal Components...", progressStart, progressEnd, callback);
        require(gridCount >= 0, status::negativeCount);
        const ComponentChoice choice{variancePercent, componentCount, loadingCut};
        choice.check(gridCount);
        const Grids inputs = gridsToCompare(grids, gridCount);
        const std::string correlationPath = analysis::resultPathOf(spatial::given(names).correlation, inputs);
        const ComponentPaths paths(*names, correlationPath, inputs);

        const SquareMatrix matrix =
            correlate(inputs, extent, cellChoice, correlationPath, progress, progressStart, progressEnd);
        const Components components(matrix, choice);
        std::vector<MatrixTable> tables;
        const std::vector<std::string> gridNames =
            tables.emplace_back(writeCorrelation(correlationPath, inputs, matrix)).columns();
        finishWithComponents(std::move(tables), components, paths, gridNames);
    });
}

LuErrorCode luGridSignificance(int gridCount, const GridHeader* const* grids, double loadingCut, double* significance,
                               ProgressCallback callback) {
    return analysis::plainStatusOf([&] {
        ShownProgress progress("Principal Components...", 0, 100, callback);
        require(gridCount >= 0, status::negativeCount);
        const ComponentChoice choice{.variancePercent = 90, .count = gridCount, .loadingCut = loadingCut};
        choice.check(gridCount);
        const Grids inputs = gridsToCompare(grids, gridCount);
        gridfile::requireArguments(significance);

        const Components components(correlate(inputs, nullptr, 0, {}, progress, 0, 100), choice);
        for (std::size_t grid = 0; grid < inputs.size(); ++grid) {
            for (const double loading : components.loadingsOf(grid)) {
                const double size = analysis::asInTable(std::abs(loading));
                if (size > loadingCut && size > significance[grid]) significance[grid] = size;
            }
        }
    });
}

CLuPC& CLuPC::operator=(const CLuPC& /*other*/) = default;

}  // namespace pc
