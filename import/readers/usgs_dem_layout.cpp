/*
 * Works out where the samples of a DEM lie and which grid of square cells holds them, then puts
 * each profile in its place. The constructor derives factors, rows and columns from the header,
 * which settles a geographic file. A UTM file also needs learnFrom, which measures the true step
 * from the profiles and then fixes the edges. The lattice and the places of profiles rest on those
 * edges and steps, so they are to be asked for after that.
 */
#include "import/readers/usgs_dem_layout.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "import/steps.h"

namespace gridimport::dem {
namespace {

using gridfile::require;

constexpr double arcSecondsPerDegree = 3600;
constexpr double highLatitude = 60 * arcSecondsPerDegree;
/// Beyond the outline of a UTM sheet, two on either side.
constexpr int spareRows = 4;

double nearestStep(double distance, double step) {
    return std::floor(distance / step + 0.5);
}

/// The least number that is written so, which gives the most rows that the sheet can have.
double lowestReading(const FieldReal& real) {
    // A 30 written with two digits gives 30 - 5 * 0.1 = 29.5. The logarithm needs a value above
    // zero, which parseHeader has checked.
    return real.value - 5 * std::pow(10.0, std::floor(std::log10(real.value)) - real.totalDigits);
}

}  // namespace

Layout::Layout(const Header& header)
    : geographic_(header.referenceSystem == geographicSystem),
      xStep_(header.xResolution),
      yStep_(header.yResolution.value),
      stepRatio_(yStep_ / xStep_) {
    require(header.pattern == regularPattern && header.rotation == 0, unsupported);
    require(geographic_ || header.referenceSystem == utmSystem, unsupported);
    require(geographic_ || header.planimetricUnit != feetUnit, unsupported);
    findFactors();
    if (geographic_) {
        layOutRectangle(header);
    } else {
        layOutSheet(header);
    }
    // Three sample columns with a factor of 2 give 5 grid columns, or 6 with the extra one. The
    // 1.0 makes this arithmetic in double, so large counts do not overflow an int on the way to
    // nodeCount.
    edges_.ncols = nodeCount((columns_ - 1.0) * columnFactor_ + (extraColumn_ ? 2 : 1));
    edges_.nrows = nodeCount((rows_ - 1.0) * rowFactor_ + 1);
    if (extraColumn_) edges_.xmax = edges_.xmin + (edges_.ncols - 1) * yStep_;
}

void Layout::findFactors() {
    const auto common = ReconcileSteps(xStep_, yStep_);
    require(common.has_value(), unsupported);
    // An x step of 2 and a y step of 3 that meet at 6 give the factors 2 and 3, hence cells of 1
    // by 1.
    columnFactor_ = nodeCount(nearestStep(*common, yStep_));
    rowFactor_ = nodeCount(nearestStep(*common, xStep_));
    require(columnFactor_ * yStep_ == *common && rowFactor_ * xStep_ == *common, unsupported);
}

void Layout::layOutRectangle(const Header& header) {
    edges_ = {header.southWest.x, header.southEast.x, header.southWest.y, header.northWest.y};
    require(header.planimetricUnit == arcSecondsUnit && edges_.hasArea(), noRectangle);
    require(header.northWest.x == edges_.xmin && header.northEast.x == edges_.xmax &&
                header.southEast.y == edges_.ymin && header.northEast.y == edges_.ymax,
            noRectangle);
    const double width = edges_.xmax - edges_.xmin;
    const double height = edges_.ymax - edges_.ymin;
    rows_ = nodeCount(nearestStep(height, yStep_) + 1);
    require(nearlyEqual((rows_ - 1) * yStep_, height), noRectangle);

    extraColumn_ = edges_.ymin >= highLatitude && yStep_ == 1 && xStep_ == 2;
    // A width of 901 at a step of 2 is 450.5 steps. Rounding down gives 451 columns, where
    // nearestStep would lead to one beyond the sheet.
    columns_ = nodeCount((extraColumn_ ? std::floor(width / xStep_ + 1e-6) : nearestStep(width, xStep_)) + 1);
    require(columns_ >= 2, noRectangle);
    settled_ = true;
}

void Layout::layOutSheet(const Header& header) {
    sheetBottom_ = std::min(header.southWest.y, header.southEast.y);
    const double top = std::max(header.northWest.y, header.northEast.y);
    require(top >= sheetBottom_, noRectangle);
    rows_ = nodeCount(std::ceil((top - sheetBottom_) / lowestReading(header.yResolution)) + spareRows);
    columns_ = nodeCount(header.profileCount);
    edges_.xmax = std::min(header.southWest.x, header.northWest.x);
}

void Layout::learnFrom(const Profile& profile) {
    if (settled_) return;
    const auto [x, y] = profile.start;
    const std::optional<double> previousX = std::exchange(previousX_, x);
    if (!previousX) {
        edges_.xmin = x;
        return;
    }
    // The header's resolution is rounded. The true step is the one that two gaps in a row agree on.
    const double steps = nearestStep(x - *previousX, xStep_);
    require(steps >= 1 && std::isfinite(steps), badProfile);
    // With 30 in the header, a gap of 59.98 counts as two steps of 29.99. That is too far from 30
    // to settle, but a next gap of 29.99 agrees with it.
    const double measured = (x - *previousX) / steps;
    settled_ = std::abs(measured - xStep_) < 1e-6 * std::max(measured, xStep_);
    xStep_ = measured;
    if (!settled_) return;

    yStep_ = xStep_ * stepRatio_;
    edges_.xmax = edges_.xmin + (columns_ - 1) * xStep_;
    // With the bottom at 1000, a step of 30 and y at 1095, this gives 1095 - (3 + 2) * 30 = 945,
    // so the profile starts exactly on row 5.
    edges_.ymin = y - (std::floor((y - sheetBottom_) / yStep_) + spareRows / 2.0) * yStep_;
    edges_.ymax = edges_.ymin + (rows_ - 1) * yStep_;
}

gridfile::Lattice Layout::lattice() const {
    const double unit = geographic_ ? arcSecondsPerDegree : 1;
    return {edges_.xmin / unit, edges_.xmax / unit, edges_.ymin / unit, edges_.ymax / unit, edges_.ncols, edges_.nrows};
}

void Layout::place(Profile profile, ProfileStore& store) const {
    if (profile.heights.empty()) return;
    const double column = nearestStep(profile.start.x - edges_.xmin, xStep_);
    const double row = nearestStep(profile.start.y - edges_.ymin, yStep_);
    // Tested as doubles, so that NaN or a number too large for an int is refused before the casts.
    require(column >= 0 && column < columns_ && row >= 0 && row + profile.elevationCount <= rows_, badProfile);
    store.add(static_cast<int>(column), static_cast<int>(row), std::move(profile.heights));
}

}  // namespace gridimport::dem
