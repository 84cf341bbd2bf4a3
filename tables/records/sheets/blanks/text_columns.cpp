#include "tables/records/sheets/blanks/text_columns.h"

#include <algorithm>
#include <ranges>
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
    const bool areQuoted =
        !titles.empty() && titles[0].kind == CellKind::Quoted && rows.front()[0].kind == CellKind::Quoted;
    const auto beginOf = [](const Words& line) { return line.front().begin; };
    const std::size_t begin = std::ranges::max(rows | std::views::transform(beginOf));
    const std::size_t indent = titles.empty() ? 0 : std::max(beginOf(titles), begin) - begin;
    const TitleWords placedTitles{titles, true, areQuoted || indent > 0, indent};
    const TitleWords typedTitles{titles, false, areQuoted || indent > 0, indent};
    const BlankText text{{rows.begin(), rows.end()}, typedTitles.leastCount()};

    Reading best = readAsPlaced(text, placedTitles, typedTitles);
    Reading typed = readAsTyped(text, typedTitles, best.cost);
    if (typed.isBetterThan(best)) best = std::move(typed);
    return {std::move(best.columns), std::move(best.homes), rows.size()};
}

}  // namespace tabrix
