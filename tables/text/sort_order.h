#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/door.h"

// How texts of the current character set sort: each byte has a weight, and letters that differ only in case or accent
// share one. Index files record a checksum of the weights, their "sort key", to tell under which order they were made.

namespace tabrix LU_DOOR {

/// The checksum (CRC-16/ARC) of the current weights.
std::uint16_t GetSortKey();
/// The checksum of the weights of the printable ASCII characters alone.
std::uint16_t GetSortSubKey();

/// Replaces each byte by its weight; characters of two bytes stay. Index keys hold texts in this form.
void NormalizeTextForKey(std::string& text);
/// Compares two texts by the current weights: -1, 0 or 1.
int CompareTextsSorted(std::string_view a, std::string_view b);

}  // namespace tabrix
