#pragma once

#include <string>

#include "tables/definition/metadata.h"
#include "tables/records/table_data.h"

namespace tabrix {

/// The Type line of a remote table and the metadata block that says, besides the table's own keys, how a host reaches
/// it. No password is among them. This library writes such a definition, but never opens one. Throws `TableError`.
std::string WriteOdbcTypeClause(const RemoteOptions& options, MetadataTree metadata);

}  // namespace tabrix
