#pragma once

#include <QStringList>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// A new class with the original classes that go into it, all named by their paths.
struct ProfileClass {
    QString path;
    std::uint32_t colour;  ///< 0x00BBGGRR
    QStringList originals;

    bool operator==(const ProfileClass&) const = default;
};

/// Reclass profiles (".pfr") of classified grids, with one section for each new class:
///
///     [Forest/Oak]
///     Class Color=32768
///     0=Forest/Pine
///     1=Forest/Oak
///
/// Sections are found without letter case. A class whose name another section has in another case gets a section of a
/// further name, and its own under "Class Name".
struct ClassReclassProfileFile {
    /// Reads a profile; empty for a file of another kind, such as a profile of ranges. Throws `FileError`.
    static std::vector<ProfileClass> read(const std::string& path);
    /// Writes it whole or not at all; throws `FileError`. Classes of one name become one, in the colour of the last.
    static void write(const std::string& path, const std::vector<ProfileClass>& classes);
};

}  // namespace gridman
