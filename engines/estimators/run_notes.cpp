/*
 * Gathers notes on a run as pairs of key and text, and writes them to a grid as metadata. The
 * typed adders format their value and go through `add`, which returns the object for chaining;
 * keys stay numbers until `signInto` looks up their text.
 */
#include "engines/estimators/run_notes.h"

#include "platform/numbers.h"
#include "platform/system.h"
#include "spatial/vkSpatial.h"

namespace estimators {

using spatial::luApiGetString;

RunNotes& RunNotes::add(Text key, std::string_view value) {
    entries_.emplace_back(key, value);
    return *this;
}

RunNotes& RunNotes::addText(Text key, Text value) {
    return add(key, luApiGetString(value));
}

RunNotes& RunNotes::addReal(Text key, double value) {
    return add(key, platform::formatGeneral(value));
}

RunNotes& RunNotes::addCount(Text key, int value) {
    return add(key, std::to_string(value));
}

RunNotes& RunNotes::addSource(const spatial::PointFileHeader& points, Text columnKey) {
    return add(spatial::text::SourceFileKey, points.sourceTable).add(columnKey, points.valueColumn);
}

void RunNotes::signInto(gridfile::GridCreation& grid) const {
    for (const auto& [key, value] : entries_) grid.addMetadata(luApiGetString(key), value);
    // Time and user are taken at signing, not when the notes are added.
    grid.addMetadata(luApiGetString(spatial::text::DateKey), platform::timeText());
    grid.addMetadata(luApiGetString(spatial::text::CreatedByKey), platform::userName());
}

}  // namespace estimators
