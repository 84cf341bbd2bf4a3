#pragma once

#include <string>

namespace viewer {

/// What a loader has to tell, by its number in the program's string table.
enum class StringId {
    None = 0,
    DrapeOfOtherCoordSys = 61210,
    DrapeDamaged = 61211,
    DrapeBesideGrid = 61212,
    NoConversionTo8Bits = 61213,
    NoConversionTo24Bits = 61214,
    NoDrapeFile = 61215,
    BitmapNotLoaded = 61246,
    NoGridFile = 61252,
    GridNotLoaded = 61253,
    OtherCoordSys = 61254,
    FarFromMaster = 61271,
    NoApiLibrary = 61272,
};

constexpr const char* stringText(StringId id) {
    switch (id) {
        case StringId::None: break;
        case StringId::DrapeOfOtherCoordSys:
            return "Unable to use this drape.\nDrape File and Grid do not use the same Coordinate System.\n";
        case StringId::DrapeDamaged: return "Error Reading Drape File.";
        case StringId::DrapeBesideGrid: return "Unable to use this drape.\nThe drape file does not overlie the grid.\n";
        case StringId::NoDrapeFile: return "Selected file is not in Terrascope DRP format.";
        case StringId::NoConversionTo8Bits: return "Conversion of Drape BMP to 8-bit failed.";
        case StringId::NoConversionTo24Bits: return "Conversion of Drape BMP to 24-bit failed.";
        case StringId::BitmapNotLoaded: return "Could not load bitmap into memory.";
        case StringId::NoGridFile: return "Selected file is not in Lumatra Grid Format.";
        case StringId::GridNotLoaded: return "Could not load selected file into memory.";
        case StringId::OtherCoordSys:
            return "Load failed.\nThe projection, datum and boundries of the selected grid must be ths same as the "
                   "first grid loaded.";
        case StringId::FarFromMaster: return "The grids boundries must be close to those of the Master Grid.";
        case StringId::NoApiLibrary: return "Could not load luapi dll.";
    }
    return "";
}

/// How a load ended. A cancel is no failure and has no message, but nothing was loaded.
struct LoadResult {
    StringId failure = StringId::None;
    bool cancelled = false;
    std::string culprit = {};  ///< the file that is at fault, when it is another than the one that was asked for

    bool loaded() const { return failure == StringId::None && !cancelled; }
};

}  // namespace viewer
