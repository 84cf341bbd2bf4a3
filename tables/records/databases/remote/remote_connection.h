#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"
#include "tables/records/databases/remote/server_entries.h"

// Connections to database servers. The library never talks to a server itself, but through driver libraries beside the
// program, which are loaded at the first connection. Failures throw `TableError`.

namespace tabrix LU_DOOR {

struct RemoteStatement;

struct RemoteConnection : ServerConnection {
    RemoteConnection();
    ~RemoteConnection();

    const ServerEntries* entries = nullptr;
    std::string driverName;
    /// The connect text, normalised, so that it holds no password.
    std::string connectText;
    /// A second connection, for a server that can't run two statements at once on one.
    RemoteConnection* linked = nullptr;
    bool isLinked = false;
    std::vector<std::unique_ptr<RemoteStatement>> statements;

    // What the server was last told, so that it isn't told twice.
    std::string workspace = "LIVE";
    std::optional<geo::CoordSysContext> projection;
};

/// Connects, or reuses a connection unless `newConnection` asks for another; it lasts until it is disconnected. An
/// empty driver name means the default driver.
RemoteConnection* ConnectRemote(std::string_view driverName, std::string_view connectText, bool newConnection = false);
/// A shareable connection of that driver whose connect text is the same once normalised; else null.
RemoteConnection* FindRemoteConnection(std::string_view connectText, std::string_view driverName);
bool isRemoteConnection(const RemoteConnection* connection);
const std::vector<std::unique_ptr<RemoteConnection>>& remoteConnections();

/// Ends all connections with their statements, and unloads the driver libraries.
void EndRemoteDrivers();

/// Loads a driver library and gives it the name by which connections ask for it. False for one that isn't there or
/// doesn't load; one that lacks an entry point fails with 1561.
bool LoadServerDriver(const std::string& fileName, std::string_view driverName);

/// Throws a driver's error under its code unless its call `succeeded`.
void requireServer(bool succeeded, const ServerError& failure);

/// A receiver that appends to `names`.
NameReceiver receiverFor(std::vector<std::string>& names);

}  // namespace tabrix
