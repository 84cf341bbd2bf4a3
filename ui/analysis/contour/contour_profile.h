#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/analysis/contour/level_list.h"

/// Contour profiles (".pfc"): levels with their styles, as lines of numbers in the C form.
///
///     "Contour v.2"
///     lines that follow,interval,last row's level,first row's level
///     value,border width,pattern,colour,brush pattern,fore,back,line width,pattern,colour
namespace gridman LU_DOOR {

struct ContourProfileFile {
    enum class Reading { Sound, NoProfile, Damaged };

    Reading reading = Reading::NoProfile;
    /// The levels of a sound file: ascending, and no more than `mostLevels` bands have.
    std::vector<Level> bounds = {};

    /// Reads a profile. Throws `FileError`.
    static ContourProfileFile read(const std::string& path);

    /// Writes the file whole or not at all; throws `FileError`. Values get more than `decimals` where those would blur
    /// the levels or narrow their span.
    static void write(const std::string& path, const LevelList& levels, int decimals);

    /// The line colours of the first levels.
    ColourStops colourStops() const;
};

}  // namespace gridman
