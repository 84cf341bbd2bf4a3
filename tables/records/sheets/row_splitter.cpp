#include "tables/records/sheets/row_splitter.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

#include "tables/records/sheets/cheapest_way.h"

namespace tabrix {
namespace {

constexpr double unknown = -1;

/// Whether words between quoted ones are several cells: texts with blanks have quotes there, too.
bool areSeveral(const CellForm& cell) {
    return cell.words > 1 && cell.kind != CellKind::Date;
}

}  // namespace

void WordHomes::add(std::string_view word, std::size_t column) {
    auto home = homes_.find(word);
    if (home == homes_.end()) home = homes_.emplace(word, Home{column}).first;
    home->second.surplus += home->second.column == column ? 1 : -1;
}

std::size_t WordHomes::of(std::string_view word) const {
    const auto home = homes_.find(word);
    return home != homes_.end() && home->second.surplus > 1 ? home->second.column : none;
}

RowSplitter::RowSplitter(std::vector<TextColumn> columns, WordHomes homes, std::size_t rowCount)
    : columns_(std::move(columns)), homes_(std::move(homes)), tolerance_(std::log2(rowCount)), costs_(columns_.size()) {
    for (auto& costs : costs_) costs.fill(unknown);
}

double RowSplitter::costOf(std::size_t column, const CellForm& cell) {
    constexpr std::size_t mostWords = 4;
    double& cost = costs_[column][std::min(cell.words, mostWords) * cellKinds + std::size_t(cell.kind)];
    if (cost == unknown) cost = columns_[column].cells.bitsForOneMore(cell);
    return cost;
}

void RowSplitter::split(WordSpan row, SplitRow& cells) {
    bool isInLine = splitInLine(row, cells);
    double cost = cells.cost;
    if (isInLine) {
        const bool areQuoted = hasQuotes(row);
        cells.forEach(row, [&](std::size_t column, WordSpan words) {
            const CellForm cell = CellForm::of(words);
            cost += costOf(column, cell) + bits::never * cell.breaks;
            isInLine = isInLine && !(areQuoted && areSeveral(cell));
        });
        if (isInLine && cost <= tolerance_) return;
    }
    const Typed& typed = splitByKinds(row);
    const double gaps = std::min({costOfGaps(row), costOfShifts(row, typed.ends), bits::rare});
    if (isInLine && gaps + typed.cost + tolerance_ >= cost) return;
    cells.ends = typed.ends;
    cells.cost = gaps;
    cells.isTyped = true;
}

/// A long name may reach into the next column if nothing stands there. Else the row isn't in line.
bool RowSplitter::splitInLine(WordSpan row, SplitRow& cells) const {
    cells.ends.assign(columns_.size(), row.size());
    cells.cost = 0;
    cells.isTyped = false;
    std::size_t word = 0;
    std::size_t taken = 0;  // up to which place by names from further in front
    for (auto column = columns_.begin(); column != columns_.end();) {
        const auto next = std::find_if(column + 1, columns_.end(), std::mem_fn(&TextColumn::hasPlace));
        const bool isLast = next == columns_.end();
        const std::size_t first = word;
        const auto isHere = [&](const Word& each) {
            const bool goesOn = word > first && !each.isApartFrom(row[word - 1]);
            return isLast || each.begin < column->end || (goesOn && each.end() < next->begin);
        };
        while (word < row.size() && column->hasPlace() && isHere(row[word])) ++word;
        if (word > first) {
            const std::size_t begin = row[first].begin;
            const std::size_t end = row[word - 1].end();
            if (taken > column->begin) return false;
            cells.cost +=
                (column->cellsBeginHere ? bits::between(begin, column->begin) : bits::between(end, column->end));
            if (!isLast && end > next->begin) taken = end;
        }
        std::fill(cells.ends.begin() + (column - columns_.begin()), cells.ends.begin() + (next - columns_.begin()),
                  word);
        column = next;
    }
    return word == row.size();
}

/// What it costs that a long cell has pushed the next ones: these stand as far from their places as the one in front.
double RowSplitter::costOfShifts(WordSpan row, const std::vector<std::size_t>& ends) const {
    double cost = 0;
    std::size_t shift = 0;
    for (std::size_t column = 0, word = 0; column < columns_.size(); word = ends[column++]) {
        if (ends[column] == word) continue;
        const TextColumn& place = columns_[column];
        if (!place.hasPlace()) return bits::rare;
        const std::size_t here = place.cellsBeginHere ? row[word].begin : row[ends[column] - 1].end();
        const std::size_t there = place.cellsBeginHere ? place.begin : place.end;
        if (here < there) return bits::rare;
        cost += bits::between(here - there, shift);
        shift = here - there;
    }
    return cost;
}

/// Only for texts side by side it's open where they belong.
std::size_t RowSplitter::homeOf(WordSpan row, std::size_t word) const {
    const auto isTextAt = [&](std::size_t at) { return at < row.size() && isText(row[at].kind); };
    const bool isOpen = isTextAt(word) && (isTextAt(word - 1) || isTextAt(word + 1));
    return isOpen ? homes_.of(row[word].text) : WordHomes::none;
}

const RowSplitter::Typed& RowSplitter::splitByKinds(WordSpan row) {
    kinds_.clear();
    for (std::size_t at = 0; at < row.size(); ++at) {
        const bool isApart = at > 0 && row[at].isApartFrom(row[at - 1]);
        kinds_ += static_cast<char>(std::size_t(row[at].kind) + (isApart ? cellKinds : 0));
        kinds_ += static_cast<char>(homeOf(row, at));
    }
    if (const auto known = typed_.find(kinds_); known != typed_.end()) return known->second;
    constexpr std::size_t mostKnown = 10000;
    if (typed_.size() == mostKnown) typed_.clear();
    return typed_.emplace(kinds_, splitInOrder(row)).first->second;
}

RowSplitter::Typed RowSplitter::splitInOrder(WordSpan row) {
    std::vector<std::size_t> homes;
    for (std::size_t word = 0; word < row.size(); ++word) homes.push_back(homeOf(row, word));
    const bool areQuoted = hasQuotes(row);
    CheapestWay way(columns_.size(), row.size());
    for (std::size_t column = 0; column < columns_.size(); ++column) {
        const double most = way.leastIn(column) + bits::hopeless;
        for (std::size_t word = 0; word <= row.size(); ++word) {
            if (way.costTo({column, word}) > most) continue;
            // Only the last cells may lack.
            way.step({column, word}, {column + 1, word}, costOf(column, {}) + (word < row.size() ? bits::never : 0));
            CellForm cell;
            double cost = 0;
            for (std::size_t end = word + 1; end <= row.size(); ++end) {
                const bool isApart = end > word + 1 && row[end - 1].isApartFrom(row[end - 2]);
                cell.add({row[end - 1].kind, 1}, isApart);
                if (areQuoted && areSeveral(cell)) break;
                const std::size_t home = homes[end - 1];
                if (home != WordHomes::none && (home != column || end > word + 1)) cost += bits::someLack;
                if (end == word + 2 && homes[word] == column) cost += bits::someLack;
                // Of two texts side by side the first one is rather a name of several words.
                if (end > word + 1) cost += 1 + (cell.kind == CellKind::Name ? 0.01 * static_cast<double>(column) : 0);
                const double ofWords = cost + bits::never * cell.breaks;
                if (way.costTo({column, word}) + ofWords > most) break;
                way.step({column, word}, {column + 1, end}, ofWords + costOf(column, cell));
            }
        }
    }
    // More words than there are cells stay behind them.
    for (std::size_t word = 0; word < row.size(); ++word)
        way.step({columns_.size(), word}, {columns_.size(), word + 1}, bits::never);
    Typed typed{{}, way.cost()};
    const std::vector<CheapestWay::Place> places = way.places();
    for (std::size_t column = 1; column <= columns_.size(); ++column) typed.ends.push_back(places[column].column);
    return typed;
}

}  // namespace tabrix
