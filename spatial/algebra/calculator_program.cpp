#include "spatial/algebra/calculator_program.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "gridfile/format/vectorised.h"
#include "spatial/coordinates/ground_measure.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

constexpr std::size_t registerLength = 512;
constexpr double leastDivisor = 1e-10;
constexpr double infinity = std::numeric_limits<double>::infinity();
/// Inside the registers null is NaN, which nearly all arithmetic hands on by itself.
constexpr double null = std::numeric_limits<double>::quiet_NaN();

constexpr std::int32_t firstIdleOpcode = 117;
constexpr std::int32_t secondIdleOpcode = 118;

bool isIdle(std::int32_t opcode) {
    return opcode == CalcKeep || opcode == firstIdleOpcode || opcode == secondIdleOpcode;
}

bool cutsToWhole(std::int32_t opcode) {
    return opcode == CalcRemainder || opcode == CalcQuotient;
}

bool takesTwo(std::int32_t opcode) {
    return (opcode >= CalcAdd && opcode <= CalcDivide) || opcode == CalcPower || cutsToWhole(opcode);
}

double orNull(double value) {
    return value > gridfile::nullValue && value < infinity ? value : null;
}

double positive(double value) {
    if (value <= 0) throw StatusError(status::plainBadLogarithm);
    return value;
}

double wholeRemainder(double a, double b) {
    return std::fmod(std::trunc(a), std::trunc(b));
}

double wholeQuotient(double a, double b) {
    return std::round((std::trunc(a) - wholeRemainder(a, b)) / std::trunc(b));
}

struct Operands {
    const double* a;
    const double* b;
    double* result;
    std::size_t count;

    void apply(auto function) const {
        for (std::size_t i = 0; i < count; ++i) {
            if constexpr (std::is_invocable_v<decltype(function), double>) {
                result[i] = orNull(function(a[i]));
            } else {
                result[i] = orNull(function(a[i], b[i]));
            }
        }
    }
};

void execute(std::int32_t opcode, const Operands& on) {
    switch (opcode) {
        case CalcAdd: return on.apply([](double a, double b) { return a + b; });
        case CalcSubtract: return on.apply([](double a, double b) { return a - b; });
        case CalcMultiply: return on.apply([](double a, double b) { return a * b; });
        case CalcDivide: return on.apply([](double a, double b) { return std::abs(b) < leastDivisor ? null : a / b; });
        case CalcSine: return on.apply([](double a) { return std::sin(a); });
        case CalcCosine: return on.apply([](double a) { return std::cos(a); });
        case CalcTangent: return on.apply([](double a) { return std::tan(a); });
        case CalcArctangent: return on.apply([](double a) { return std::atan(a); });
        case CalcLog10: return on.apply([](double a) { return std::log10(positive(a)); });
        case CalcNaturalLog: return on.apply([](double a) { return std::log(positive(a)); });
        case CalcAbsolute: return on.apply([](double a) { return std::abs(a); });
        case CalcPower:
            return on.apply([](double a, double b) { return std::isunordered(a, b) ? null : std::pow(a, b); });
        case CalcSquare: return on.apply([](double a) { return a * a; });
        case CalcSquareRoot: return on.apply([](double a) { return std::sqrt(a); });
        case CalcRadiansToDegrees: return on.apply([](double a) { return a / radiansPerDegree; });
        case CalcDegreesToRadians: return on.apply([](double a) { return a * radiansPerDegree; });
        case CalcNegate: return on.apply([](double a) { return -a; });
        case CalcArcsine: return on.apply([](double a) { return std::asin(a); });
        case CalcArccosine: return on.apply([](double a) { return std::acos(a); });
        case CalcRemainder: return on.apply(wholeRemainder);
        case CalcQuotient: return on.apply(wholeQuotient);
        case CalcCube: return on.apply([](double a) { return a * a * a; });
        case CalcFourthPower: return on.apply([](double a) { return (a * a) * (a * a); });
        case CalcCotangent: return on.apply([](double a) { return 1 / std::tan(a); });
        default: return;
    }
}

