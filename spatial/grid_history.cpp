/*
 * Collects pairs of key and value and hands them to a new grid in the order of adding. The
 * numbered keys become text through luApiGetString, and all adders end in the one that takes a
 * string key. Signing appends the time and the user.
 */
#include "spatial/grid_history.h"

#include "gridfile/format/storage_tolerance.h"
#include "platform/numbers.h"
#include "platform/system.h"
#include "spatial/vkSpatial.h"

namespace spatial {

GridHistory::GridHistory(std::string_view method, const std::vector<std::string>& sources) {
    add(text::CreationMethodKey, method);
    for (const std::string& source : sources) add(text::SourceFileKey, source);
}

GridHistory& GridHistory::add(text::Number key, std::string_view value) {
    return add(luApiGetString(key), value);
}

GridHistory& GridHistory::add(std::string key, std::string_view value) {
    entries_.emplace_back(std::move(key), value);
    return *this;
}

GridHistory& GridHistory::addText(text::Number key, int value) {
    return add(key, luApiGetString(value));
}

GridHistory& GridHistory::addReal(text::Number key, double value) {
    // Six significant digits remain: 1234567 becomes 1.23457e+06.
    return add(key, platform::formatGeneral(value));
}

GridHistory& GridHistory::addCount(text::Number key, int value) {
    return add(key, std::to_string(value));
}

GridHistory& GridHistory::addRoundingOf(const std::vector<const gridfile::GridHeader*>& sources) {
    const float rounding = gridfile::storageTolerance(sources);
    // Without any rounding no entry is written, so a missing key means exact values.
    return rounding > 0 ? add(std::string(gridfile::earlierRoundingKey), platform::formatGeneral(rounding)) : *this;
}

void GridHistory::signInto(gridfile::GridCreation& grid) const {
    // The entries are only read, so one history can sign several grids.
    for (const auto& [key, value] : entries_) grid.addMetadata(key, value);
    grid.addMetadata(luApiGetString(text::DateKey), platform::timeText());
    grid.addMetadata(luApiGetString(text::CreatedByKey), platform::userName());
}

}  // namespace spatial
