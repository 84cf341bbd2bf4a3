#pragma once

#include "rasterhandler/layer.h"

namespace rasterhandler {

/// A grid of classes, each cell in the colour of its class.
class ClassifiedLayer final : public RhlLayer {
public:
    /// Reads the grid's classes. Throws LayerError for a faulty dictionary.
    explicit ClassifiedLayer(const LayerFile& grid);

    /// Gives a class another colour. False for a class that the dictionary lacks.
    bool setClassColour(std::uint16_t number, gridfile::Rgb colour);

private:
    bool decode(const LayerFile& grid) override;
    void takeColours(const LayerFile& grid);
};

}  // namespace rasterhandler
