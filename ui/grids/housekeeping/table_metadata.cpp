#include "ui/grids/housekeeping/table_metadata.h"

#include <QScopeGuard>

#include "platform/ui/app.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toQt;

std::string statementOn(int table) {
    return "Metadata Table TableInfo(" + std::to_string(table) + ",1 ) ";
}

std::string quoted(const QString& text) {
    return platform::hostText(platform::ui::toUtf8(text));
}

void walk(int table, std::vector<MetadataLine>& lines) {
    HostDispatch.run(statementOn(table) + R"(SetTraverse "\" Hierarchical Into ID i_traversal)");
    const auto end = qScopeGuard([] { HostDispatch.tryRun("MetaData traverse i_traversal Destroy"); });
    while (true) {
        HostDispatch.run("metadata Traverse i_traversal next into key s_keyname into Value s_keyvalue");
        const QString key = toQt(HostDispatch.eval("s_keyname"));
        if (key.isEmpty()) return;
        lines.push_back({key, toQt(HostDispatch.eval("s_keyvalue"))});
    }
}

}  // namespace

std::vector<MetadataLine> readMetadata(const GridHeader& grid) {
    for (const char* declaration :
         {"Dim i_traversal as integer ", "Dim s_keyname as string ", "Dim s_keyvalue as string "}) {
        HostDispatch.tryRun(declaration);
    }
    std::vector<MetadataLine> lines;
    runGuarded("Error reading Meta Data: ", [&] {
        if (const std::optional<int> table = findRasterTable(grid)) walk(*table, lines);
    });
    HostDispatch.tryRun("unDim i_traversal unDim s_keyname unDim s_keyvalue ");
    return lines;
}

void setMetadataKey(int table, const MetadataLine& line) {
    HostDispatch.run(statementOn(table) + "SetKey " + quoted(line.key) + " to " + quoted(line.value));
}

void dropMetadataKey(int table, const QString& key) {
    HostDispatch.run(statementOn(table) + "DropKey " + quoted(key));
}

}  // namespace gridman
