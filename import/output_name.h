#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "gridfile/format/header_image.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

/// Where an import puts its grid and raster table.
struct OutputName {
    std::string base;  ///< Folder and name, without extension
    gridfile::GridType type = gridfile::GridType::Continuous;
    bool free = true;  ///< False when the name belongs to a table that is no grid of this type

    std::string tablePath() const { return base + ".tab"; }
    std::string gridPath() const { return base + gridExtension(type); }
    /// The grid file's name without its folder.
    std::string gridName() const;
    /// Whether grid or table would take the place of that file.
    bool replaces(const std::string& path) const;
};

/// Chooses where an import goes, by the rules of GetName.
OutputName chooseOutputName(std::string_view inputPath, std::string_view outputPath,
                            std::span<const char* const> endings, std::uint32_t gridKind);

}  // namespace gridimport
