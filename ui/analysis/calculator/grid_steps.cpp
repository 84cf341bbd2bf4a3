#include "ui/analysis/calculator/grid_steps.h"

#include <set>

#include "ui/frame/session/messages.h"

namespace gridman {

std::vector<spatial::GridCalcStep> gridCalcSteps(const Expression& expression, const GridBindings& grids) {
    const auto gridOf = [&grids](const ValueCell* cell) { return grids.contains(cell) ? grids.at(cell) : 0; };
    std::set<const ValueCell*> results;
    const auto varies = [&](const ValueCell* cell) { return grids.contains(cell) || results.contains(cell); };

    std::vector<spatial::GridCalcStep> steps;
    for (const TOperation& operation : expression.operations()) {
        if (operation.isIdleCall()) {
            throw EMathParserError(TranslateText("The expression has no result."),
                                   {operation.place, TranslateText("GridMath cannot be used with grids.")});
        }
        if (!varies(operation.firstArgument) && !varies(operation.secondArgument)) {
            operation.run();
            continue;
        }
        results.insert(operation.destination);
        steps.push_back({operation.firstArgument, operation.secondArgument, operation.destination,
                         gridOf(operation.firstArgument), gridOf(operation.secondArgument), operation.procedure->opcode,
                         nullptr});
    }
    for (std::size_t index = 1; index < steps.size(); ++index) steps[index - 1].next = &steps[index];
    return steps;
}

}  // namespace gridman
