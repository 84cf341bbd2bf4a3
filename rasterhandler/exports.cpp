#include "platform/module.h"
#include "rasterhandler/luGrid.h"

namespace handlerLink = gridfile::handlerLink;
namespace hostEntry = rasterhandler::hostEntry;
using gridfile::DisplayHandle;
using rasterhandler::RhlHandlerInfo;
using rasterhandler::RhlHostLayer;
using rasterhandler::RhlRect;

LU_EXPORT int RhlGetHandlerInfo(RhlHandlerInfo* info) {
    return rasterhandler::RhlGetHandlerInfo(info);
}

LU_EXPORT int RhlCanOpenFile(const char* path) {
    return rasterhandler::RhlCanOpenFile(path);
}

LU_EXPORT int RhlOpenLayer(RhlHostLayer* layer, const char* path, int mode) {
    return rasterhandler::RhlOpenLayer(layer, path, mode);
}

LU_EXPORT int RhlBeginRead(RhlHostLayer* layer, const RhlRect* destination, const RhlRect* source, double rowStep,
                           std::int32_t* pixelsPerRow) {
    return rasterhandler::RhlBeginRead(layer, destination, source, rowStep, pixelsPerRow);
}

LU_EXPORT int RhlReadRow(RhlHostLayer* layer, std::int32_t sourceRow, const std::uint8_t** pixels,
                         std::uint16_t* flag) {
    return rasterhandler::RhlReadRow(layer, sourceRow, pixels, flag);
}

LU_EXPORT int RhlEndRead(RhlHostLayer* layer) {
    return rasterhandler::RhlEndRead(layer);
}

LU_EXPORT int RhlCloseLayer(RhlHostLayer* layer) {
    return rasterhandler::RhlCloseLayer(layer);
}

LU_EXPORT rasterhandler::LayerStatus RhlGetLayerStatus(const RhlHostLayer* layer) {
    return rasterhandler::RhlGetLayerStatus(layer);
}

LU_EXPORT int RhlSetInflections(DisplayHandle layer, std::uint16_t count, const gridfile::ColourInflection* stops) {
    return rasterhandler::RhlSetInflections(layer, count, stops);
}

LU_EXPORT int RhlSetDisplayMode(DisplayHandle layer, std::uint32_t mode) {
    return rasterhandler::RhlSetDisplayMode(layer, mode);
}

LU_EXPORT int RhlRelinkLayers() {
    return rasterhandler::RhlRelinkLayers();
}

LU_EXPORT int RhlUnlinkLayers() {
    return rasterhandler::RhlUnlinkLayers();
}

LU_EXPORT int RhlSetClassColor(DisplayHandle layer, std::uint16_t classNumber, std::uint32_t colour) {
    return rasterhandler::RhlSetClassColor(layer, classNumber, colour);
}

LU_EXPORT int RhlApplyDisplaySettings(DisplayHandle layer, const gridfile::RhlDisplaySettings* settings) {
    return rasterhandler::RhlApplyDisplaySettings(layer, settings);
}

LU_EXPORT int RhlSetLayerOption(DisplayHandle layer, std::uint32_t* words) {
    return rasterhandler::RhlSetLayerOption(layer, words);
}

constexpr platform::Ordinal ordinals[] = {
    {hostEntry::getHandlerInfo, "RhlGetHandlerInfo"},
    {hostEntry::canOpenFile, "RhlCanOpenFile"},
    {hostEntry::openLayer, "RhlOpenLayer"},
    {hostEntry::beginRead, "RhlBeginRead"},
    {hostEntry::readRow, "RhlReadRow"},
    {hostEntry::endRead, "RhlEndRead"},
    {hostEntry::closeLayer, "RhlCloseLayer"},
    {hostEntry::getLayerStatus, "RhlGetLayerStatus"},
    {handlerLink::setInflections, "RhlSetInflections"},
    {handlerLink::setDisplayMode, "RhlSetDisplayMode"},
    {handlerLink::relinkLayers, "RhlRelinkLayers"},
    {handlerLink::unlinkLayers, "RhlUnlinkLayers"},
    {handlerLink::setClassColor, "RhlSetClassColor"},
    {handlerLink::applyDisplaySettings, "RhlApplyDisplaySettings"},
    {handlerLink::setLayerOption, "RhlSetLayerOption"},
};

LU_MODULE{.ordinals = ordinals};
