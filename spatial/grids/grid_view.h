// A grid's cells as floats: values, or the numbers of classes. Null is gridfile::readNullValue.
#pragma once

#include <optional>
#include <span>

#include "gridfile/decimal_numbers.h"
#include "gridfile/grid_reader.h"
#include "gridfile/point_sampler.h"
#include "spatial/region_scan.h"

namespace spatial {

/// Whether a grid's values are directions, such as the aspect of slopes, which come round at 360 degrees.
bool holdsDirections(const gridfile::GridHeader& grid);

void readCells(const gridfile::GridReader& reader, const gridfile::CellBlock& block, std::span<float> cells);

/// The cells at any points. One serves one thread.
class CellSampler {
public:
    explicit CellSampler(const gridfile::GridReader& reader);

    float at(Point point);

private:
    const gridfile::GridHeader* grid_;
    Lattice lattice_;
    gridfile::PointSampler sampler_;
};

/// The number at a point as luGetGridValue gives it; nothing outside, on a null cell and for an unknown class.
std::optional<double> valueAt(gridfile::PointSampler& sampler, Point point);

/// As GridReader::restoreWholeNumbers, of the rows that hold the nodes between two latitudes, and those around points
/// there.
void restoreWholeNumbers(gridfile::GridReader& reader, double north, double south);

/// Has all values of a grid given out as they were written, as text or in a table: restores whole numbers, and returns
/// what finds the others.
gridfile::DecimalNumbers restoreNumbers(gridfile::GridReader& reader);

/// A grid as it looks on another lattice of its coordinate system: node for node where the two lattices are one, else
/// sampled, and null beyond its extent. Any number of threads may read at once.
class GridView {
public:
    GridView(const gridfile::GridHeader& grid, const Lattice& lattice);

    const gridfile::GridHeader& grid() const { return reader_.header(); }
    /// The nodes of the lattice outside this block are null.
    const gridfile::CellBlock& coverage() const { return coverage_; }

    /// As GridReader::restoreWholeNumbers, of the rows that meet the lattice.
    void restoreWholeNumbers();

    /// As many whole rows of the lattice as `cells` holds.
    void readRows(int firstRow, std::span<float> cells) const;
    /// The same, with numeric classes as their values.
    void readNumbers(int firstRow, std::span<float> numbers) const;

private:
    void sample(const gridfile::CellBlock& block, float* cells) const;

    gridfile::GridReader reader_;
    Lattice lattice_;
    gridfile::CellBlock coverage_;
    std::optional<gridfile::NodeIndex> origin_;  ///< the grid's north-west node, when it lies on the lattice
};

}  // namespace spatial
