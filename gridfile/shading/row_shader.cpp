#include "gridfile/shading/row_shader.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "gridfile/format/vectorised.h"
#include "gridfile/operations/cell_runs.h"

namespace gridfile {
namespace {

using Nodes = RowShader::Nodes;

// The library's functions take one value at a time. These are good to two units in the last place of a float.

/// For x from 0 up. The reduction and polynomial of S. L. Moshier, Methods and Programs for Mathematical Functions,
/// 1989.
LU_IN_LOOP float arcTangent(float x) {
    constexpr float quarterTurn = std::numbers::pi_v<float> / 2;
    const bool steep = x > 2.414213562F;
    const bool middling = x > 0.4142135624F;
    const float base = steep ? quarterTurn : middling ? quarterTurn / 2 : 0;
    const float t = (steep ? -1 : middling ? x - 1 : x) / (steep ? x : middling ? x + 1 : 1);
    const float square = t * t;
    const float series =
        ((8.05374449538e-2F * square - 1.38776856032e-1F) * square + 1.99777106478e-1F) * square - 3.33329491539e-1F;
    return base + (series * square * t + t);
}

/// Taylor series, for angles up to a quarter turn either way.
LU_IN_LOOP float sine(float x) {
    const float s = x * x;
    return x + x * s * (-1 / 6.F + s * (1 / 120.F + s * (-1 / 5040.F + s * (1 / 362880.F + s * (-1 / 39916800.F)))));
}

LU_IN_LOOP float cosineLessOne(float x) {
    const float s = x * x;
    return s * (-1 / 2.F +
                s * (1 / 24.F + s * (-1 / 720.F + s * (1 / 40320.F + s * (-1 / 3628800.F + s * (1 / 479001600.F))))));
}

/// The slope angles of the edges from each of `from` to the same element of `to`.
LU_VECTORISED void edgeAngles(const std::uint32_t* from, const std::uint32_t* to, std::span<float> angles,
                              float slopePerCode) {
    float* __restrict angle = angles.data();
    for (std::size_t i = 0; i < angles.size(); ++i) {
        const std::uint32_t rise = std::max(from[i], to[i]) - std::min(from[i], to[i]);
        const float steepness = arcTangent(static_cast<float>(rise) * slopePerCode);
        angle[i] = to[i] < from[i] ? -steepness : steepness;
    }
}

LU_IN_LOOP float present(std::uint32_t code) {
    return code != 0 ? 1 : 0;
}

/// The mean slope angles along x and y of the nodes of the middle row; 0 where there is no plane.
LU_VECTORISED void meanSlopes(const std::array<Nodes, 3>& rows, std::size_t count, float* __restrict alongX,
                              float* __restrict alongY) {
    const std::uint32_t* north = rows[0].codes.data();
    const std::uint32_t* middle = rows[1].codes.data();
    const std::uint32_t* south = rows[2].codes.data();
    const float* northToEast = rows[0].toEast.data();
    const float* middleToEast = rows[1].toEast.data();
    const float* southToEast = rows[2].toEast.data();
    const float* middleToNorth = rows[1].toNorth.data();
    const float* southToNorth = rows[2].toNorth.data();

    for (std::size_t west = 0; west < count; ++west) {
        const std::size_t centre = west + 1;
        const std::size_t east = west + 2;
        // 1 for each plane that exists, named by the point of the compass at which it lies.
        const float nnw = present(north[centre]) * present(north[west]);
        const float nne = present(north[centre]) * present(north[east]);
        const float ene = present(middle[east]) * present(north[east]);
        const float ese = present(middle[east]) * present(south[east]);
        const float sse = present(south[centre]) * present(south[east]);
        const float ssw = present(south[centre]) * present(south[west]);
        const float wsw = present(middle[west]) * present(south[west]);
        const float wnw = present(middle[west]) * present(north[west]);

        const float sumX = (nnw * northToEast[west] + nne * northToEast[centre]) +
                           (ssw * southToEast[west] + sse * southToEast[centre]) +
                           ((wnw + wsw) * middleToEast[west] + (ene + ese) * middleToEast[centre]);
        const float sumY = (wnw * middleToNorth[west] + wsw * southToNorth[west]) +
                           (ene * middleToNorth[east] + ese * southToNorth[east]) +
                           ((nnw + nne) * middleToNorth[centre] + (ssw + sse) * southToNorth[centre]);
        const float share = 1 / std::max(((nnw + nne) + (ene + ese)) + ((sse + ssw) + (wsw + wnw)), 1.F);
        alongX[west] = sumX * share;
        alongY[west] = sumY * share;
    }
}

/// Turns the slope angles a and b into the light on the normal (-sin a cos b, -cos a sin b, cos a cos b), less that on
/// (0, 0, 1). The result replaces the first angle.
LU_VECTORISED void catchLight(std::span<float> alongX, const float* alongY, const std::uint32_t* codes,
                              Lighting lighting) {
    float* __restrict light = alongX.data();
    for (std::size_t i = 0; i < alongX.size(); ++i) {
        const float a = light[i];
        const float b = alongY[i];
        const float dropA = cosineLessOne(a);
        const float dropB = cosineLessOne(b);
        const float gain = (dropA * dropB + dropA + dropB) * lighting.up - sine(a) * (1 + dropB) * lighting.east -
                           (1 + dropA) * sine(b) * lighting.north;
        light[i] = codes[i] != 0 ? gain : noLight;
    }
}

LU_VECTORISED void widen(const std::uint16_t* narrow, std::span<std::uint32_t> codes) {
    for (std::size_t i = 0; i < codes.size(); ++i) codes[i] = narrow[i];
}

}  // namespace

RowShader::RowShader(const GridReader& reader, const Lighting& lighting)
    : reader_(&reader), lighting_(lighting), light_(reader.ncols()), alongY_(reader.ncols()) {
    const std::size_t padded = light_.size() + 2;
    rows_.fill({std::vector<std::uint32_t>(padded), std::vector<float>(padded - 1), std::vector<float>(padded)});
}

std::span<const float> RowShader::lightOf(int row) {
    if (southRow_ != row) {
        load(row - 1);
        load(row);
    }
    load(row + 1);
    meanSlopes(rows_, light_.size(), light_.data(), alongY_.data());
    catchLight(light_, alongY_.data(), &rows_[1].codes[1], lighting_);
    return light_;
}

void RowShader::load(int row) {
    std::rotate(rows_.begin(), rows_.begin() + 1, rows_.end());
    Nodes& nodes = rows_[2];
    fillCodes(row, std::span(nodes.codes).subspan(1, light_.size()));
    edgeAngles(nodes.codes.data(), &nodes.codes[1], nodes.toEast, lighting_.slopePerCode);
    edgeAngles(nodes.codes.data(), rows_[1].codes.data(), nodes.toNorth, lighting_.slopePerCode);
    southRow_ = row;
}

void RowShader::fillCodes(int row, std::span<std::uint32_t> codes) {
    const Lattice lattice = reader_->lattice();
    if (row < 0 || row >= lattice.nrows) return std::fill(codes.begin(), codes.end(), 0);
    if (reader_->header().bytesPerCell == 4) return reader_->readCodes(lattice.wholeRows(row, 1), codes);

    if (row < band_.firstRow || row >= band_.firstRow + band_.rows) {
        const int rows = std::clamp(static_cast<int>(longestRun) / lattice.ncols, 1, lattice.nrows - row);
        band_ = lattice.wholeRows(row, rows);
        bandCodes_.resize(band_.cellCount());
        reader_->readCodes(band_, bandCodes_);
    }
    widen(&bandCodes_[(row - band_.firstRow) * codes.size()], codes);
}

}  // namespace gridfile
