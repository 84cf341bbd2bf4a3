/*
 * Loads server drivers from libraries and keeps the connections made through them. `ConnectRemote`
 * finds the driver, loading the default one if need be, and then either shares a fitting open
 * connection or has the driver open one. Drivers and connections stay in one common state until
 * `EndRemoteDrivers` takes them down, connections first. A driver reports failure by a false
 * result and a `ServerError`, which `requireServer` turns into a `TableError`.
 */
#include "tables/records/databases/remote/remote_connection.h"

#include <algorithm>

#include "platform/module.h"
#include "platform/text.h"
#include "tables/errors/cleanup.h"
#include "tables/errors/message_table.h"
#include "tables/records/databases/remote/connect_text.h"
#include "tables/records/databases/remote/remote_statement.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr int driverFileMessage = 6992;
constexpr int defaultDriverMessage = 6997;
constexpr int defaultDriverAliasMessage = 6998;
constexpr std::size_t longestDriverName = 31;
constexpr std::string_view serverOfTwoConnections = "SQL Server OX";

// Connections point to `entries`, and these to code in `library`, so a driver must outlive its
// connections.
struct RemoteDriver : ServerDriver {
    std::string name;
    platform::Module library;
    ServerEntries entries;
};

// Held by pointer so that addresses given to drivers and callers stay valid while the lists grow.
struct RemoteState {
    std::vector<std::unique_ptr<RemoteDriver>> drivers;
    std::vector<std::unique_ptr<RemoteConnection>> connections;
};

/// Never destroyed: the libraries behind a driver may have ended before our statics do.
RemoteState& state() {
    static auto* const one = new RemoteState;
    return *one;
}

std::string_view resolvedDriverName(std::string_view name) {
    const bool isDefault = name.empty() || platform::equalsNoCase(name, GetMessageText(defaultDriverAliasMessage));
    // Names are cut both when a driver is stored and when it is sought, so a name of 40 characters
    // still finds its driver.
    return isDefault ? GetMessageText(defaultDriverMessage) : name.substr(0, longestDriverName);
}

RemoteDriver* findDriver(std::string_view name) {
    for (const auto& driver : state().drivers) {
        if (platform::equalsNoCase(driver->name, resolvedDriverName(name))) return driver.get();
    }
    return nullptr;
}

bool bindEntries(const platform::Module& library, ServerEntries& entries) {
#define LU_BIND(Result, name, parameters) &&(entries.name = library.proc<Result parameters>(#name)) != nullptr
    // Expands to one chain of `&&` that looks up each function under its field's name and stops at
    // the first that is absent.
    return true LU_SERVER_ENTRIES(LU_BIND);
#undef LU_BIND
}

/// After a failure the next connection tries again.
void InitRemoteDrivers() {
    if (!findDriver({})) LoadServerDriver(GetMessageText(driverFileMessage), GetMessageText(defaultDriverMessage));
}

RemoteConnection* openConnection(RemoteDriver& driver, const std::string& connectText) {
    auto connection = std::make_unique<RemoteConnection>();
    connection->entries = &driver.entries;
    connection->driverName = driver.name;
    connection->connectText = normalisedConnectText(connectText);
    // The driver gets the full text, while the connection keeps only the normalised one. If the
    // server refuses, the exception destroys the connection before it has entered the list.
    requireServer(driver.entries.SrvConnect(&driver, connection.get(), connectText.c_str()), connection->error);
    return state().connections.emplace_back(std::move(connection)).get();
}

}  // namespace

RemoteConnection::RemoteConnection() = default;
RemoteConnection::~RemoteConnection() = default;

// False means only that the library couldn't be loaded. A library that lacks a function, or whose
// start fails, throws, and the driver isn't listed.
bool LoadServerDriver(const std::string& fileName, std::string_view driverName) {
    auto driver = std::make_unique<RemoteDriver>();
    driver->name = resolvedDriverName(driverName);
    driver->library = platform::loadModule(fileName);
    if (!driver->library) return false;
    require(bindEntries(driver->library, driver->entries), error::serverDriverIncomplete, driver->library.modulePath());
    requireServer(driver->entries.SrvInit(driver.get()), driver->error);
    state().drivers.push_back(std::move(driver));
    return true;
}

RemoteConnection* ConnectRemote(std::string_view driverName, std::string_view connectText, bool newConnection) {
    if (!findDriver(driverName)) InitRemoteDrivers();
    // Sought again, because only the default driver has been loaded and the name may be another.
    RemoteDriver* driver = findDriver(driverName);
    require(driver != nullptr, error::serverDriverNotLoaded, resolvedDriverName(driverName));
    // Reaches the driver but not the comparison, since normalising drops SCROLL: "DSN=a" is sent
    // as "DSN=a;SCROLL=NO" and compared as "DSN=a".
    const std::string prepared = std::string(connectText) + (connectText.ends_with(';') ? "" : ";") + "SCROLL=NO";
    RemoteConnection* connection = newConnection ? nullptr : FindRemoteConnection(prepared, driverName);
    if (connection != nullptr) return connection;

    connection = openConnection(*driver, prepared);
    if (connection->dbmsName == serverOfTwoConnections) {
        attempt([&] {
            connection->linked = openConnection(*driver, prepared);
            // The partner stands in the same list, and this mark keeps `FindRemoteConnection` from
            // handing it out.
            connection->linked->isLinked = true;
        });
    }
    return connection;
}

RemoteConnection* FindRemoteConnection(std::string_view connectText, std::string_view driverName) {
    const std::string wanted = normalisedConnectText(connectText);
    for (const auto& connection : state().connections) {
        if (connection->shareable && !connection->isLinked && platform::equalsNoCase(connection->connectText, wanted) &&
            platform::equalsNoCase(connection->driverName, resolvedDriverName(driverName))) {
            return connection.get();
        }
    }
    return nullptr;
}

// Compares addresses only, so it may be asked about a connection that no longer exists.
bool isRemoteConnection(const RemoteConnection* connection) {
    return std::ranges::any_of(state().connections, [&](const auto& each) { return each.get() == connection; });
}

const std::vector<std::unique_ptr<RemoteConnection>>& remoteConnections() {
    return state().connections;
}

// The order matters: statements are closed before their connection, connections go before the
// driver whose entries they use, and the libraries are let go last.
void EndRemoteDrivers() {
    for (const auto& connection : state().connections) {
        for (const auto& statement : connection->statements) {
            connection->entries->SrvClose(connection.get(), statement.get(), true);
        }
        connection->entries->SrvDisconnect(connection.get());
    }
    state().connections.clear();
    for (const auto& driver : state().drivers) driver->entries.SrvUnloadDriver(driver.get());
    state().drivers.clear();
}

void requireServer(bool succeeded, const ServerError& failure) {
    if (succeeded) return;
    // A driver that gives no code of its own is reported as `serverFailure`.
    throw TableError(failure.code != 0 ? failure.code : error::serverFailure, platform::fieldText(failure.firstText),
                     platform::fieldText(failure.secondText));
}

NameReceiver receiverFor(std::vector<std::string>& names) {
    // A lambda without captures can serve as a plain function pointer, so the list travels as
    // `void*`. It must live as long as the receiver is used.
    return {[](void* list, const char* name) { static_cast<std::vector<std::string>*>(list)->emplace_back(name); },
            &names};
}

}  // namespace tabrix
