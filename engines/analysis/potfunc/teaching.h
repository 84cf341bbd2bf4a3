// From the regions of a teaching table to the samples of their classes. Failures and cancels are thrown.
#pragma once

#include <string>
#include <vector>

#include "engines/analysis/potfunc/cell_features.h"
#include "engines/analysis/potfunc/samples.h"
#include "engines/geometry/rings/indexed_ring.h"

namespace potfunc {

struct TrainingClass {
    int value;  ///< As the table has it
    gridfile::Rgb colour;
};

struct TrainingRegion {
    int classIndex;
    std::vector<geometry::IndexedRing> rings;
    geometry::Box box;
};

struct Teaching {
    /// The classes, in the order of their first regions; at least two.
    std::vector<TrainingClass> classes;
    std::vector<TrainingRegion> regions;
};

/// Refuses a table whose coordinates have another unit than those of a grid, or cannot be converted to them.
void CheckTableUnits(analysis::Grids grids, const std::string& tablePath);

/// The regions that have a class, in the coordinate system of `clause`.
Teaching ReadTrainingRegions(const std::string& tablePath, int classColumn, const std::string& clause);

/// Refuses regions of different classes that both have a cell's centre inside, a tenth of a cell or more from their
/// outlines. The lattice of the cells counts as going on beyond its edges.
void requireSeparateClasses(const Teaching& teaching, const analysis::CommonLattice& lattice,
                            platform::Progress& progress);

/// The cells with values that lie strictly inside the regions, in the order of the table and from the south. No class
/// gets more of them than the smallest class covers.
Samples SelectTrainingSamples(const Teaching& teaching, const CellFeatures& features, platform::Progress& progress);

}  // namespace potfunc
