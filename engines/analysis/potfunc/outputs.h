// The files of the classifier: the classified grid and the table of coefficients. Failures and cancels are thrown.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "engines/analysis/potfunc/cell_features.h"
#include "engines/analysis/potfunc/classifier.h"
#include "gridfile/grid_creation.h"

namespace potfunc {

struct ClassItem {
    std::string text;
    gridfile::Rgb colour;
};

/// Begins the grid over the whole lattice. The items get the numbers from 1; the last is the background.
gridfile::GridCreation createClassifiedGrid(const std::string& path, const analysis::CommonLattice& lattice,
                                            const char* clause, std::span<const ClassItem> items);

/// Fills all cells of such a grid, but doesn't finish it. `window` may be null.
void WriteClassifiedGrid(gridfile::GridCreation& grid, const CellFeatures& features, const Classifier& classifier,
                         const CommonExtent* window, platform::Progress& progress);

void WriteCoefficientTable(const std::string& path, const Classifier& classifier);

/// Reads such a table. Throws status::preparationFailed unless it has a field a term and rows for that many classes.
Classifier ReadCoefficientTable(const std::string& path, const HermiteBasis& basis, int classCount);

}  // namespace potfunc
