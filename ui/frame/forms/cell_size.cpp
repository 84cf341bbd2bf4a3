#include "ui/frame/forms/cell_size.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/number_text.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

/// Keeps a side that is a whole number of cells from gaining or losing one by rounding.
constexpr double slack = 1e-6;

/// A count that cannot be made, or is absurd, becomes one that is far too large and still safe to multiply.
std::int64_t asCount(double nodes) {
    constexpr double beyondAll = 999'999'999;
    return static_cast<std::int64_t>(nodes >= 0 && nodes < beyondAll ? nodes : beyondAll);
}

QString wholeText(std::int64_t number) {
    return platform::ui::groupedText(static_cast<double>(number), 0);
}

}  // namespace

GridDimensions GridDimensions::of(double columns, double rows) {
    return {asCount(columns), asCount(rows)};
}

GridDimensions GridDimensions::covering(double width, double height, double cellSize) {
    return {asCount(std::ceil(width / cellSize + 1 - slack)), asCount(std::ceil(height / cellSize + 1 - slack))};
}

GridDimensions GridDimensions::within(double width, double height, double cellSize) {
    return {asCount(width / cellSize + 1 + slack), asCount(height / cellSize + 1 + slack)};
}

QString GridDimensions::text() const {
    return wholeText(columns) + " x " + wholeText(rows);
}

std::int64_t GridDimensions::fileKilobytes(int bytesPerCell) const {
    constexpr int headerAndTrailer = 1028;
    return (columns * rows * bytesPerCell + headerAndTrailer) / 1024;
}

QString GridDimensions::fileSizeText(int bytesPerCell) const {
    return wholeText(fileKilobytes(bytesPerCell)) + " k";
}

void tellSmallestCellSize(double side) {
    const double smallest = side / (mostNodesPerSide - 1);
    const double scale = std::pow(10.0, decimalsFor(smallest));
    plainNotice(TranslateText("Cell Size must be greater than ") + limitText(std::ceil(smallest * scale) / scale));
}

bool acceptCellSize(double width, double height, double cellSize) {
    const GridDimensions size = GridDimensions::covering(width, height, cellSize);
    if (!(cellSize > 0) || std::max(size.columns, size.rows) > mostNodesPerSide) {
        tellSmallestCellSize(std::max(width, height));
        return false;
    }
    if (cellSize > std::min(width, height)) {
        plainNotice(TranslateText("Cell Size must be less than ") + limitText(std::min(width, height)));
        return false;
    }
    return true;
}

}  // namespace gridman
