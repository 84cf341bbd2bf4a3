#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "spatial/records.h"

namespace spatial {

/// A chain of calculator steps, rearranged to run over many nodes at once: each of the caller's cells becomes a
/// register of some hundred values, and each step one loop. The caller's steps and cells are only read.
class CalculatorProgram {
public:
    /// Translates the steps. Throws status::outOfRange for an unknown opcode or a missing argument.
    explicit CalculatorProgram(const GridCalcStep* first);

    /// The GridIds that take part, each once.
    const std::vector<std::int32_t>& grids() const { return grids_; }

    /// The values of one grid at the nodes of the results.
    struct Input {
        std::vector<float> cells;
        double tolerance = 0;  ///< that of its storage
    };

    /// Computes the results from `inputs`, one for each of grids(). Any number of threads may run at once. Throws
    /// status::plainBadLogarithm. Returns whether all are whole numbers, such as codes: the floats don't tell, since
    /// above 8.4 million each is whole.
    bool run(std::span<const Input> inputs, std::span<float> results) const;

private:
    static constexpr int none = -1;

    struct Register {
        const double* cell;
        double initialValue;
        int input = none;  ///< an index into grids_
        bool isWritten = false;
        bool isCutToWhole = false;  ///< it leads, through whatever steps, into a remainder or a whole quotient
    };
    struct Instruction {
        std::int32_t opcode;
        int first;
        int second;
        int destination;
    };

    void addStep(const GridCalcStep& step);
    int registerOf(const double* cell, std::int32_t grid);

    std::vector<Register> registers_;
    std::vector<Instruction> instructions_;
    std::vector<std::int32_t> grids_;
    int result_ = none;
};

}  // namespace spatial
