// Grids for the viewer's tests, as files and in scenes.
#pragma once

#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <string>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/drape_file.h"
#include "gridfile/format/header_image.h"
#include "harness/scratch.h"
#include "viewer/files/bmp_file.h"
#include "viewer/files/grid_reader.h"
#include "viewer/scene/camera.h"

namespace viewer {

inline void PrintTo(Vec3 point, std::ostream* out) {
    *out << '(' << point.x << ", " << point.y << ", " << point.z << ')';
}

MATCHER_P2(IsNear, wanted, tolerance, "") {
    return length(arg - wanted) <= tolerance;
}

/// From 0 to 1 over the unit square, x to the east and y to the north; NaN is a null cell.
using Relief = std::function<double(double x, double y)>;

inline double flat(double, double) {
    return 0;
}

inline double landscape(double x, double y) {
    const auto hill = [=](double hillX, double hillY, double width) {
        return std::exp(-(std::pow(x - hillX, 2) + std::pow(y - hillY, 2)) / (width * width));
    };
    const double roughness = std::sin(37 * x + 5 * std::sin(11 * y)) * std::sin(29 * y + 4 * std::sin(13 * x));
    return 0.06 + 0.85 * hill(0.22, 0.78, 0.17) + 0.45 * hill(0.7, 0.35, 0.2) + 0.04 * roughness;
}

/// Cells of 10 m from the origin, and heights from 100 to 600 m.
inline gridfile::GridFileHeader headerOf(int columns, int rows, double west = 0, double south = 0) {
    return {.lattice = gridfile::Lattice::fromCorner(west, south, 10, columns, rows),
            .description = "sample",
            .coordSys = R"(CoordSys NonEarth Units "m" Bounds (-1000000, -1000000) (1000000, 1000000))",
            .zmin = 100,
            .zmax = 600,
            .zUnits = "metres"};
}

inline std::string gridBytes(const gridfile::GridFileHeader& header, const Relief& relief = flat) {
    const gridfile::HeaderImage image = gridfile::encodeHeader(header);
    std::string bytes(reinterpret_cast<const char*>(image.data()), image.size());
    const int width = gridfile::bytesPerCell(header.storage);
    const gridfile::CellCoding coding(0, 1, width);
    const int columns = header.lattice.ncols;
    const int rows = header.lattice.nrows;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const std::uint32_t code = coding.encode(relief(column / (columns - 1.0), 1 - row / (rows - 1.0)));
            bytes.append(reinterpret_cast<const char*>(&code), width);
        }
    }
    return bytes;
}

/// A drape file and its bitmap for a grid: red in the north-western quarter, and blue elsewhere.
inline std::string writeDrape(const harness::ScratchFolder& folder, const std::string& name,
                              const gridfile::GridFileHeader& header, int side = 16) {
    RgbaImage picture(side, side, {0, 0, 255, 255});
    for (int y = side / 2; y < side; ++y) std::fill_n(&picture.at(0, y), side / 2, RgbaPixel{255, 0, 0, 255});
    WriteDibFile(folder.path(name + ".bmp"), picture);
    return folder.write(name + ".drp",
                        gridfile::DrapeFile::forLattice(name + ".bmp", header.coordSys, header.lattice).text());
}

inline LoadResult loadBytes(Scene& scene, const std::string& bytes, platform::Progress progress = {}) {
    const harness::ScratchFolder folder;
    const platform::File file(folder.write("sample.grd", bytes), platform::OpenMode::Read);
    return LoadGrid(scene, file, std::equal_to(), progress);
}

/// Seen from the default view, before a white background.
inline Scene sceneOf(const gridfile::GridFileHeader& header, const Relief& relief = flat) {
    Scene scene;
    EXPECT_TRUE(loadBytes(scene, gridBytes(header, relief)).loaded());
    scene.Properties.BackgroundColor = {1, 1, 1, 1};
    InitViewLayout(scene, 640, 480);
    ResetView(scene);
    return scene;
}

}  // namespace viewer
