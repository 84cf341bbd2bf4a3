#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/geo/systems/plane.h"
#include "tables/records/databases/remote/remote_connection.h"

// The statements that some servers need around the query of a spatial table. A server is known by its DBMS name.

namespace tabrix LU_DOOR {

/// What is known of an open remote table's objects.
struct RemoteTableLink {
    std::string queryText{};
    /// How the server holds the objects; the numbers are those of the host's catalogue of maps.
    int spatialKind = 0;
    bool isSpatial = false;
    int ordinatePairs = 0;
    std::optional<geo::CoordSysContext> coordSys{};
    geo::IntRect mapRectangle{};  ///< The part of the map that is asked for.
};

bool IsOracleServer(const ServerConnection& server);
bool IsOracleSpatialServer(const ServerConnection& server);
bool HasWorkspaceManager(const ServerConnection& server);

/// Enters that workspace, or without `isSet` the live one, unless the server has none or is there already.
void SetRemoteWorkspace(RemoteConnection& connection, bool isSet, std::string_view name);

// These two answer false for any other kind of server, and when their statement fails.

/// Whether the table is an SDO layer; `link`, which may be null, is told its pairs of ordinates.
bool GetSdoOrdinateCount(RemoteConnection& connection, RemoteTableLink* link, std::string_view tableName);
bool IsRemoteSpatialTable(RemoteConnection& connection, std::string_view tableName);

/// Puts the map rectangle into the "?" marks of the query, for the spatial kinds that have any. False for a kind that
/// isn't known.
bool FillQueryPlaceholders(RemoteTableLink& link);
/// Tells the server a spatial table's coordinate system, unless it was the last that it was told. False when there is
/// no statement for that, or the server refuses it.
bool SetRemoteProjection(RemoteConnection& connection, const RemoteTableLink& link);

}  // namespace tabrix
