#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "engines/estimators/height_rows.h"
#include "engines/estimators/net_reader.h"
#include "platform/door.h"

/// A grid held in memory while an estimator fills it. Row 0 lies at ymin, column 0 at xmin.
///
///     net.UpbH(columns, rows, cell, cell);
///     net.XYminmax(xmin, xmax, ymin, ymax);
///     net.InitHeight();
///     net.heights[row][column] = value;
///     net.minZmax();
///
/// Nets are values: a copy has cells of its own. Each library that carries the family names a variant, includes
/// grid_net_operations.h in one source and instantiates `T_net_parm` there. A variant is a struct with the types
/// `Coordinate`, `Height` and `Range` (of zmin and zmax), the flags `nullsBeyondBounds` and `hasFileHeader`, and any
/// further fields of the header.
namespace estimators LU_DOOR {

/// A net as it is handed between libraries. It borrows its rows.
struct TNet {
    float** heights;
    float** secondRows;  ///< kriging variances, or a second variable; may be null
    std::int32_t nx;
    std::int32_t ny;
    double xmin;
    double ymin;
    float zmin;
    float zmax;
    double dx;
    double dy;
    float nullValue;
};

/// What a variant may keep a list of, under the name `origins`. It holds nothing.
struct T_net_orig {};

/// How a window shows a net. Sizes and steps are in pixels, offsets in cells.
struct T_gw_parm {
    std::int32_t mode;  ///< 2 once steps are computed
    std::int32_t viewWidth;
    std::int32_t viewHeight;
    std::int32_t stepX;
    std::int32_t stepY;
    std::int32_t firstCol;
    std::int32_t firstRow;
    std::int32_t visibleCols;
    std::int32_t visibleRows;
};

struct PixelRectangle {
    std::int32_t left;
    std::int32_t top;
    std::int32_t right;
    std::int32_t bottom;
};

/// A block of columns and rows, the last ones included.
struct IndexLimits {
    int firstColumn;
    int lastColumn;
    int firstRow;
    int lastRow;

    bool operator==(const IndexLimits&) const = default;
};

/// Reads a cell's bit in a mask, which has one bit a cell, row after row, the highest bit of a byte first.
inline bool GetCellBit(std::span<const std::uint8_t> mask, int width, int row, int column) {
    const std::size_t bit = std::size_t(row) * width + column;
    return (mask[bit / 8] & (0x80U >> bit % 8)) != 0;
}

inline void SetCellBit(std::span<std::uint8_t> mask, int width, int row, int column, bool on) {
    const std::size_t bit = std::size_t(row) * width + column;
    const unsigned own = 0x80U >> bit % 8;
    mask[bit / 8] = static_cast<std::uint8_t>(on ? mask[bit / 8] | own : mask[bit / 8] & ~own);
}

template <class Variant>
struct T_net_head : Variant {
    using Coordinate = typename Variant::Coordinate;
    using Height = typename Variant::Height;
    using Range = typename Variant::Range;

    std::string name;     ///< of the net's file
    std::string aux;      ///< a title, or the block with which the net's file begins
    Coordinate xmin = 0;  ///< The extent is that of the outermost nodes.
    Coordinate xmax = 0;
    Coordinate ymin = 0;
    Coordinate ymax = 0;
    Range zmin = 0;
    Range zmax = 0;
    Coordinate dx = 0;
    Coordinate dy = 0;
    std::int32_t nx = 0;
    std::int32_t ny = 0;
    Height nullValue = std::is_integral_v<Height> ? 0 : std::numeric_limits<Height>::lowest();

    /// Forgets both texts; where heights are whole numbers, 0 is the null one again.
    void Init();
    void XYminmax(double west, double east, double south, double north);
    void UpbH(int columns, int rows, double stepX, double stepY);
    void AssignFname(const std::string& text) { name = text; }
};

template <class Variant>
struct T_net_parm : T_net_head<Variant> {
    using Head = T_net_head<Variant>;
    using Head::dx, Head::dy, Head::nx, Head::ny, Head::nullValue;
    using Head::xmin, Head::xmax, Head::ymin, Head::ymax, Head::zmin, Head::zmax;
    using typename Head::Height, typename Head::Range;

