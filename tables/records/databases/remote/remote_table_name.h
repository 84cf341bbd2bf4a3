#pragma once

#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/records/databases/remote/server_entries.h"

namespace tabrix LU_DOOR {

struct TableNameParts {
    std::string qualifier;
    std::string owner;
    std::string table;
    std::string rest;  ///< What follows the first blank.
    std::string whole;
};

/// Splits "qualifier.owner.table rest" as that server writes names; a missing owner is the server's default one. False
/// when a part had to be cut.
bool SplitRemoteTableName(const ServerConnection& server, std::string_view name, TableNameParts& parts);

/// The table as a statement names it, in the server's quotes; without an empty owner.
std::string quotedTableName(const ServerConnection& server, std::string_view owner, std::string_view table);

}  // namespace tabrix
