// DXF files that hold nothing but an ENTITIES section.
#include <algorithm>
#include <array>

#include "spatial/export/formats.h"

namespace spatial {
namespace {

/// The group codes.
enum Group : int {
    EntityType = 0,
    Name = 2,
    Layer = 8,
    X = 10,
    Y = 20,
    Z = 30,
    VerticesFollow = 66,
    Flags = 70,
    MeshRows = 71,
    MeshColumns = 72,
};

constexpr int polygonMeshFlag = 16;
constexpr int meshVertexFlag = 64;
constexpr int cellsPerMeshSide = 255;

void put(ExportText& text, int group, auto value) {
    text << group << ExportText::lineEnd << value << ExportText::lineEnd;
}

void beginEntity(ExportText& text, std::string_view type) {
    put(text, EntityType, type);
    put(text, Layer, "GRID");
}

void putCorner(ExportText& text, double x, double y, float z, int corner = 0) {
    put(text, X + corner, x);
    put(text, Y + corner, y);
    put(text, Z + corner, z);
}

bool writeEntities(ExportFile& out, int count, const std::function<void(int, ExportText&)>& make) {
    ExportText head;
    put(head, EntityType, "SECTION");
    put(head, Name, "ENTITIES");
    out.write(head);
    if (!out.writePieces(count, make)) return false;
    ExportText tail;
    put(tail, EntityType, "ENDSEC");
    put(tail, EntityType, "EOF");
    out.write(tail);
    return true;
}

void putMesh(const ExportFile& out, const gridfile::CellBlock& block, ExportText& text) {
    beginEntity(text, "POLYLINE");
    put(text, VerticesFollow, 1);
    putCorner(text, 0, 0, 0);
    put(text, Flags, polygonMeshFlag);
    put(text, MeshRows, block.rows);
    put(text, MeshColumns, block.columns);
    const std::vector<float> values = out.cells(block);
    auto value = values.begin();
    for (int row = block.firstRow; row < block.firstRow + block.rows; ++row) {
        for (int column = block.firstColumn; column < block.firstColumn + block.columns; ++column) {
            beginEntity(text, "VERTEX");
            putCorner(text, out.lattice().x(column), out.lattice().y(row), out.orNullValue(*value++));
            put(text, Flags, meshVertexFlag);
        }
    }
    beginEntity(text, "SEQEND");
}

}  // namespace

bool writeDxfPoints(ExportFile& out) {
    return writeEntities(out, out.lattice().nrows, [&](int row, ExportText& text) {
        const std::vector<float> values = out.row(row);
        for (int column = 0; column < std::ssize(values); ++column) {
            if (gridfile::isNull(values[column])) continue;
            beginEntity(text, "POINT");
            putCorner(text, out.lattice().x(column), out.lattice().y(row), values[column]);
        }
    });
}

bool writeDxfMeshes(ExportFile& out) {
    const Lattice& lattice = out.lattice();
    const auto meshesFor = [](int nodes) { return (nodes - 2) / cellsPerMeshSide + 1; };
    const int across = meshesFor(lattice.ncols);
    return writeEntities(out, across * meshesFor(lattice.nrows), [&](int mesh, ExportText& text) {
        const int row = mesh / across * cellsPerMeshSide;
        const int column = mesh % across * cellsPerMeshSide;
        putMesh(out,
                {row, column, std::min(cellsPerMeshSide + 1, lattice.nrows - row),
                 std::min(cellsPerMeshSide + 1, lattice.ncols - column)},
                text);
    });
}

bool writeDxfFaces(ExportFile& out) {
    // Counter-clockwise from the south-west, so that the faces look up.
    constexpr std::array<gridfile::NodeIndex, 4> corners{{{1, 0}, {1, 1}, {0, 1}, {0, 0}}};
    const Lattice& lattice = out.lattice();
    return writeEntities(out, lattice.nrows - 1, [&](int row, ExportText& text) {
        const std::vector<float> values = out.cells(lattice.wholeRows(row, 2));
        for (int column = 0; column + 1 < lattice.ncols; ++column) {
            beginEntity(text, "3DFACE");
            for (int corner = 0; corner < std::ssize(corners); ++corner) {
                const auto [down, right] = corners[corner];
                putCorner(text, lattice.x(column + right), lattice.y(row + down),
                          out.orNullValue(values[down * lattice.ncols + column + right]), corner);
            }
        }
    });
}

}  // namespace spatial
