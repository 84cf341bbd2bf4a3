/*
 * Registers benchmark workloads, supplies their input and times them. Constructing a Workload puts
 * its address in one list, which all() hands out. A Run turns the size text into a number, gives
 * the workload's body points or heights, and prints one result line from measure(). Input found in
 * the BENCH_DATA folder goes before generated input, which depends on nothing but the size, so
 * that repeated runs see the same data.
 */
#include "harness/workload.h"

#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <stdexcept>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/path.h"

namespace harness {
namespace {

/// A first run shorter than this only warms caches and threads.
constexpr double warmUpSeconds = 2.0;

// The list is local to the function because workloads at namespace scope register during static
// initialisation, in no fixed order across files; the first call creates it, whichever comes
// first.
std::vector<const Workload*>& workloads() {
    static std::vector<const Workload*> list;
    return list;
}

// "100k" loses its k, reads as 100 and becomes 100000. Capital suffixes are not taken for factors.
std::size_t parseSize(std::string_view text) {
    const std::size_t factor = text.ends_with('m') ? 1'000'000 : text.ends_with('k') ? 1000 : 1;
    if (factor > 1) text.remove_suffix(1);
    const auto number = platform::parseInteger(text);
    if (!number || *number <= 0) throw std::invalid_argument("a size reads like 4000, 100k or 1m");
    return std::size_t(*number) * factor;
}

/// The records of a file that other libraries are measured on too; none when it isn't there.
template <class Record>
std::vector<Record> loadInput(const std::string& name) {
    const char* folder = std::getenv("BENCH_DATA");
    if (!folder || !platform::fileExists(platform::joinPath(folder, name))) return {};
    platform::File file(platform::joinPath(folder, name), platform::OpenMode::Read);
    // The length of the file sets the count: a BenchPoint takes 24 bytes, so 2,400,000 bytes give
    // 100,000 points.
    std::vector<Record> records(file.size() / sizeof(Record));
    file.read(records.data(), records.size() * sizeof(Record));
    return records;
}

double landscape(double x, double y) {
    return 500 + 300 * std::sin(x / 6000) * std::cos(y / 4500) + 40 * std::sin(x / 700 + y / 1100) + x / 500;
}

double peakMegabytes() {
    // Linux counts ru_maxrss in kilobytes. It is the peak of the whole process, input included,
    // and never falls between runs.
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) / 1024;
}

}  // namespace

Run::Run(std::string kind, std::string sizeText, int repetitions)
    : kind_(std::move(kind)), sizeText_(std::move(sizeText)), size_(parseSize(sizeText_)), repetitions_(repetitions) {}

std::vector<BenchPoint> Run::points() const {
    auto points = loadInput<BenchPoint>("points-" + sizeText_ + ".f64");
    if (!points.empty()) return points;
    std::mt19937_64 random(size_);
    // The upper 53 bits fill the mantissa of a double exactly, giving values from 0 up to but not
    // including 1. Standard distributions may differ between libraries; this gives the same points
    // with each.
    const auto unit = [&] { return double(random() >> 11) * 0x1p-53; };
    points.resize(size_);
    for (BenchPoint& point : points) {
        point.x = unit() * benchExtent;
        point.y = unit() * benchExtent;
        point.z = landscape(point.x, point.y) + 10 * (unit() - 0.5);
    }
    return points;
}

std::vector<float> Run::heights() const {
    auto heights = loadInput<float>("dem-" + sizeText_ + ".f32");
    if (!heights.empty()) return heights;
    // Heights are taken at the centres of cells: 4000 a side makes cells of 25 m, the first centre
    // at 12.5 m.
    const double cell = benchExtent / double(size_);
    heights.reserve(size_ * size_);
    for (std::size_t row = 0; row < size_; ++row)
        for (std::size_t column = 0; column < size_; ++column)
            heights.push_back(float(landscape((double(column) + 0.5) * cell, (double(row) + 0.5) * cell)));
    return heights;
}

void Run::measure(const std::function<double()>& work, const std::function<void()>& prepare) const {
    std::vector<double> seconds;
    double check = 0;
    for (bool first = true; int(seconds.size()) < repetitions_; first = false) {
        if (prepare) prepare();
        const auto start = std::chrono::steady_clock::now();
        check = work();
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        // A short first run is dropped and replaced: three repetitions of quick work mean four
        // runs, those of work that takes 2 seconds or more mean three.
        if (!first || taken.count() >= warmUpSeconds) seconds.push_back(taken.count());
    }
    std::sort(seconds.begin(), seconds.end());
    const std::string name = kind_ + "-" + sizeText_;
    // With an even number of runs this is the upper of the two middle values.
    std::printf("%s lumatra %.4f %.0f\n", name.c_str(), seconds[seconds.size() / 2], peakMegabytes());
    std::fflush(stdout);
    std::fprintf(stderr, "# %s lumatra min %.4f max %.4f check %.6g\n", name.c_str(), seconds.front(), seconds.back(),
                 check);
}

Workload::Workload(std::string kind, std::vector<std::string> sizes, std::string briefSize,
                   std::function<void(Run&)> body)
    : kind(std::move(kind)), sizes(std::move(sizes)), briefSize(std::move(briefSize)), body(std::move(body)) {
    // The list holds the address, not a copy, so a workload has to stay in place for as long as
    // the list is read.
    workloads().push_back(this);
}

const std::vector<const Workload*>& Workload::all() {
    return workloads();
}

}  // namespace harness
