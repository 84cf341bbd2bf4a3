// The correlation matrix of grids: worked out, written as a table and read from one. Failures are thrown.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engines/analysis/common_lattice.h"
#include "engines/analysis/pc/luPC.h"
#include "engines/analysis/pc/square_matrix.h"
#include "tables/row_writer.h"

namespace pc {

/// The grids' correlations, rounded as their table would be, so that components are the same with or without one.
/// `output` is the table that the result is for, if any. The percentages of `progress` run from `from` to `to`.
SquareMatrix correlate(analysis::Grids grids, const AnalysisExtent* extent, int cellChoice, const std::string& output,
                       platform::Progress& progress, double from, double to);

/// A table being made whose rows have a name, in the column "#", and a number in each other column.
class MatrixTable {
public:
    MatrixTable(const std::string& path, std::span<const std::string> columns);

    /// The names of the columns of numbers, as the table has made them fit.
    std::vector<std::string> columns() const;
    void addRow(std::string_view name, std::span<const double> numbers);

    tabrix::RowWriter& writer() const { return *writer_; }

private:
    std::unique_ptr<tabrix::RowWriter> writer_;
};

/// The table of a matrix, with all its rows but not finished.
MatrixTable writeCorrelation(const std::string& path, analysis::Grids grids, const SquareMatrix& matrix);

struct NamedMatrix {
    std::vector<std::string> names;
    SquareMatrix matrix;
};

/// Reads such a table, mirroring the part above the diagonal. Throws status::correlationUnreadable.
NamedMatrix readCorrelation(const std::string& path);

}  // namespace pc
