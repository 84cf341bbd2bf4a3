#include "tables/definition/remote_clause.h"

#include "tables/definition/metadata_block.h"
#include "tables/errors/message_table.h"
#include "tables/records/databases/remote/connect_text.h"

namespace tabrix {
namespace {

/// The messages that hold the type's name and the keys.
enum Message {
    TableKey = 6093,
    NoWritableColumnKey = 6094,
    ConnectTextKey = 6095,
    NoKeyKey = 6098,
    TypeName = 6609,
    DriverKey = 7127,
    OracleOptionKey = 7129,
    UseWorkspaceKey = 7600,
    WorkspaceKey = 7601,
    SecondWorkspaceKey = 7602,
};

}  // namespace

std::string WriteOdbcTypeClause(const RemoteOptions& options, MetadataTree metadata) {
    const auto setText = [&](Message key, std::string_view text) { metadata.setText(GetMessageText(key), text); };
    const auto setSwitch = [&](std::string_view key, bool on) { metadata.set(key, on ? "ON" : "OFF"); };

    metadata.set(readOnlyKey, "FALSE");
    if (options.found.lacksKey) setText(NoKeyKey, "TRUE");
    if (options.found.lacksWritableColumn) setText(NoWritableColumnKey, "TRUE");
    setText(TableKey, options.owner.empty() ? options.table : options.owner + '.' + options.table);
    setText(ConnectTextKey, normalisedConnectText(options.connectText));
    if (!options.driverName.empty()) setText(DriverKey, options.driverName);
    if (options.found.oracleServer) setSwitch(GetMessageText(OracleOptionKey), options.oracleOption);
    setSwitch("\\CACHE", options.cache);
    setSwitch("\\MBRSEARCH", options.mbrSearch);
    if (options.found.hasWorkspaces) {
        setSwitch(GetMessageText(UseWorkspaceKey), options.workspaceSet);
        setText(WorkspaceKey, options.workspace);
        setText(SecondWorkspaceKey, options.secondWorkspace);
    }
    return "  Type " + std::string(GetMessageText(TypeName)) + '\n' + WriteMetadataBlock(metadata);
}

}  // namespace tabrix
