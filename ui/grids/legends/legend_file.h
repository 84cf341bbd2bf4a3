#pragma once

#include <string>

#include "platform/door.h"
#include "ui/grids/legends/legend_subject.h"

/// Legend files (.lml): the settings and entries of the Legend Generator as sections and keys.
namespace gridman LU_DOOR {

/// Replaces the file, whole or not at all. Numbers get `DecimalPlaces` decimals, and more where those would round them.
void writeLegendFile(const std::string& path, const LegendSettings& settings);

/// `settings` with all that the file sets; the entries get their percentiles from `subject`. A file that cannot be
/// read, is no legend file or holds what no setting can be throws, with a message that names it.
LegendSettings readLegendFile(const std::string& path, LegendSettings settings, const LegendSubject& subject);

}  // namespace gridman
