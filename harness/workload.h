// Workloads of lumatra-bench. A file in a library's bench/ folder declares its own:
//
//     const harness::Workload delaunay("delaunay", {"100k", "1m"}, "2k", [](harness::Run& run) {
//         const auto points = run.points();
//         run.measure([&] { return double(triangulate(points).size()); });
//     });
//
// "lumatra-bench delaunay-1m" then prints "delaunay-1m lumatra <seconds> <peak MB>"; any other size works too.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "harness/scratch.h"

namespace harness {

/// Points and heights cover a square of this many metres, from the origin.
constexpr double benchExtent = 100'000.0;

struct BenchPoint {
    double x, y, z;
};

/// One call of a workload: its size, its input and the clock.
class Run {
public:
    Run(std::string kind, std::string sizeText, int repetitions);

    /// The number behind the workload's name: 100000 for "idw-100k".
    std::size_t size() const { return size_; }

    /// size() points: those of points-SIZE.f64 in the folder that BENCH_DATA names, else made from a fixed seed.
    std::vector<BenchPoint> points() const;

    /// size() x size() heights, row 0 in the south: those of dem-SIZE.f32 in BENCH_DATA, else made by a formula.
    std::vector<float> heights() const;

    const ScratchFolder& folder() const { return folder_; }

    /// Times `work` and prints the median. `work` returns a number made from its result, which is printed to
    /// standard error with the spread; `prepare` runs untimed before each repetition.
    void measure(const std::function<double()>& work, const std::function<void()>& prepare = {}) const;

private:
    std::string kind_;
    std::string sizeText_;
    std::size_t size_;
    int repetitions_;
    ScratchFolder folder_;
};

struct Workload {
    /// Registers the workload. `sizes` are measured when no name is given, `briefSize` runs with the tests.
    Workload(std::string kind, std::vector<std::string> sizes, std::string briefSize, std::function<void(Run&)> body);

    static const std::vector<const Workload*>& all();

    std::string kind;
    std::vector<std::string> sizes;
    std::string briefSize;
    std::function<void(Run&)> body;
};

}  // namespace harness
