#include "ui/frame/session/recent_tables.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <tuple>

#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_window.h"

namespace gridman {
namespace {

std::vector<KnownTable> recent;
std::set<std::string> findings;                       ///< their files
std::map<std::string, TakenColumns> takenFromFile;    ///< by the file of their table
std::map<std::string, TakenColumns> takenFromSeries;  ///< by the names of all its columns

/// Leaves out what was closed, and takes in what was opened.
void followHost() {
    std::vector<KnownTable> open;
    const int count = hostTableCount();
    for (int number = 1; number <= count; ++number) open.emplace_back(HostTable(number));
    std::erase_if(recent,
                  [&](const KnownTable& table) { return !std::ranges::count(open, table.path, &KnownTable::path); });
    std::erase_if(findings,
                  [&](const std::string& path) { return !std::ranges::count(open, path, &KnownTable::path); });
    std::erase_if(open, [](const KnownTable& table) { return std::ranges::count(recent, table) > 0; });
    if (HostWindow::inFront()) {
        recent.insert(recent.begin(), open.rbegin(), open.rend());
    } else {
        recent.insert(recent.end(), open.begin(), open.end());
    }
    std::ranges::stable_partition(recent, std::not_fn(isFinding), &KnownTable::path);
}

/// The names of all columns, which the files of a series have in common. Empty for a text without titles, whose names
/// tell nothing.
std::string seriesOf(const HostTable& table) {
    std::string names;
    const int count = table.integer(TableInfo::ColumnCount);
    for (int column = 1; column <= count; ++column) names += table.columnText(column, ColumnInfo::Name) + '\t';
    return names.starts_with("_COL1\t_COL2\t") ? "" : names;
}

/// Each tool needs only some of them.
void update(TakenColumns& known, const TakenColumns& latest) {
    if (!latest.values.empty()) known.values = latest.values;
    if (!latest.x.empty()) std::tie(known.x, known.y) = std::tie(latest.x, latest.y);
}

}  // namespace

KnownTable::KnownTable(const HostTable& table) : name(table.text(TableInfo::Name)), path(table.filePath()) {}

const std::vector<KnownTable>& recentTables() {
    followHost();
    return recent;
}

void noteWorkOn(const HostTable& table, const TakenColumns& columns) {
    try {
        followHost();
        const KnownTable used(table);
        findings.erase(used.path);
        std::erase(recent, used);
        // Once the selection is let go of, its table takes its place.
        std::ranges::stable_partition(recent, [&](const KnownTable& other) { return other.path == used.path; });
        recent.insert(recent.begin(), used);
        update(takenFromFile[used.path], columns);
        if (const std::string series = seriesOf(table); !series.empty()) update(takenFromSeries[series], columns);
    } catch (const platform::DispatchError&) {
        // The tool works without a host that tells what it has open and in front.
    }
}

void browseFindings(const HostTable& table) {
    table.browse();
    findings.insert(table.filePath());
}

bool isFinding(const std::string& tablePath) {
    return findings.contains(tablePath);
}

TakenColumns recentColumns(const HostTable& table) {
    TakenColumns columns = takenFromSeries[seriesOf(table)];
    update(columns, takenFromFile[table.filePath()]);
    return columns;
}

void forgetRecentTables() {
    recent.clear();
    findings.clear();
    takenFromFile.clear();
    takenFromSeries.clear();
}

}  // namespace gridman
