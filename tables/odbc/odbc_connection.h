#pragma once

#include <cstdint>
#include <string>

#include "tables/odbc/odbc_statement.h"

namespace odbc {

using tabrix::NameReceiver;

/// Tells the names of the data sources that the machine knows.
void listSources(const Handle& environment, NameReceiver receiver);

/// A connection to a server, which never prompts for what its connect text lacks. Failures throw `Failure`.
class Connection {
public:
    Connection(const Handle& environment, const char* connectText);
    ~Connection();

    const Handle& handle() const { return handle_; }
    /// Fills in what the server says of itself.
    void describe(tabrix::ServerConnection& server) const;
    bool isDead() const;

    /// These read and set an option, which is one of ODBC's attributes of a connection.
    std::uint32_t option(int attribute) const;
    void setOption(int attribute, std::uint32_t value) const;

    /// Begins a transaction. Outside a transaction each statement counts at once.
    void beginTransaction() const;
    void endTransaction(bool commit) const;

    void listQualifiers(NameReceiver receiver) const;
    void listOwners(NameReceiver receiver) const;
    /// Tells the names of an owner's tables. An empty owner means any.
    void listTables(const std::string& owner, NameReceiver receiver) const;
    void listColumns(const std::string& owner, const std::string& table, NameReceiver receiver) const;
    void listKeyColumns(const std::string& owner, const std::string& table, NameReceiver receiver) const;

private:
    std::string textInfo(SQLUSMALLINT subject) const;
    /// A pattern that only this name matches.
    std::string patternFor(const std::string& name) const;

    Handle handle_;
};

}  // namespace odbc
