// Real databases for the tests: an SQLite file, and a PostgreSQL server that runs only while they do.
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

#include "harness/scratch.h"
#include "tables/records/databases/remote/remote_statement.h"
#include "tables/tests/foreign_fixture.h"

namespace tabrix {

/// The connect text of the server's one database. The server starts at the first call, on a socket of its own. It asks
/// only the user "guarded" for a password.
std::string postgresConnectText(const std::string& user = "tester");

enum class Server { Sqlite, Postgres };

inline void PrintTo(Server server, std::ostream* out) {
    *out << (server == Server::Sqlite ? "SQLite" : "PostgreSQL");
}

/// What the failure that `work` throws speaks of: of a server, its own words.
inline std::string refusalOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const TableError& failure) {
        return failure.subject();
    }
    return "";
}

/// An empty database, and a connection to it that stands for another program.
class ServerFixture : harness::ScratchInMemory, public testing::Test {
protected:
    explicit ServerFixture(Server server);
    ~ServerFixture() override;
    void SetUp() override;

    /// On the other program's connection.
    void run(const Lines& statements) const;
    Lines query(const std::string& sql) const;

    const bool isPostgres;
    harness::ScratchFolder folder;
    std::string connectText;
    RemoteConnection* other = nullptr;
};

class OnBothServers : public ServerFixture, public testing::WithParamInterface<Server> {
protected:
    OnBothServers() : ServerFixture(GetParam()) {}
};

class OnPostgres : public ServerFixture {
protected:
    OnPostgres() : ServerFixture(Server::Postgres) {}
};

}  // namespace tabrix
