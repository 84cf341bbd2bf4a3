#include <limits>
#include <vector>

#include "spatial/operation.h"

namespace spatial {
namespace {

ProgressCallback scriptProgress = nullptr;
ProgressTextCallback scriptProgressText = nullptr;

int callScriptProgress(int percent) {
    return scriptProgress != nullptr ? scriptProgress(percent) : 1;
}

int callScriptProgressText(const char* text) {
    return scriptProgressText != nullptr ? scriptProgressText(text) : 1;
}

constexpr std::int32_t noCell = -1;

}  // namespace

ProgressCallback VBInitCallBackStdCall(ProgressCallback scriptCallback) {
    if (scriptCallback != callScriptProgress) scriptProgress = scriptCallback;
    return scriptCallback != nullptr ? callScriptProgress : nullptr;
}

ProgressTextCallback VBInitTextCallBackStdCall(ProgressTextCallback scriptCallback) {
    if (scriptCallback != callScriptProgressText) scriptProgressText = scriptCallback;
    return scriptCallback != nullptr ? callScriptProgressText : nullptr;
}

LuErrorCode QxGridCalculator(std::int32_t stepCount, const std::int32_t* opcodes, const std::int32_t* firstCells,
                             const std::int32_t* secondCells, const std::int32_t* destinationCells,
                             std::int32_t cellCount, const double* cellValues, const std::int32_t* cellGrids,
                             const char* output, const char* description, const char* zUnits, std::int32_t zUnitCode,
                             ProgressCallback progress) {
    return runOperation([&] {
        if (stepCount <= 0 || cellCount <= 0) return status::plainCancelled;
        gridfile::requireArguments(opcodes, firstCells, secondCells, destinationCells, cellValues, cellGrids);
        std::vector<double> cells(cellValues, cellValues + cellCount);
        const auto cellAt = [&](std::int32_t index) {
            require(index >= noCell && index < cellCount, status::outOfRange, "a step names a cell that is not there");
            return index != noCell ? &cells[index] : nullptr;
        };
        const auto gridAt = [&](std::int32_t index) { return index != noCell ? cellGrids[index] : 0; };
        std::vector<GridCalcStep> steps(stepCount);
        for (int i = 0; i < stepCount; ++i) {
            steps[i] = {cellAt(firstCells[i]),
                        cellAt(secondCells[i]),
                        cellAt(destinationCells[i]),
                        gridAt(firstCells[i]),
                        gridAt(secondCells[i]),
                        opcodes[i],
                        i + 1 < stepCount ? &steps[i + 1] : nullptr};
        }
        return luGridCalculator(steps.data(), output, description, zUnits, static_cast<std::uint8_t>(zUnitCode),
                                progress);
    });
}

LuErrorCode QxViewShed(std::int32_t count, const double* x, const double* y, std::int32_t method,
                       std::int32_t radiusUnit, const double* height, const double* offset, const double* radius,
                       GridHeader* grid, const char* output, const char* description, std::int32_t curvature,
                       ProgressCallback progress) {
    return runOperation([&] {
        require(count > 0 && count <= std::numeric_limits<std::int16_t>::max(), status::outOfRange);
        gridfile::requireArguments(x, y, height, offset, radius);
        const auto narrow = [](std::int32_t code) { return static_cast<std::int16_t>(code); };
        std::vector<ViewPoint> points(count);
        std::vector<ViewPoint*> addresses(count);
        for (int i = 0; i < count; ++i) {
            points[i] = {narrow(method), narrow(radiusUnit), x[i], y[i], *height, *offset, *radius};
            addresses[i] = &points[i];
        }
        return luViewShed(narrow(count), addresses.data(), grid, output, description, narrow(curvature), progress);
    });
}

}  // namespace spatial
