/*
 * Sends the extra statements that certain servers need for spatial tables, chosen by the server's
 * name or by the spatial kind of the link. The two questions about a table treat a failed
 * statement as a no, whereas a failure to change the workspace reaches the caller. The connection
 * remembers its workspace and projection, so that a repeated request needn't be sent. Filling the
 * placeholders only edits the query text and must come before that query is run.
 */
#include "tables/records/databases/remote/spatial_servers.h"

#include <algorithm>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/errors/cleanup.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/systems/integer_grid.h"
#include "tables/records/databases/remote/remote_statement.h"
#include "tables/records/databases/remote/remote_table_name.h"
#include "tables/records/databases/sql_text.h"

namespace tabrix {
namespace {

constexpr std::string_view liveWorkspace = "LIVE";
constexpr std::size_t longestClause = 254;
constexpr int kindThatForgetsProjections = 12;
constexpr int kindWithProjectionQuery = 14;

bool isNamed(const ServerConnection& server, std::string_view name) {
    return server.dbmsName == name;
}

bool isAmong(int kind, std::initializer_list<int> kinds) {
    return std::ranges::find(kinds, kind) != kinds.end();
}

std::string literal(std::string_view text) {
    return sqlQuoted(text, '\'');
}

/// The first value of the statement's first row; none when it fails or gives no row.
std::optional<ServerValue> askQuietly(RemoteConnection& connection, const std::string& sql) {
    // A failure ends here and leaves the answer empty. The value is kept outside the block because
    // the statement ends with it.
    std::optional<ServerValue> answer;
    attempt([&] {
        const OwnedStatement statement = executeOwned(&connection, sql);
        if (FetchRemoteRows(&connection, statement.get())) answer = statement->value(1);
    });
    return answer;
}

bool isPlainWord(std::string_view name) {
    return std::ranges::all_of(name, [](char c) {
        return platform::isDigit(c) || c == '_' || platform::lowerAscii(c) != platform::upperAscii(c);
    });
}

}  // namespace

// Matches by prefix, so it also covers "Oracle_Spatial" and "Oracle SDO Server"; the test for the
// spatial server wants the whole name and at least version 9.
bool IsOracleServer(const ServerConnection& server) {
    return std::string_view(server.dbmsName).starts_with("Oracle");
}

bool IsOracleSpatialServer(const ServerConnection& server) {
    return isNamed(server, "Oracle_Spatial") && server.dbmsVersion >= 9;
}

bool HasWorkspaceManager(const ServerConnection& server) {
    return server.hasWorkspaceManager;
}

void SetRemoteWorkspace(RemoteConnection& connection, bool isSet, std::string_view name) {
    if (!IsOracleSpatialServer(connection) || !HasWorkspaceManager(connection)) return;
    // An empty name means the live workspace too, even with `isSet`.
    const std::string_view wanted = isSet && !name.empty() ? name : liveWorkspace;
    if (wanted == connection.workspace) return;
    executeOwned(&connection, "BEGIN DBMS_WM.GotoWorkspace(" + literal(wanted) + "); END;");
    // Noted only after the statement, so that a throw leaves the old name and the next call tries
    // again.
    connection.workspace = wanted;
}

bool GetSdoOrdinateCount(RemoteConnection& connection, RemoteTableLink* link, std::string_view tableName) {
    TableNameParts parts;
    if (!isNamed(connection, "Oracle SDO Server") || !SplitRemoteTableName(connection, tableName, parts)) return false;
    const std::optional<ServerValue> count = askQuietly(
        connection, "Select SDO_ORDCNT from " + quotedTableName(connection, parts.owner, parts.table + "_SDOLAYER"));
    // Two ordinates make a pair, so a count of 4 is stored as 2. A null count holds the number 0:
    // it stores 0 pairs, and the answer is still true.
    if (count && link != nullptr)
        link->ordinatePairs = static_cast<std::int16_t>(RoundToInt64(count->number).value_or(0) / 2);
    return count.has_value();
}

bool IsRemoteSpatialTable(RemoteConnection& connection, std::string_view tableName) {
    TableNameParts parts;
    if (!isNamed(connection, "Autometric SQS Server") || !SplitRemoteTableName(connection, tableName, parts))
        return false;
    // A bare word needs the blank before it, as in "sp_is_spatial ROADS"; a quoted argument is set
    // apart by its quote.
    const std::string argument = !parts.owner.empty()       ? literal(parts.owner + '.' + parts.table)
                                 : isPlainWord(parts.table) ? ' ' + parts.table
                                                            : literal(parts.table);
    return askQuietly(connection, "sp_is_spatial" + argument).has_value();
}

bool FillQueryPlaceholders(RemoteTableLink& link) {
    // The query of these kinds is left as it is. Kinds 9 and 10 need a coordinate system to turn
    // the map rectangle into coordinates, and fail without one.
    if (isAmong(link.spatialKind, {1, 4, 5, 11, 12, 13, 14})) return true;
    if (!isAmong(link.spatialKind, {9, 10}) || !link.coordSys) return false;
    TbxlRect box{};
    geo::MapToCoordRect(link.mapRectangle, box, *link.coordSys);
    // Each bound replaces the first mark still left, so the marks must stand in the order xMin,
    // xMax, yMin, yMax. Bounds without a mark are dropped. The text is changed in place, so
    // another rectangle needs a query that has its marks again.
    for (const double bound : {box.xMin, box.xMax, box.yMin, box.yMax}) {
        const std::size_t mark = link.queryText.find('?');
        if (mark != std::string::npos) link.queryText.replace(mark, 1, platform::formatFixed(bound, 8));
    }
    return true;
}

bool SetRemoteProjection(RemoteConnection& connection, const RemoteTableLink& link) {
    if (!link.isSpatial || !link.coordSys || isAmong(link.spatialKind, {1, 4})) return true;
    const bool isKnown = connection.projection && geo::AreCoordSysIdentical(*connection.projection, *link.coordSys);
    // Kind 12 goes on even when the projection is known, and as only kind 14 has a statement, it
    // gets false below. Kind 14 gets past here only with a projection that differs from the last
    // one.
    if (isKnown && link.spatialKind != kindThatForgetsProjections) return true;
    // For the other kinds there is no statement to send.
    if (link.spatialKind != kindWithProjectionQuery) return false;

    constexpr std::string_view keyword = "CoordSys ";
    std::string clause = geo::FormatCoordSysClause(*link.coordSys, longestClause, geo::WithBounds::No);
    if (clause.starts_with(keyword)) clause.erase(0, keyword.size());
    if (clause.empty()) return false;
    // This query is itself a text argument of sp_spatial_query, so the clause is quoted here and
    // the whole query once more below.
    const std::string query = "Select QV_SetProjection(" + literal(clause) + ") from kestova.kestova_mapcatalog";

    return attempt([&] {
        const OwnedStatement statement = executeOwned(&connection, "exec sp_spatial_query " + literal(query));
        FetchRemoteRows(&connection, statement.get());
        // Reached only when nothing before it threw; after a refusal the old projection stays
        // noted and the next call sends the new one again.
        connection.projection = link.coordSys;
    });
}

}  // namespace tabrix
