/*
 * Fills, transforms, samples and reads a net whose cells lie row after row. Geometry comes first,
 * from place, a record or a file's header, because nx and ny size the heights and the mask. A cell
 * is null when it equals nullValue, so that too must be set before cells are made. The range is
 * stored rather than derived: Mould, Normalize and InitZone rely on it, and minZmax must run after
 * heights are written directly. The mask and the boundary lists describe cells by index and hold
 * only for the geometry they were made with.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>

#include "engines/estimators/grid_net.h"
#include "platform/bytes.h"

/// The bodies of grid_net.h, for the one source of a library that instantiates its variant.
namespace estimators LU_DOOR {

// A floating-point variant keeps the null value it was given.
template <class Variant>
void T_net_head<Variant>::Init() {
    name.clear();
    aux.clear();
    if constexpr (std::is_integral_v<Height>) nullValue = 0;
}

// Steps are not adjusted to the new extent; the caller keeps the two consistent, as place does.
template <class Variant>
void T_net_head<Variant>::XYminmax(double west, double east, double south, double north) {
    xmin = west;
    xmax = east;
    ymin = south;
    ymax = north;
}

// Existing heights keep their old size until InitHeight or readHeight makes new ones.
template <class Variant>
void T_net_head<Variant>::UpbH(int columns, int rows, double stepX, double stepY) {
    nx = columns;
    ny = rows;
    dx = stepX;
    dy = stepY;
}

// The record's second rows are not taken, and this net's name, mask and boundary stay.
template <class Variant>
T_net_parm<Variant>& T_net_parm<Variant>::operator=(const TNet& record) {
    place(record.xmin, record.ymin, record.nx, record.ny, record.dx, record.dy);
    zmin = static_cast<Range>(record.zmin);
    zmax = static_cast<Range>(record.zmax);
    nullValue = static_cast<Height>(record.nullValue);
    // A record without heights gives zero rows, which also skips the loop. The copy is finished
    // before the old heights go, so the record may borrow the rows of this very net.
    HeightRows<Height> copy(record.heights ? ny : 0, nx, nullValue);
    for (int row = 0; row < ny && !copy.empty(); ++row) std::copy_n(record.heights[row], nx, copy[row].begin());
    heights = std::move(copy);
    return *this;
}

// The extent runs from node to node, hence one step fewer than columns: 5 columns of step 10 from
// 100 end at 140.
template <class Variant>
void T_net_parm<Variant>::place(double west, double south, int columns, int rows, double stepX, double stepY) {
    this->UpbH(columns, rows, stepX, stepY);
    this->XYminmax(west, west + (columns - 1) * stepX, south, south + (rows - 1) * stepY);
}

template <class Variant>
void T_net_parm<Variant>::InitHeight() {
    heights = HeightRows<Height>(ny, nx, nullValue);
}

template <class Variant>
void T_net_parm<Variant>::Free() {
    this->name.clear();
    this->aux.clear();
    heights = {};
    boundaryCols.clear();
    boundaryRows.clear();
    mask.clear();
    // Only a variant with a list called origins compiles this statement; for others the branch is
    // discarded.
    if constexpr (requires { &Variant::origins; }) this->origins.clear();
}

// The name goes too, so it must be assigned again before Read.
template <class Variant>
void T_net_parm<Variant>::Init() {
    Free();
    Head::Init();
}

template <class Variant>
void T_net_parm<Variant>::minZmax() {
    // Caps the markers for an all-null net at what Range can hold: a 16-bit integer gets 32767 and
    // -32768 instead of 1e20 and -1e20.
    constexpr double noLow = std::min<double>(1e20, std::numeric_limits<Range>::max());
    constexpr double noHigh = std::max<double>(-1e20, std::numeric_limits<Range>::lowest());
    Height low = std::numeric_limits<Height>::max();
    Height high = std::numeric_limits<Height>::lowest();
    for (const Height height : heights.cells()) {
        if (height == nullValue) continue;
        low = std::min(low, height);
        high = std::max(high, height);
    }
    // The bounds start crossed, so low still exceeds high if no height was counted.
    zmin = static_cast<Range>(low <= high ? low : noLow);
    zmax = static_cast<Range>(low <= high ? high : noHigh);
}

// True means outside. For a range of 0 to 1000 the tolerance is 0.001, so 1000.0005 still counts
// as inside and 1000.002 does not.
template <class Variant>
bool T_net_parm<Variant>::Mould(double value) const {
    const double tolerance = static_cast<float>(std::max(std::abs(zmin), std::abs(zmax)) * 1e-6);
    return value < zmin - tolerance || value > zmax + tolerance;
}

template <class Variant>
void T_net_parm<Variant>::SetHeightBounds(Range low, Range high) {
    for (Height& height : heights.cells()) {
        if (height == nullValue || (height >= low && height <= high)) continue;
        height = Variant::nullsBeyondBounds ? nullValue : static_cast<Height>(height < low ? low : high);
    }
    // The range becomes the one asked for, even if no height reaches its ends.
    zmin = low;
    zmax = high;
}

template <class Variant>
void T_net_parm<Variant>::Multiply(double factor) {
    for (Height& height : heights.cells()) {
        if (height != nullValue) height = static_cast<Height>(height * factor);
    }
    zmin = static_cast<Range>(zmin * factor);
    zmax = static_cast<Range>(zmax * factor);
    // A negative factor turns the range round: 2 to 5 times -1 gives -2 and -5, swapped to -5 and
    // -2.
    if (factor < 0) std::swap(zmin, zmax);
}

// Works from the stored range: with 10 to 30, a height of 15 becomes 0.25. A range without width
// would mean dividing by zero, so such a net is left alone.
template <class Variant>
void T_net_parm<Variant>::Normalize() {
    const double low = zmin;
    const double width = zmax - low;
    if (width == 0) return;
    for (Height& height : heights.cells()) {
        if (height != nullValue) height = static_cast<Height>((height - low) / width);
    }
    zmin = 0;
    zmax = 1;
}

// Neither the range nor nullValue follows the change. Both arguments are copies, so a caller may
// pass one of the cells itself.
template <class Variant>
std::size_t T_net_parm<Variant>::Substitute(Height from, Height to) {
    const std::span<Height> cells = heights.cells();
    const auto count = std::count(cells.begin(), cells.end(), from);
    std::replace(cells.begin(), cells.end(), from, to);
    return static_cast<std::size_t>(count);
}

// Swaps rows from the outside in; with 5 rows the middle one stays. The extent is untouched.
template <class Variant>
void T_net_parm<Variant>::XReflect() {
    for (int row = 0; row < ny / 2; ++row) {
        std::swap_ranges(heights[row].begin(), heights[row].end(), heights[ny - 1 - row].begin());
    }
}

// Works in place on one row (stride 1) or one column (stride nx). It needs a count of at least 2,
// which both callers check.
template <class Variant>
void T_net_parm<Variant>::differentiate(std::size_t first, std::size_t stride, int count, double step) {
    const std::span<Height> line = heights.cells().subspan(first);
    // Runs from the far end because each cell needs its predecessor's original value: 1, 4, 9 with
    // step 1 becomes 3, 3, 5.
    for (std::size_t i = count - 1; i > 0; --i) {
        const Height before = line[(i - 1) * stride];
        Height& cell = line[i * stride];
        cell = before == nullValue || cell == nullValue ? nullValue : static_cast<Height>((cell - before) / step);
    }
    line[0] = line[stride];
}

template <class Variant>
void T_net_parm<Variant>::Xderivative() {
    if (nx <= 1) return;
    for (int row = 0; row < ny; ++row) differentiate(std::size_t(row) * nx, 1, nx, dx);
    minZmax();
}

template <class Variant>
void T_net_parm<Variant>::Yderivative() {
    if (ny <= 1) return;
    for (int column = 0; column < nx; ++column) differentiate(column, nx, ny, dy);
    minZmax();
}

// The second pass differentiates the results of the first, which gives the mixed derivative. A
// direction with a single node is skipped.
template <class Variant>
void T_net_parm<Variant>::XYderivative() {
    Xderivative();
    Yderivative();
}

template <class Variant>
float T_net_parm<Variant>::BilinInterpolation(double x, double y) const {
    // Position in cells, held between the first and last node; fmax also turns a NaN into 0.
    const double u = std::fmin(std::fmax((x - xmin) / dx, 0), nx - 1);
    const double v = std::fmin(std::fmax((y - ymin) / dy, 0), ny - 1);
    // Taking east first keeps both columns inside the net. With 10 columns, u = 9 gives east 9,
    // west 8 and a weight of 1, so the last node's height comes out exactly. A single column
    // serves as both sides.
    const int east = std::min(static_cast<int>(u) + 1, nx - 1);
    const int north = std::min(static_cast<int>(v) + 1, ny - 1);
    const int west = std::max(east - 1, 0);
    const int south = std::max(north - 1, 0);

    std::array<double, 4> corners{double(heights[south][west]), double(heights[south][east]),
                                  double(heights[north][west]), double(heights[north][east])};
    const auto isNull = [this](double corner) { return std::abs(corner - nullValue) < 1e-10; };
    double sum = 0;
    int known = 0;
    for (const double corner : corners) {
        if (isNull(corner)) continue;
        sum += corner;
        ++known;
    }
    // With four null corners the middle of the range stands in, so the result is never the null
    // value by intent.
    std::replace_if(corners.begin(), corners.end(), isNull, known > 0 ? sum / known : (zmin + zmax) / 2.0);
    const double below = std::lerp(corners[0], corners[1], u - west);
    const double above = std::lerp(corners[2], corners[3], u - west);
    return static_cast<float>(std::lerp(below, above, v - south));
}

// Needs heights of ny rows by nx cells. Starting from zeros leaves the spare bits of the last byte
// clear: 5 by 3 cells take 15 bits of 2 bytes.
template <class Variant>
void T_net_parm<Variant>::markCells(double value, bool whereEqual) {
    mask.assign(BitAreaSize(), 0);
    for (int row = 0; row < ny; ++row) {
        for (int column = 0; column < nx; ++column) {
            SetCellBit(mask, nx, row, column, (heights[row][column] == value) == whereEqual);
        }
    }
}

template <class Variant>
void T_net_parm<Variant>::InitBitArea(double value) {
    markCells(value, false);
}

template <class Variant>
void T_net_parm<Variant>::InitClassArea(double value) {
    markCells(value, true);
}

template <class Variant>
int T_net_parm<Variant>::VectorBounds() {
    InitBitArea(nullValue);
    return 0;
}

// Needs a mask made for the present nx and ny, and a current range. Without a mask nothing
// changes.
template <class Variant>
void T_net_parm<Variant>::InitZone() {
    if (mask.empty()) return;
    for (int row = 0; row < ny; ++row) {
        for (int column = 0; column < nx; ++column) {
            if (GetCellBit(mask, nx, row, column)) heights[row][column] = static_cast<Height>((zmin + zmax) / 2);
        }
    }
}

template <class Variant>
void T_net_parm<Variant>::defCSigma() {
    sumCols = std::accumulate(boundaryCols.begin(), boundaryCols.end(), 0);
    sumRows = std::accumulate(boundaryRows.begin(), boundaryRows.end(), 0);
}

// Each of the two arrays must have room for boundaryCount() values. Column 3 with step 10 and xmin
// 100 gives x = 130.
template <class Variant>
void T_net_parm<Variant>::PutFloatBounds(float* const xy[2]) const {
    for (std::size_t i = 0; i < boundaryCount(); ++i) {
        xy[0][i] = static_cast<float>(boundaryCols[i] * dx + xmin);
        xy[1][i] = static_cast<float>(boundaryRows[i] * dy + ymin);
    }
}

// Mask bits are numbered by nx, so they mean the same cells only in a net with as many columns.
template <class Variant>
void T_net_parm<Variant>::CopyNetBounds(T_net_parm& other) const {
    other.mask = mask;
    other.boundaryCols = boundaryCols;
    other.boundaryRows = boundaryRows;
}

template <class Variant>
IndexLimits T_net_parm<Variant>::FindIndexLimits(std::span<const float> x, std::span<const float> y) const {
    // Last before first, so a loop over the block does not run.
    if (x.empty() || y.empty()) return {0, -1, 0, -1};
    const auto [west, east] = std::minmax_element(x.begin(), x.end());
    const auto [south, north] = std::minmax_element(y.begin(), y.end());
    // Points from 12 to 47 with xmin 0 and step 10 give columns 2 to 4. A node exactly at the
    // smallest coordinate is left out, one at the largest is kept. Indexes are not clipped to the
    // net.
    return {static_cast<int>((*west - xmin) / dx + 1), static_cast<int>((*east - xmin) / dx),
            static_cast<int>((*south - ymin) / dy + 1), static_cast<int>((*north - ymin) / dy)};
}

template <class Variant>
IndexLimits T_net_parm<Variant>::FindIndexLimits(const T_gw_parm& view, const PixelRectangle* part) const {
    // Pixels are divided by the steps, so SetDefaultSteps must have run before a part is asked
    // for.
    const IndexLimits shown = part ? IndexLimits{part->left / view.stepX, part->right / view.stepX,
                                                 part->top / view.stepY, part->bottom / view.stepY}
                                   : IndexLimits{0, view.visibleCols, 0, view.visibleRows};
    // The extra cell covers one that is cut by the edge. With firstCol 10 and step 8, pixels 20 to
    // 50 give columns 12 to 17.
    return {std::min(nx - 1, view.firstCol + shown.firstColumn), std::min(nx - 1, view.firstCol + shown.lastColumn + 1),
            std::min(ny - 1, view.firstRow + shown.firstRow), std::min(ny - 1, view.firstRow + shown.lastRow + 1)};
}

template <class Variant>
void T_net_parm<Variant>::SetDefaultSteps(T_gw_parm& view) const {
    constexpr int leastStep = 3;
    constexpr int stepsComputed = 2;
    if (view.stepX == 0 && view.stepY == 0) {
        // Pixels per unit of length, the tighter of the two directions. A single row or column
        // counts as one interval, which avoids dividing by zero.
        const double fitting =
            std::min(view.viewHeight / (std::max(ny - 1, 1) * dy), view.viewWidth / (std::max(nx - 1, 1) * dx));
        const auto pixels = [](double length) { return static_cast<int>(std::lround(length)); };
        // Raising the common scale, not one step, keeps the proportions. A 300 by 300 view of 201
        // by 201 nodes with step 1 fits at 1.5, which rounds to 2 pixels, so the scale becomes 3
        // and 100 cells show each way.
        double scale = pixels(fitting * dx) < leastStep ? leastStep / dx : fitting;
        if (pixels(scale * dy) < leastStep) scale = leastStep / dy;
        view.stepX = pixels(scale * dx);
        view.stepY = pixels(scale * dy);
        view.mode = stepsComputed;
    }
    view.visibleCols = view.viewWidth / std::max(view.stepX, 1);
    view.visibleRows = view.viewHeight / std::max(view.stepY, 1);
    // Stops scrolling where the last node is reached; a net that fits entirely gets offset 0.
    view.firstCol = std::min(view.firstCol, std::max(nx - 1 - view.visibleCols, 0));
    view.firstRow = std::min(view.firstRow, std::max(ny - 1 - view.visibleRows, 0));
}

template <class Variant>
void T_net_parm<Variant>::readHEADER(fstr& file, bool withBoundary) {
    if (!Variant::hasFileHeader) return;
    constexpr std::size_t blockBytes = 156;
    constexpr std::size_t fixedBytes = 194;
    std::string bytes(fixedBytes, '\0');
    if (!file.Read(bytes.data(), fixedBytes).good()) return;
    const std::size_t count = platform::get<std::uint16_t>(&bytes[fixedBytes - 2]);
    // Each boundary cell takes two 16-bit indexes, and the null value closes the header: 3 cells
    // make 194 + 12 + 4 = 210 bytes.
    bytes.resize(fixedBytes + 4 * count + sizeof(float));
    // Everything is read before any field is set. The boundary is read even if unwanted, which
    // leaves the file just behind the header.
    if (!file.Read(&bytes[fixedBytes], bytes.size() - fixedBytes).good()) return;

    const char* next = &bytes[blockBytes];
    const auto takeCount = [&next] { return platform::get<std::uint16_t>(std::exchange(next, next + 2)); };
    const auto takeFloat = [&next] { return platform::get<float>(std::exchange(next, next + 4)); };
    this->aux = bytes.substr(0, blockBytes);
    nx = takeCount();
    ny = takeCount();
    for (auto* field : {&dx, &dy, &xmin, &xmax, &ymin, &ymax}) *field = takeFloat();
    for (Range* field : {&zmin, &zmax}) *field = static_cast<Range>(takeFloat());
    nullValue = static_cast<Height>(platform::get<float>(&bytes[bytes.size() - sizeof(float)]));
    if (!withBoundary) return;

    next = &bytes[fixedBytes];
    // All row indexes come first, then all column indexes.
    for (std::vector<std::int32_t>* indexes : {&boundaryRows, &boundaryCols}) {
        indexes->resize(count);
        std::generate(indexes->begin(), indexes->end(), takeCount);
    }
    defCSigma();
}

template <class Variant>
void T_net_parm<Variant>::readHeight(fstr& file, std::size_t size) {
    // Checked before InitHeight, so that a wrong header cannot demand memory the file does not
    // justify. The product is formed in 64 bits, as 65535 by 65535 floats need some 17 billion
    // bytes.
    if (size != sizeof(Height) || !file.holds(std::uint64_t(nx) * ny * size)) return file.fail();
    InitHeight();
    for (Height& height : heights.cells()) {
        std::array<char, sizeof(Height)> bytes{};
        if (!file.Read(bytes.data(), size).good()) return;
        height = platform::get<Height>(bytes.data());
    }
}

template <class Variant>
int T_net_parm<Variant>::Read(int mode, std::size_t size) {
    long bytes = 0;
    // The reader must be asked for here, since with keepClosed the result is null and could not be
    // questioned.
    return Read(mode, size, false, bytes)->good() ? 0 : -1;
}

template <class Variant>
std::unique_ptr<fstr> T_net_parm<Variant>::Read(int mode, std::size_t size, bool keepClosed, long& bytes) {
    constexpr std::size_t headerBytes = 198;
    auto file = std::make_unique<fstr>();
    if (file->Open(this->name.c_str(), "rb")) readHEADER(*file, true);
    // The 198 bytes are the 194 fixed ones and the null value. With 3 boundary cells and 10 by 20
    // floats the total is 198 + 12 + 800 = 1010.
    bytes = static_cast<long>(headerBytes + sizeof(std::int32_t) * boundaryCount());
    if (file->good() && mode == withHeights) {
        readHeight(*file, size);
        bytes += static_cast<long>(heights.cells().size() * size);
    }
    // With keepClosed the reader is destroyed on return, and null does not mean failure.
    return keepClosed ? nullptr : std::move(file);
}

}  // namespace estimators
