#pragma once

#include <optional>
#include <string>

#include "platform/door.h"
#include "ui/analysis/reclass/class_ranges.h"

namespace gridman LU_DOOR {

/// Reclass profiles (".pfr") of continuous grids. Numbers have the user's decimal sign; both signs are read.
///
///     [Info]           [Value #1]
///     Version=2.0      Lower=0
///     Classes=10       Upper=10
///     Type=2           Value=the class's name, or for type 1 its new value
///                      Colour=255
struct NumericReclassProfileFile {
    /// Reads a profile; nothing for another kind or version, or classes missing or not ascending. Throws `FileError`.
    static std::optional<ClassRanges> read(const std::string& path);
    /// Writes a profile, whole or not at all; throws `FileError`.
    static void write(const std::string& path, const ClassRanges& ranges);
};

}  // namespace gridman