    /// The `mode` of `Read` that reads the heights too.
    static constexpr int withHeights = 2;

    HeightRows<Height> heights;
    std::vector<std::int32_t> boundaryCols;  ///< with boundaryRows, the cells of a boundary
    std::vector<std::int32_t> boundaryRows;
    std::int32_t sumCols = 0;
    std::int32_t sumRows = 0;
    std::vector<std::uint8_t> mask;

    /// Takes the record's geometry and a copy of its heights, if it has any.
    T_net_parm& operator=(const TNet& record);

    /// `UpbH` and `XYminmax` in one, from the south-west node.
    void place(double west, double south, int columns, int rows, double stepX, double stepY);
    /// Makes nx by ny null cells.
    void InitHeight();
    /// Releases all but the geometry, the range and the null value.
    void Free();
    /// `Free` and the head's `Init`.
    void Init();
    void SetInputMould(double value) { nullValue = static_cast<Height>(value); }

    /// The range of the heights; when all are null, 1e20 to -1e20 or as far as `Range` reaches.
    void minZmax();
    /// Whether a value lies outside the range by more than a millionth of the larger bound.
    bool Mould(double value) const;
    /// Makes this the range. Heights beyond it move to its ends, or become null where the variant says so.
    void SetHeightBounds(Range low, Range high);
    void Multiply(double factor);
    /// Stretches the range to 0 to 1, unless it has no width.
    void Normalize();
    /// Replaces a height, the null one too, and tells how often.
    std::size_t Substitute(Height from, Height to);
    /// Reverses the order of the rows.
    void XReflect();

    /// Backward differences; the first cell repeats the second. Next to a null cell they are null.
    void Xderivative();
    void Yderivative();
    void XYderivative();

    /// Null corners count as the mean of the others. Beyond the extent the nearest edge holds.
    float BilinInterpolation(double x, double y) const;

    std::size_t BitAreaSize() const { return (std::size_t(nx) * ny + 7) / 8; }
    /// Marks the cells that differ from a value, or those that equal it.
    void InitBitArea(double value);
    void InitClassArea(double value);
    /// Marks the cells that are not null. Returns 0.
    int VectorBounds();
    /// Gives the marked cells the middle of the range.
    void InitZone();

    std::size_t boundaryCount() const { return boundaryCols.size(); }
    /// Computes sumCols and sumRows.
    void defCSigma();
    /// The coordinates of the boundary cells: all x into xy[0], all y into xy[1].
    void PutFloatBounds(float* const xy[2]) const;
    /// Gives the other net this mask and boundary.
    void CopyNetBounds(T_net_parm& other) const;

    /// The nodes beyond the smallest coordinates of some points, up to the largest.
    IndexLimits FindIndexLimits(std::span<const float> x, std::span<const float> y) const;
    /// The cells that a view shows, or a part of it.
    IndexLimits FindIndexLimits(const T_gw_parm& view, const PixelRectangle* part) const;
    /// Gives a view without steps the largest that show all, at least 3 pixels, and keeps its offsets inside the net.
    void SetDefaultSteps(T_gw_parm& view) const;

    /// Reads the geometry, the range, the null value and, if asked, the boundary; a header that is cut short changes
    /// nothing. The files of a variant without `hasFileHeader` hold only heights: the geometry must be set before.
    void readHEADER(fstr& file, bool withBoundary);
    /// Reads ny rows of nx cells. The file fails when it is too short, or `size` is not that of a height.
    void readHeight(fstr& file, std::size_t size);
    /// Reads the net from the file `name`. Returns 0, or -1 when it cannot be opened or read.
    int Read(int mode, std::size_t size);
    /// The same, returning the reader unless `keepClosed`, and in `bytes` the size of the net with a full header.
    std::unique_ptr<fstr> Read(int mode, std::size_t size, bool keepClosed, long& bytes);

private:
    void differentiate(std::size_t first, std::size_t stride, int count, double step);
    void markCells(double value, bool whereEqual);
};

/// Makes `target` a copy of `source` in which every cell is marked.
template <class Variant>
void CopyNet(const T_net_parm<Variant>& source, T_net_parm<Variant>& target) {
    target = source;
    target.mask.assign(target.BitAreaSize(), 0xFF);
}

}  // namespace estimators
