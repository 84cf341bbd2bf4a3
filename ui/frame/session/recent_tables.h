#pragma once

#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/host/host_table.h"

/// With which tables and columns the user is likely to go on, as far as the tools can tell.
namespace gridman LU_DOOR {

/// One of the host's tables, whatever its number is by now. A query and the selection have the file of their base.
struct KnownTable {
    std::string name;
    std::string path;

    explicit KnownTable(const HostTable& table);
    bool operator==(const KnownTable&) const = default;
};

/// The host's open tables. Those that tools have worked on or that were opened since stand first, the latest at their
/// head. "Selection" is among them once a tool has worked on it. Tables that were opened while the host showed nothing,
/// as scripts do it, come behind the others in their own order. Findings come last.
const std::vector<KnownTable>& recentTables();

/// The names of the columns from which a tool takes its points. Empty where it needs none.
struct TakenColumns {
    std::string values;
    std::string x;
    std::string y;
};

/// To be told by whatever takes a table of the user's choice to work on it.
void noteWorkOn(const HostTable& table, const TakenColumns& columns = {});
/// Shows the rows of a table that holds what a tool has found, such as correlations.
void browseFindings(const HostTable& table);
/// Whether the file is that of such a table, and no tool has worked on it since.
bool isFinding(const std::string& tablePath);
/// Those that were taken last from the table, its selection or another part of it, or else from one with the same
/// titles.
TakenColumns recentColumns(const HostTable& table);
/// For the start of a session.
void forgetRecentTables();

}  // namespace gridman