LU_VECTORISED void load(std::span<const float> cells, double* values) {
    for (std::size_t i = 0; i < cells.size(); ++i) values[i] = orNull(cells[i]);
}

/// A 13 may come back from its grid as 12.9995, which would be cut to 12, and times 1000 be another code.
LU_VECTORISED void restoreWholeNumbers(std::span<double> values, double tolerance) {
    for (double& value : values) {
        const double whole = std::rint(value);
        value = std::abs(value - whole) <= tolerance ? whole : value;
    }
}

/// Null is whole, too.
LU_VECTORISED bool areWhole(std::span<const double> values) {
    constexpr double rounding = 1e-6;  // of some steps' arithmetic
    std::uint64_t others = 0;          // as wide as a double, else the loop isn't vectorised
    for (const double value : values) others |= std::uint64_t{std::abs(value - std::rint(value)) > rounding};
    return others == 0;
}

LU_VECTORISED void store(const double* values, std::span<float> cells) {
    for (std::size_t i = 0; i < cells.size(); ++i) {
        cells[i] = static_cast<float>(values[i] <= std::numeric_limits<float>::max() ? values[i] : gridfile::nullValue);
    }
}

}  // namespace

CalculatorProgram::CalculatorProgram(const GridCalcStep* first) {
    for (const GridCalcStep* step = first; step != nullptr; step = step->next) addStep(*step);
    for (auto step = instructions_.rbegin(); step != instructions_.rend(); ++step) {
        if (!cutsToWhole(step->opcode) && !registers_[step->destination].isCutToWhole) continue;
        registers_[step->first].isCutToWhole = true;
        if (takesTwo(step->opcode)) registers_[step->second].isCutToWhole = true;
    }
}

void CalculatorProgram::addStep(const GridCalcStep& step) {
    const Instruction instruction{step.opcode, registerOf(step.firstArgument, step.firstGrid),
                                  registerOf(step.secondArgument, step.secondGrid), registerOf(step.destination, 0)};
    result_ = instruction.destination;
    require(result_ != none, status::outOfRange, "a step has no destination");
    if (isIdle(step.opcode)) return;
    require(step.opcode >= CalcAdd && step.opcode <= CalcCotangent, status::outOfRange, "a step has an unknown opcode");
    require(instruction.first != none && (instruction.second != none || !takesTwo(step.opcode)), status::outOfRange,
            "a step lacks an argument");
    registers_[result_].isWritten = true;
    instructions_.push_back(instruction);
}

int CalculatorProgram::registerOf(const double* cell, std::int32_t grid) {
    if (cell == nullptr) return none;
    auto found = std::ranges::find(registers_, cell, &Register::cell);
    if (found == registers_.end()) found = registers_.insert(found, {cell, orNull(*cell)});
    if (grid != 0) {
        found->input = static_cast<int>(std::ranges::find(grids_, grid) - grids_.begin());
        if (found->input == std::ssize(grids_)) grids_.push_back(grid);
    }
    return static_cast<int>(found - registers_.begin());
}

bool CalculatorProgram::run(std::span<const Input> inputs, std::span<float> results) const {
    std::vector<double> values(registers_.size() * registerLength);
    const auto at = [&](int index) { return index != none ? &values[index * registerLength] : nullptr; };
    bool isWhole = true;
    for (std::size_t first = 0; first < results.size(); first += registerLength) {
        const std::size_t count = std::min(registerLength, results.size() - first);
        for (int index = 0; index < std::ssize(registers_); ++index) {
            const Register& source = registers_[index];
            if (source.input != none) {
                const Input& input = inputs[source.input];
                const std::span loaded(at(index), count);
                load(std::span(input.cells).subspan(first, count), loaded.data());
                if (source.isCutToWhole) restoreWholeNumbers(loaded, input.tolerance);
            } else if (first == 0 || source.isWritten) {
                std::fill_n(at(index), count, source.initialValue);
            }
        }
        for (const Instruction& step : instructions_) {
            execute(step.opcode, {at(step.first), at(step.second), at(step.destination), count});
        }
        isWhole = isWhole && areWhole({at(result_), count});
        store(at(result_), results.subspan(first, count));
    }
    return isWhole;
}

}  // namespace spatial
