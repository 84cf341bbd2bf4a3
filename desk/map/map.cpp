#include "desk/map/map.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "desk/data/host_error.h"
#include "desk/map/layer_painters.h"

namespace desk {

const Scene& Layer::sceneIn(const CoordSys& system) const {
    if (sceneRevision_ != table_->revision() || !geo::IsSameCoordSys(system, sceneSystem_)) {
        scene_ = Scene(*table_, system);
        sceneSystem_ = system;
        sceneRevision_ = table_->revision();
    }
    return scene_;
}

Map::Map(const TableRef& table) : layers{Layer(table)}, xyUnit(table->system().units), system_(table->system()) {
    showAll();
}

void Map::addLayer(const TableRef& table) {
    requireConvertible(table->system(), system_);
    layers.emplace(layers.begin(), table);
}

Layer& Map::layer(int number) {
    if (number < 1 || number > std::ssize(layers))
        throw HostError("The map has no layer " + std::to_string(number) + ".");
    return layers[number - 1];
}

void Map::setSystem(const CoordSys& system) {
    if (geo::IsSameCoordSys(system, system_)) return;
    requireConvertible(system_, system);
    const Extent shown = converted(page().extent(), system_, system);
    system_ = system;
    xyUnit = system.units;
    showsAll_ || shown.empty() ? showAll() : show(shown);
}

Point Map::inXyUnit(Point point) const {
    if (xyUnit == system_.units) return point;
    if (xyUnit == geo::unit::degree && system_.projectionId != tabrix::nonEarthProjection) {
        return converted(point, system_, longLatSystem());
    }
    const double factor = geo::metresPerUnit(system_.units) / geo::metresPerUnit(xyUnit);
    return {point.x * factor, point.y * factor};
}

bool Map::isDrawing() const {
    const double inch = geo::metresPerUnit(geo::unit::inch);
    return system_.projectionId == tabrix::nonEarthProjection && geo::metresPerUnit(system_.units) <= inch;
}

Viewport Map::viewport() const {
    Viewport view = viewportOf(windowSize_);
    if (!showsAll_ || !pageSize_) return view;
    const double excess = std::max(
        {1.0, double(pageSize_->width()) / windowSize_.width(), double(pageSize_->height()) / windowSize_.height()});
    view.xPerPixel *= excess;
    view.yPerPixel *= excess;
    return view;
}

void Map::setWindowSize(QSize size) {
    windowSize_ = size.expandedTo({1, 1});
    if (!showsAll_) return;
    if (all_.empty()) return showAll();
    show(all_);
    showsAll_ = true;
}

void Map::showAll() {
    Extent all;
    for (const Layer& each : layers) {
        if (each.isVisible) all.include(extentOf(each));
    }
    constexpr double margin = 0.03;
    all_ = all.empty() ? all : all.widened(margin * all.width(), margin * all.height());
    if (!all_.empty()) show(all_);
    showsAll_ = true;
}

void Map::show(const Extent& extent) {
    centreOn(extent.centre());
    const QSize size = page().size;
    const double needed = std::max(extent.width() / stretch_ / size.width(), extent.height() / size.height());
    // A single point is shown at a metre to the pixel.
    setScale(needed > 0 ? needed : 1 / geo::metresPerUnit(system_.units));
}

void Map::centreOn(Point centre) {
    constexpr double pole = 90;
    centre_ = centre;
    const double latitude = isLongLat(system_) && std::abs(centre.y) < pole ? centre.y : 0;
    stretch_ = 1 / std::cos(latitude * geo::radiansPerDegree);
    showsAll_ = false;
}

double Map::metresPerPixel() const {
    try {
        const double metres = groundDistance(centre_, {centre_.x + viewport().xPerPixel, centre_.y}, system_);
        if (metres > 0) return metres;
    } catch (const HostError&) {
        // The middle of the map lies beside the earth; the nominal scale serves.
    }
    return yPerPixel_ * geo::metresPerUnit(system_.units);
}

void Map::setMetresPerPixel(double metres) {
    if (!(metres > 0)) throw HostError("The scale of a map must be above zero.");
    setScale(metres / geo::metresPerUnit(system_.units));
    setScale(yPerPixel_ * metres / metresPerPixel());
}

void Map::setPageWidthOnGround(double metres) {
    constexpr int mostRounds = 200;
    constexpr double halfCircle = 180;
    setMetresPerPixel(metres / page().size.width());
    // That is the scale at the centre; over a wide page the earth's curve and the projection add their share.
    for (int round = 0; round < mostRounds; ++round) {
        const Extent shown = page().extent();
        if (isLongLat(system_) && shown.width() >= halfCircle) return;
        double measured = 0;
        try {
            measured = groundDistance({shown.xMin, centre_.y}, {shown.xMax, centre_.y}, system_);
        } catch (const HostError&) {
            return;  // The edges lie beside the earth.
        }
        if (!(measured > metres / 2) || std::abs(measured - metres) <= 1e-12 * metres) return;
        setScale(yPerPixel_ * metres / measured);
    }
}

void Map::pan(QPointF pixels) {
    const Viewport view = viewport();
    centre_ = view.toWorld(view.toPixel(centre_) - pixels);
    yPerPixel_ = view.yPerPixel;
    pageSize_.reset();
    showsAll_ = false;
}

void Map::zoom(double factor, QPointF pixel) {
    const Point fixed = viewport().toWorld(pixel);
    setScale(viewport().yPerPixel / factor);
    pan(pixel - viewport().toPixel(fixed));
}

void Map::setBorrowed(bool isBorrowed) {
    std::vector<Layer> shown = std::exchange(layers, {});
    if (isBorrowed) {
        beforeLoan_ = std::make_shared<const Map>(*this);
    } else if (const auto before = std::exchange(beforeLoan_, nullptr)) {
        const QSize windowSize = windowSize_;
        *this = *before;
        setWindowSize(windowSize);
    }
    layers = std::move(shown);
}

Extent Map::extentOf(const Layer& layer) const {
    if (const Raster* raster = layer.table()->raster()) return converted(raster->extent(), raster->system, system_);
    return layer.sceneIn(system_).extent;
}

std::vector<Hit> Map::hitsAt(Point point) const {
    constexpr double reachPixels = 4;
    constexpr double outlinePixels = 1.5;  // to the far corner of its pixels
    std::vector<Hit> hits;
    std::vector<Hit> regionsBeside;
    bool isInRegion = false;
    for (const Layer& each : layers) {
        if (!each.isVisible) continue;
        for (const Scene::Found& object : each.sceneIn(system_).objectsAt(viewport().around(point, reachPixels))) {
            // A river, say, may be narrower than a pixel, so that only its outline can be clicked.
            const bool isClicked = object.kind != Scene::Kind::RegionBeside ||
                                   (!isInRegion && object.distance * reachPixels <= outlinePixels);
            (isClicked ? hits : regionsBeside).push_back({each.table(), object.row});
            isInRegion |= object.kind == Scene::Kind::RegionAround;
        }
    }
    if (!isInRegion) std::ranges::copy(regionsBeside, std::back_inserter(hits));
    return hits;
}

std::vector<TableRef> Map::rastersAt(Point point) const {
    std::vector<TableRef> rasters;
    std::vector<TableRef> clearOnes;
    for (const Layer& each : layers) {
        Raster* raster = each.table()->raster();
        if (!each.isVisible || !raster) continue;
        const std::optional<QRgb> colour = colourAt(point, system_, *raster);
        if (colour) (colour == raster->transparentColour ? clearOnes : rasters).push_back(each.table());
    }
    std::ranges::copy(clearOnes, std::back_inserter(rasters));
    return rasters;
}

void Map::setScale(double yPerPixel) {
    // Between these, pixels can still be told apart and nothing overflows.
    const double finest = 1e-12 * std::max({std::abs(centre_.x), std::abs(centre_.y), 1e-3});
    constexpr double coarsest = 1e12;
    yPerPixel_ = std::clamp(yPerPixel, std::min(finest, coarsest), coarsest);
    showsAll_ = false;
}

}  // namespace desk
