/*
 * Writes what a classifier yields and stores the classifier itself. A classified grid is created
 * with its list of classes, then WriteClassifiedGrid fills it in parallel: each worker reads
 * features, decides classes and writes whole blocks of rows, with background wherever the window
 * or a null excludes a cell. The coefficient table is written with one row for each discriminant
 * and one field for each term, and ReadCoefficientTable turns it back into an equal arrangement
 * for a later run.
 */
#include "engines/analysis/potfunc/outputs.h"

#include <algorithm>
#include <cmath>

#include "engines/analysis/plain_status.h"
#include "engines/analysis/result_table.h"
#include "platform/parallel.h"

namespace potfunc {
namespace {

using gridfile::require;

/// The cells `first` to `end` - 1 of a row or column.
struct Reach {
    int first;
    int end;
};

/// Each side of a window counts from the node at or before it.
Reach reachOf(double from, double to, double origin, double cellSize, int count) {
    const auto nodeOf = [&](double place) {
        // The cap comes before the conversion to int, which a window far away would otherwise
        // overflow.
        const double cells = analysis::wholeCellsIn(std::abs(place - origin), cellSize);
        return std::copysign(std::fmin(cells, count), place - origin);
    };
    const int first = int(std::max(nodeOf(from), 0.0));
    // With origin 100, cell size 10 and 50 nodes, a window from 125 to 148 gives the cells 2 to 4,
    // so `end` is 5. A window beyond the last node, or one whose sides are reversed by a cell or
    // more, gives an empty reach, as `end` can't fall below `first`.
    return {first, std::clamp(int(nodeOf(to)) + 1, first, count)};
}

}  // namespace

gridfile::GridCreation createClassifiedGrid(const std::string& path, const analysis::CommonLattice& lattice,
                                            const char* clause, std::span<const ClassItem> items) {
    return gridfile::failingAs(status::gridNotCreated, [&] {
        const auto nodes = gridfile::Lattice::fromCorner(lattice.origin().x, lattice.origin().y, lattice.cellSize(),
                                                         lattice.columns(), lattice.rows());
        gridfile::GridCreation grid(
            {path, clause, nodes, gridfile::GridType::Classified, gridfile::storageForClasses(int(items.size()))});
        // The order of the items matters: WriteClassifiedGrid stores class k as k + 1 and the
        // background as the number after the last class.
        for (const ClassItem& item : items) grid.addClass(item.text, item.colour);
        return grid;
    });
}

void WriteClassifiedGrid(gridfile::GridCreation& grid, const CellFeatures& features, const Classifier& classifier,
                         const CommonExtent* window, platform::Progress& progress) {
    const analysis::CommonLattice& lattice = features.lattice();
    Reach columns{0, lattice.columns()};
    Reach rows{0, lattice.rows()};
    if (window) {
        columns = reachOf(window->xmin, window->xmax, lattice.origin().x, lattice.cellSize(), lattice.columns());
        rows = reachOf(window->ymin, window->ymax, lattice.origin().y, lattice.cellSize(), lattice.rows());
    }
    // Four classes are stored as 1 to 4, and the background is 5.
    const auto background = std::uint16_t(classifier.classCount() + 1);
    const auto width = std::size_t(columns.end - columns.first);

    struct Buffers {
        std::vector<double> features;
        std::vector<double> scratch;
        std::vector<int> decided;
        std::vector<std::uint16_t> cells;
    };
    std::vector<Buffers> buffers(platform::workerCount());
    // The first `width` features are the first feature of each cell, which is NaN where any grid
    // is null. Such cells are decided along with the rest, and the result is then replaced.
    const auto classifyRow = [&](int row, Buffers& own, std::uint16_t* cells) {
        own.decided.resize(width);
        features.readRow(row, columns.first, width, own.features);
        classifier.DecideClass(own.features.data(), width, own.decided, own.scratch);
        for (std::size_t i = 0; i < width; ++i)
            cells[i] = std::isnan(own.features[i]) ? background : std::uint16_t(own.decided[i] + 1);
    };

    constexpr std::size_t productsPerShare = 1 << 21;
    const std::size_t productsPerCell = classifier.classCount() * classifier.discriminants().front().size();
    // Evens out the work of a share. With 4 classes, 8 terms and 4000 columns it is 2097152 / 32 /
    // 4000 + 1 = 17 rows; the 1 keeps the grain above 0 for large bases. The line before needs at
    // least one discriminant, so two classes.
    const std::size_t grain = productsPerShare / productsPerCell / lattice.columns() + 1;
    analysis::stopUnless(platform::parallelFor(lattice.rows(), grain, progress, [&](platform::Share share) {
        Buffers& own = buffers[share.worker];
        // Filled anew for each share, because the buffer still holds the worker's last one and
        // cells outside the window are skipped below.
        own.cells.assign((share.end - share.begin) * lattice.columns(), background);
        for (std::size_t fileRow = share.begin; fileRow < share.end; ++fileRow) {
            // The file begins with the row of greatest y, while the lattice counts from its origin
            // upwards: of 100 rows, file row 0 is lattice row 99.
            const int row = lattice.rows() - 1 - int(fileRow);
            if (row < rows.first || row >= rows.end || width == 0) continue;
            classifyRow(row, own, &own.cells[(fileRow - share.begin) * lattice.columns() + columns.first]);
        }
        // Shares may end in any order, so each names the file row at which its block begins.
        grid.writeRows(int(share.begin), own.cells);
    }));
}

void WriteCoefficientTable(const std::string& path, const Classifier& classifier) {
    std::vector<tabrix::TbxlFieldInfo> fields;
    // The fields are taken from the first discriminant, so there must be one, and all must have
    // equally many coefficients.
    for (std::size_t term = 1; term <= classifier.discriminants().front().size(); ++term)
        fields.push_back(tabrix::makeFieldInfo("Coeff#" + std::to_string(term), tabrix::FieldType::Float));
    const auto table = analysis::createResultTable(path, std::move(fields));
    for (const Classifier::Discriminant& coefficients : classifier.discriminants()) {
        std::vector<tabrix::Cell> cells;
        for (const double coefficient : coefficients) cells.emplace_back(analysis::asInTable(coefficient));
        table->add(cells);
    }
    table->finish();
}

Classifier ReadCoefficientTable(const std::string& path, const HermiteBasis& basis, int classCount) {
    return gridfile::failingAs(status::preparationFailed, [&] {
        tabrix::Table table = tabrix::Table::open(path);
        // For 8 terms and 4 classes this demands 8 fields and 3 rows. It also keeps the size of
        // the vector below from being negative.
        require(std::size_t(table.fieldCount()) == basis.termCount() && table.rowCount() == classCount - 1,
                status::preparationFailed, path + " was made with other settings");
        std::vector<Classifier::Discriminant> discriminants(classCount - 1);
        // Table rows and fields count from 1, discriminants from 0. A field without a number
        // becomes the coefficient 0 instead of being left out, which would shift the later
        // coefficients to wrong terms.
        for (int row = 1; row < classCount; ++row) {
            require(table.fetch(row), status::preparationFailed, path + " lacks row " + std::to_string(row));
            for (int field = 1; field <= table.fieldCount(); ++field)
                discriminants[row - 1].push_back(table.number(field).value_or(0));
        }
        return Classifier(basis, std::move(discriminants));
    });
}

}  // namespace potfunc
