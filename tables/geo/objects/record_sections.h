#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "tables/geo/objects/map_object.h"
#include "tables/geo/objects/object_record.h"

namespace tabrix::geo {

/// The most that an object may count by `objectBlockSize` and still cross the interface.
inline constexpr std::uint64_t largestObjectBlock = 0x3FFFFFFF;

/// The sections that a caller's record names; nothing when a count is out of range or points are missing.
inline std::optional<std::span<const TbxlSection>> checkedSections(const TbxlSection* sections, std::int32_t count) {
    constexpr std::int32_t mostSections = 24403223;
    constexpr std::int32_t mostSectionPoints = 0x7FFFFFC;
    if (!sections || count < 1 || count > mostSections) return std::nullopt;

    const std::span all(sections, static_cast<std::size_t>(count));
    std::uint64_t pointCount = 0;
    for (const TbxlSection& section : all) {
        if (!section.points || section.pointCount < 1 || section.pointCount > mostSectionPoints) return std::nullopt;
        pointCount += section.pointCount;
    }
    // What could never be read again is not taken in.
    if (objectBlockSize(pointCount, all.size()) > largestObjectBlock) return std::nullopt;
    return all;
}

}  // namespace tabrix::geo
