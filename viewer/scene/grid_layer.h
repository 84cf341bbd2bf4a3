// A loaded grid and the pictures that are draped over it.
//
// Heights are kept as the file's 16-bit steps. World space is that of the grid's coordinates and values; model space
// is that of OpenGL, in which the scene's first grid is 3 units wide and cells are square.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "gridfile/format/colour.h"
#include "viewer/scene/rgba_image.h"
#include "viewer/scene/unit_names.h"
#include "viewer/scene/vec3.h"

namespace viewer {

using ColourStop = gridfile::ColourInflection;

/// Step 1 stands for a grid's lowest value and `highestStep` for its highest.
using HeightStep = std::uint16_t;
constexpr HeightStep nullStep = 0;
constexpr HeightStep highestStep = 65535;
constexpr double stepsInRange = highestStep - 1;

enum class HeightScale : std::uint8_t {
    Normalised = 0,  ///< the range of values is 0.2 model units high
    True = 1,        ///< heights have the scale of the x axis
};

/// What the user can set of a drape.
struct DrapeSettings {
    bool operator==(const DrapeSettings&) const = default;

    double Alpha = 0;  ///< 1 shows the picture as it is, 0 multiplies it by the grid's colours
    bool Visible = false;
    bool HideNullPixels = false;
};

struct CTsDrape : DrapeSettings {
    std::string GetFileTitle() const;

    /// Keeps a smaller copy of a large picture, which would take too long to follow the mouse.
    void reduceForPreview();
    const RgbaImage& previewPixels() const { return reduced_.empty() ? Pixels : reduced_; }

    std::string DrapeFileName;
    RgbaImage Pixels;  ///< row 0 lies at the southern edge

private:
    RgbaImage reduced_;
};

/// The distance between nodes in model space. `dy` is negative, since rows run southwards.
struct CellSize {
    double dx;
    double dy;
};

/// What the user can set of a grid.
struct GridSettings {
    /// Keeps `ActiveDrape` on its drape when the one at `index` is taken out.
    void closeGapOfDrape(int index) {
        if (ActiveDrape >= index && ActiveDrape > 0) --ActiveDrape;
    }

    bool operator==(const GridSettings&) const = default;

    int PreviewColumns = 0;  ///< about so many are drawn in a preview
    int PreviewRows = 0;
    int MinClipExtentX = 0;  ///< the columns and rows that are drawn, up to but without the Max
    int MaxClipExtentX = 0;
    int MinClipExtentY = 0;
    int MaxClipExtentY = 0;
    bool Visible = true;
    bool DrawUnderside = false;
    double Height = 0;         ///< the base level, in model units
    double SkirtHeight = 0.2;  ///< from there up to the lowest value
    bool ShowBase = true;      ///< null cells are drawn
    double HeightExaggeration = 1;
    HeightScale ExaggerationMode = HeightScale::Normalised;
    double Alpha = 1;
    int ActiveDrape = 0;
};

struct CTsGrid : GridSettings {
    /// The name of the file without folder and extension.
    std::string GetFileTitle() const;

    HeightStep stepAt(int row, int column) const { return Heights[indexOf(row, column)]; }
    std::size_t indexOf(int row, int column) const { return static_cast<std::size_t>(row) * Columns + column; }

    /// Each sets one bound of the clip window, and ignores one outside the grid.
    void SetMinClipExtentX(int column);
    void SetMaxClipExtentX(int column);
    void SetMinClipExtentY(int row);
    void SetMaxClipExtentY(int row);
    /// Both bounds of a side at once; ignored unless `first` lies before `end`.
    void clipToColumns(int first, int end);
    void clipToRows(int first, int end);
    int clipColumns() const;
    int clipRows() const;
    /// An estimate of the triangles that are drawn.
    std::uint64_t CountPolygons(bool fullResolution) const;

    /// Appends an empty drape and returns its index.
    int AddDrape();
    /// These remove a drape, or make it the active one. Both ignore an index without a drape.
    void RemoveDrape(int index);
    void SetActiveDrape(int index);
    /// The drape of that index; null when there is none.
    const CTsDrape* GetDrape(int index) const;
    const CTsDrape* GetActiveDrape() const { return GetDrape(ActiveDrape); }
    /// Shows or hides a drape. One that is shown becomes the active one, and the others are hidden.
    void showDrape(int index, bool visible);
    /// The active drape while it is visible.
    const CTsDrape* shownDrape() const;

    /// Places the grid in model space, `size` units wide. `UpdateScales` has to follow.
    void SetModelExtents(double size, double centreX, double centreY);
    void UpdateScales();
    CellSize GetCellSize() const;

    /// The height of a step in model space. Null cells lie at `Height`.
    double HeightToModelZ(int step) const {
        return step == nullStep ? Height : step * modelPerStep() * HeightExaggeration + (SkirtHeight + Height);
    }
    /// Upright lengths at true scale, between model units and those of the grid's values.
    double ModelToWorldLength(double length) const;
    double WorldToModelLength(double length) const;

    Vec3 nodePosition(int row, int column) const;
    /// The indexes of north-west, north-east, south-west and south-east corner. Steps are cut to stay inside.
    std::array<std::size_t, 4> GetCellCorners(int row, int column, int rowStep, int columnStep) const;
    /// The same corners in model space, counter-clockwise from the north-west.
    std::array<Vec3, 4> GetCellQuad(int row, int column, int rowStep, int columnStep) const;

    Vec3 WorldCentre() const;
    /// Between (x, y, step) and (column, row, 0). These two alone count rows from the south, and spread `Columns` by
    /// `Rows` whole cells over the extent of the nodes.
    Vec3 CellToWorld(double column, double row) const;
    Vec3 WorldToCell(double x, double y) const;

    std::string CoordSys;
    std::string GridFileName;
    std::string FileType;
    std::string Description;
    std::vector<HeightStep> Heights;  ///< row after row from the north
    int Columns = 0;
    int Rows = 0;
    double ModelMinX = 0;
    double ModelMaxX = 0;
    double ModelMinY = 0;
    double ModelMaxY = 0;
    double ModelMinZ = 0;
    double ModelMaxZ = 0;
    double MinX = 0;
    double MaxX = 0;
    double MinY = 0;
    double MaxY = 0;
    double MinZ = 0;
    double MaxZ = 0;
    GridUnitCode UnitCode{};        ///< of the values
    GridUnitCode valueKind{};       ///< `Degrees` for directions, which come round
    std::uint8_t readingFlags = 0;  ///< bits of gridfile::gridFlag: how values between nodes are read
    std::vector<CTsDrape> Drapes;
    std::vector<ColourStop> ColourStops;  ///< ascending; without any the grid gets default colours
    double ModelPerWorld = 1;             ///< model units per unit of x
    double WorldZPerStep = 1;
    double modelPerValue = 1;  ///< model units per unit of the values at true scale, which may be feet over degrees

private:
    double modelPerStep() const {
        constexpr double normalised = 1 / (5 * stepsInRange);
        return ExaggerationMode == HeightScale::True ? WorldZPerStep * modelPerValue : normalised;
    }
};

}  // namespace viewer
