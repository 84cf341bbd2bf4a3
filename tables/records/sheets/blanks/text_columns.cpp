#include "tables/records/sheets/blanks/text_columns.h"

#include <utility>

#include "tables/records/sheets/blanks/placed_columns.h"
#include "tables/records/sheets/blanks/telling_rows.h"
#include "tables/records/sheets/blanks/text_reading.h"
#include "tables/records/sheets/blanks/typed_columns.h"

namespace tabrix {

RowSplitter findTextColumns(const std::vector<Words>& rows, const Words& titles) {
    const bool areBesideNames =
        !titles.empty() && titles[0].kind == CellKind::Quoted && rows.front()[0].kind == CellKind::Quoted;
    const TitleWords typedTitles{titles, false, areBesideNames};
    const TitleWords placedTitles{titles, true, areBesideNames};
    const BlankText text{{rows.begin(), rows.end()}, typedTitles.leastCount()};

    Reading best;
    for (const std::vector<WordSpan>& telling : findTellingRows(text.rows)) {
        for (const TitleWords& words : {placedTitles, typedTitles}) {
            if (titles.empty() && !words.arePlaced) continue;
            FoundColumns found = findPlacedColumns(telling, words);
            Reading reading = readRows(text, {.columns = std::move(found.columns)}, best.cost - found.cost);
            reading.cost += found.cost;
            const bool tellsNothing = 2 * reading.inLine < telling.size();
            if (reading.isBetterThan(best) && !tellsNothing) best = std::move(reading);
        }
    }
    Reading typed = readAsTyped(text, typedTitles, best.cost);
    if (typed.isBetterThan(best)) best = std::move(typed);
    return {std::move(best.columns), std::move(best.homes), rows.size()};
}

}  // namespace tabrix
