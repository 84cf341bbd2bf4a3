#include "viewer/scene/grid_layer.h"

#include <algorithm>
#include <cmath>

#include "platform/path.h"

namespace viewer {
namespace {

void setWithin(int& bound, int value, int count) {
    if (value >= 0 && value <= count) bound = value;
}

}  // namespace

std::string CTsDrape::GetFileTitle() const {
    return platform::splitPath(DrapeFileName).stem;
}

void CTsDrape::reduceForPreview() {
    constexpr int longestSide = 1024;
    reduced_ = {};
    while (previewPixels().width > longestSide || previewPixels().height > longestSide) {
        const RgbaImage& picture = previewPixels();
        reduced_ = halved(picture, picture.width > longestSide, picture.height > longestSide);
    }
}

std::string CTsGrid::GetFileTitle() const {
    return platform::splitPath(GridFileName).stem;
}

void CTsGrid::SetMinClipExtentX(int column) {
    setWithin(MinClipExtentX, column, Columns);
}

void CTsGrid::SetMaxClipExtentX(int column) {
    setWithin(MaxClipExtentX, column, Columns);
}

void CTsGrid::SetMinClipExtentY(int row) {
    setWithin(MinClipExtentY, row, Rows);
}

void CTsGrid::SetMaxClipExtentY(int row) {
    setWithin(MaxClipExtentY, row, Rows);
}

void CTsGrid::clipToColumns(int first, int end) {
    if (first >= end) return;
    SetMinClipExtentX(first);
    SetMaxClipExtentX(end);
}

void CTsGrid::clipToRows(int first, int end) {
    if (first >= end) return;
    SetMinClipExtentY(first);
    SetMaxClipExtentY(end);
}

int CTsGrid::clipColumns() const {
    return std::max(MaxClipExtentX - MinClipExtentX, 0);
}

int CTsGrid::clipRows() const {
    return std::max(MaxClipExtentY - MinClipExtentY, 0);
}

std::uint64_t CTsGrid::CountPolygons(bool fullResolution) const {
    const bool isThinned = !fullResolution && PreviewColumns != 0 && PreviewRows != 0;
    const int thinning = isThinned ? Columns / PreviewColumns : 1;
    return Visible && thinning > 0 ? std::uint64_t{2} * clipColumns() * clipRows() / thinning : 0;
}

int CTsGrid::AddDrape() {
    Drapes.emplace_back();
    return static_cast<int>(Drapes.size()) - 1;
}

void CTsGrid::RemoveDrape(int index) {
    if (!GetDrape(index)) return;
    Drapes.erase(Drapes.begin() + index);
    closeGapOfDrape(index);
}

void CTsGrid::SetActiveDrape(int index) {
    if (GetDrape(index)) ActiveDrape = index;
}

const CTsDrape* CTsGrid::GetDrape(int index) const {
    return index >= 0 && index < std::ssize(Drapes) ? &Drapes[index] : nullptr;
}

void CTsGrid::showDrape(int index, bool visible) {
    if (!GetDrape(index)) return;
    for (CTsDrape& other : Drapes) other.Visible = other.Visible && !visible;
    Drapes[index].Visible = visible;
    if (visible) ActiveDrape = index;
}

const CTsDrape* CTsGrid::shownDrape() const {
    const CTsDrape* drape = GetActiveDrape();
    return drape && drape->Visible ? drape : nullptr;
}

void CTsGrid::SetModelExtents(double size, double centreX, double centreY) {
    const double halfDepth = size / (Columns - 1) * (Rows - 1) * 0.5;
    ModelMinX = centreX - size / 2;
    ModelMaxX = centreX + size / 2;
    ModelMinY = centreY - halfDepth;
    ModelMaxY = centreY + halfDepth;
    ModelMinZ = 0;
    ModelMaxZ = 1;
}

void CTsGrid::UpdateScales() {
    ModelPerWorld = (ModelMaxX - ModelMinX) / (MaxX - MinX);
    WorldZPerStep = (MaxZ - MinZ) / stepsInRange;
    modelPerValue = ModelPerWorld * groundPerHeight(unitOfCoordSys(CoordSys), UnitCode, WorldCentre().y);

    // The camera's height is kept as a value, and beside a huge MinZ its rise would be lost in rounding.
    constexpr double deepestOrigin = 1e9;  // model units between the value 0 and MinZ
    if (std::abs(MinZ) * modelPerValue > deepestOrigin) modelPerValue = deepestOrigin / std::abs(MinZ);
}

CellSize CTsGrid::GetCellSize() const {
    return {(ModelMaxX - ModelMinX) / (Columns - 1), -(ModelMaxY - ModelMinY) / (Rows - 1)};
}

double CTsGrid::ModelToWorldLength(double length) const {
    return WorldZPerStep == 0 || modelPerValue == 0 ? 0 : length / modelPerValue;
}

double CTsGrid::WorldToModelLength(double length) const {
    return MinZ == MaxZ ? 0 : length * modelPerValue;
}

Vec3 CTsGrid::nodePosition(int row, int column) const {
    const auto [dx, dy] = GetCellSize();
    return {ModelMinX + column * dx, ModelMaxY + row * dy, HeightToModelZ(stepAt(row, column))};
}

std::array<std::size_t, 4> CTsGrid::GetCellCorners(int row, int column, int rowStep, int columnStep) const {
    const int south = std::min(row + rowStep, Rows - 1);
    const int east = std::min(column + columnStep, Columns - 1);
    return {indexOf(row, column), indexOf(row, east), indexOf(south, column), indexOf(south, east)};
}

std::array<Vec3, 4> CTsGrid::GetCellQuad(int row, int column, int rowStep, int columnStep) const {
    const int north = std::max(row, 0);
    const int west = std::max(column, 0);
    const int south = std::min(north + rowStep, Rows - 1);
    const int east = std::min(west + columnStep, Columns - 1);
    return {nodePosition(north, west), nodePosition(south, west), nodePosition(south, east), nodePosition(north, east)};
}

Vec3 CTsGrid::WorldCentre() const {
    return {(MinX + MaxX) / 2, (MinY + MaxY) / 2, (MinZ + MaxZ) / 2};
}

Vec3 CTsGrid::CellToWorld(double column, double row) const {
    if (Columns == 0 || Rows == 0) return {};
    const bool isInside = column < Columns && row < Rows;
    const HeightStep step = isInside
                                ? stepAt(static_cast<int>(std::max(row, 0.0)), static_cast<int>(std::max(column, 0.0)))
                                : Heights.back();
    return {MinX + (MaxX - MinX) * column / Columns, MinY + (MaxY - MinY) * row / Rows, static_cast<double>(step)};
}

Vec3 CTsGrid::WorldToCell(double x, double y) const {
    if (MinX >= MaxX || MinY >= MaxY || MinZ > MaxZ) return {};
    return {(x - MinX) / (MaxX - MinX) * Columns + 0.5, (y - MinY) / (MaxY - MinY) * Rows + 0.5, 0};
}

}  // namespace viewer
