#include "spatial/algebra/query_logic.h"

#include "spatial/operation.h"

namespace spatial {
namespace {

constexpr std::uint16_t noConnector = 0;

void check(bool isSound) {
    require(isSound, status::badQueryLogic);
}

bool isFilled(std::span<const GridQueryCondition> conditions, int index) {
    return index >= 0 && index < std::ssize(conditions) && conditions[index].grid != nullptr &&
           conditions[index].comparison <= QueryIsNull;
}

}  // namespace

std::vector<std::uint16_t> toPostfix(const std::uint16_t* codes, std::span<const GridQueryCondition> conditions) {
    std::vector<std::uint16_t> postfix;
    std::vector<std::uint16_t> connectorOfLevel{noConnector};
    bool wantsOperand = true;
    /// Joins the operand that is now complete, a condition or a group, to those before it in its level.
    const auto endOperand = [&] {
        if (connectorOfLevel.back() != noConnector) postfix.push_back(connectorOfLevel.back());
    };
    for (const std::uint16_t* code = &given(codes); *code != QueryEnd; ++code) {
        switch (*code) {
            case QueryGroupStart:
                check(wantsOperand);
                connectorOfLevel.push_back(noConnector);
                break;
            case QueryAnd:
            case QueryOr:
                check(!wantsOperand && (connectorOfLevel.back() == noConnector || connectorOfLevel.back() == *code));
                connectorOfLevel.back() = *code;
                wantsOperand = true;
                break;
            case QueryGroupEnd:
                check(!wantsOperand && connectorOfLevel.size() > 1);
                connectorOfLevel.pop_back();
                endOperand();
                break;
            default:
                check(wantsOperand && isFilled(conditions, *code - QueryFirstCondition));
                postfix.push_back(*code);
                wantsOperand = false;
                endOperand();
        }
    }
    check(!wantsOperand && connectorOfLevel.size() == 1);
    return postfix;
}

}  // namespace spatial
