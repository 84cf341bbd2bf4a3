#include "tables/records/sheets/blanks/text_columns.h"

#include <utility>

#include "tables/records/sheets/blanks/placed_columns.h"
#include "tables/records/sheets/blanks/telling_rows.h"
#include "tables/records/sheets/blanks/text_reading.h"
#include "tables/records/sheets/blanks/typed_columns.h"

namespace tabrix {
namespace {

/// The cheapest columns that stand below each other. Their titles may have been typed above them without a look.
Reading readAsPlaced(const BlankText& text, const TitleWords& placedTitles, const TitleWords& typedTitles) {
    Reading best;
    const auto tryWith = [&](const std::vector<WordSpan>& telling, const TitleWords& titles) {
        FoundColumns found = findPlacedColumns(telling, titles);
        if (found.columns.size() > mostColumns) return;
        Reading reading = readRows(text, {.columns = std::move(found.columns)}, best.cost - found.cost);
        reading.cost += found.cost;
        const bool areInLine = 2 * reading.rowsInLine >= telling.size();  // else the places are those of typed words
        if (areInLine && reading.isBetterThan(best)) best = std::move(reading);
    };
    for (const std::vector<WordSpan>& telling : findTellingRows(text.rows)) {
        tryWith(telling, placedTitles);
        if (!typedTitles.words.empty()) tryWith(telling, typedTitles);
    }
    return best;
}

}  // namespace

RowSplitter findTextColumns(const std::vector<Words>& rows, const Words& titles) {
    const TitleWords placedTitles{titles, true, rows};
    const TitleWords typedTitles{titles, false, rows};
    const BlankText text{{rows.begin(), rows.end()}, typedTitles.leastCount()};

    Reading best = readAsPlaced(text, placedTitles, typedTitles);
    Reading typed = readAsTyped(text, typedTitles, best.cost);
    if (typed.isBetterThan(best)) best = std::move(typed);
    return {std::move(best.columns), std::move(best.homes), rows.size()};
}

}  // namespace tabrix
