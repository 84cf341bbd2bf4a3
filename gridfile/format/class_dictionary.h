#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "gridfile/format/colour.h"
#include "gridfile/format/header_image.h"
#include "platform/bytes.h"
#include "platform/door.h"
#include "platform/file.h"

namespace gridfile LU_DOOR {

/// One class as the dictionary behind a classified grid's cells stores it.
struct ClassEntry {
    std::uint16_t number = 0;  ///< From 1; cells of class 0 are null.
    Rgb colour;
    std::string text;  ///< Stored unless the grid has numeric classes; at most 65535 bytes.
    double value = 0;  ///< Stored when the grid has numeric classes.

    bool operator==(const ClassEntry&) const = default;
};

/// Reads a dictionary's entries, unchecked and in the order of the file. Throws status::readFailed when the file ends
/// before the last one does.
std::vector<ClassEntry> readDictionary(const platform::File& file, const GridFileHeader& header);

/// The first fault of entries as read: too many for 1-byte cells, or not ascending from 1.
GridFault checkDictionary(std::span<const ClassEntry> entries, StorageKind storage);

/// The bytes that follow the cells: the count, then the entries, which must ascend. No trailer.
platform::Bytes dictionaryImage(std::span<const ClassEntry> entries, StorageKind storage);

}  // namespace gridfile
