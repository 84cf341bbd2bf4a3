/*
 * Writes a grid as plain text, either as a list of nodes with x, y and value, or as a header
 * followed by the rows of cells. Both writers make one row per piece, so the text of a row must
 * not depend on another row. In the second form a classified grid gets new class numbers, which
 * the header and the cells share, so the header is made first.
 */
#include <algorithm>

#include "spatial/export/formats.h"
#include "spatial/grids/class_list.h"
#include "tables/Tabrix.h"

namespace spatial {
namespace {

constexpr std::string_view lineEnd = ExportText::lineEnd;

/// Readers want the classes numbered without gaps.
Renumbering writeClassLines(const gridfile::GridHeader& grid, ExportText& text) {
    // Indexed by the old number: classes 2, 5 and 9 become 1, 2 and 3.
    Renumbering numbers(grid.classes->highest + 1);
    ExportText lines;
    int count = 0;
    for (std::uint32_t number = 1; number < numbers.size(); ++number) {
        const gridfile::ClassDictItem* item = grid.classes->find(number);
        if (item == nullptr) continue;
        numbers[number] = static_cast<float>(++count);
        std::string name = classText(grid, *item);
        // A line break in a name would split the class line in two.
        std::ranges::replace_if(name, [](char c) { return c == '\r' || c == '\n'; }, ' ');
        const gridfile::Rgb colour = item->colour();
        lines << count << " " << tabrix::QuoteField(name) << " " << colour.red << " " << colour.green << " "
              << colour.blue << lineEnd;
    }
    // The count comes first in the file but is known only after the loop, hence the separate text
    // for the lines.
    text << "nclasses " << count << lineEnd << lines.bytes();
    return numbers;
}

}  // namespace

bool writeXyz(ExportFile& out) {
    return out.writePieces(out.lattice().nrows, [&](int row, ExportText& text) {
        const std::vector<float> values = out.row(row);
        // The y is the same along the row, so its text is made once.
        ExportText y;
        y << "\t" << out.lattice().y(row) << "\t";
        for (int column = 0; column < std::ssize(values); ++column) {
            if (!gridfile::isNull(values[column]))
                text << out.lattice().x(column) << y.bytes() << values[column] << lineEnd;
        }
    });
}

bool writeTextGrid(ExportFile& out) {
    const Lattice& lattice = out.lattice();
    const bool isClassified = out.grid().isClassified();
    ExportText header;
    header << "ncols " << lattice.ncols << lineEnd << "nrows " << lattice.nrows << lineEnd;
    // The header names the outer corner of the cell, half a cell from the node: xmin 100 with cell
    // size 10 gives 95.
    header << "xllcorner " << lattice.xmin - lattice.cellSize() / 2 << lineEnd;
    header << "yllcorner " << lattice.ymin - lattice.cellSize() / 2 << lineEnd;
    header << "cellsize " << lattice.cellSize() << lineEnd;
    const Renumbering numbers = isClassified ? writeClassLines(out.grid(), header) : Renumbering();
    if (!isClassified) header << "nodata_value " << out.nullValue() << lineEnd;
    out.write(header);
    // The new class numbers begin at 1, which leaves 0 free for nulls.
    const float null = isClassified ? 0 : out.nullValue();
    return out.writePieces(lattice.nrows, [&](int row, ExportText& text) {
        std::vector<float> cells = out.row(row);
        if (isClassified) renumber(cells, numbers);
        // Must stay a reference, since the last cell is recognised by its address.
        for (const float& cell : cells) {
            text << (gridfile::isNull(cell) ? null : cell) << (&cell == &cells.back() ? lineEnd : " ");
        }
    });
}

}  // namespace spatial
