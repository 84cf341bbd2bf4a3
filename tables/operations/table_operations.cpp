// Opening, making, moving and describing whole tables.
#include <algorithm>
#include <utility>

#include "platform/path.h"
#include "platform/text.h"
#include "tables/definition/registration.h"
#include "tables/definition/view_collector.h"
#include "tables/errors/cleanup.h"
#include "tables/errors/export_frame.h"
#include "tables/files/table_names.h"
#include "tables/operations.h"
#include "tables/table/table_files.h"
#include "tables/table/table_slots.h"
#include "tables/table/work_table.h"

namespace tabrix {
namespace {

using TableSlot = std::unique_ptr<TableObject>;

/// Runs `work` on a table that was closed for it. When that fails the table is opened again, under its old handle, and
/// the error is `failure` unless the work ran into an open table.
template <class Work>
void workOrReopen(TableSlot& slot, const std::string& tabPath, int failure, Work work) {
    try {
        work();
    } catch (...) {
        const TableError reason = failureInHand();
        attempt([&] { slot = OpenTable(tabPath, AccessMode::Update); });
        throw TableError(reason.id() == error::alreadyOpen ? reason.id() : failure, tabPath, reason.cause());
    }
}

TableSlot moveTable(const std::string& fromTab, const std::string& toTab) {
    platform::FileSet changes;
    for (const std::string& left : placeTable(changes, fromTab, toTab, error::alreadyOpen)) changes.remove(left);
    TableSlot table;
    changes.commit([&] { table = OpenTable(toTab, AccessMode::Update); });
    return table;
}

}  // namespace

TbxlHandle TbxlOpenTable(const char* tabPath, int mode) {
    return runExport(0, [&] {
        require(tabPath && (mode == readMode || mode == updateMode), error::badArgument);
        return AddTableSlot(OpenTable(tabPath, static_cast<AccessMode>(mode)));
    });
}

TbxlFlag TbxlCloseTable(TbxlHandle handle) {
    return runStep([&] { CloseTable(std::move(slotOf(handle))); });
}

TbxlHandle TbxlCreateTable(const char* tabPath, const TbxlFieldInfo* fields, int fieldCount,
                           const TbxlCoordSys* coordSys, int kind) {
    return runExport(0, [&] {
        require(tabPath && fields && fieldCount > 0, error::badArgument);
        TableLayout layout{.fields = {fields, fields + fieldCount}, .kind = kind};
        if (coordSys) layout.coordSys = *coordSys;
        return AddTableSlot(CreateTable(tabPath, layout));
    });
}

TbxlHandle TbxlRegisterTable(const char* tabPath, const char* dataPath, int dataType) {
    return runExport(0, [&] {
        require(dataPath && dataType > 0 && dataType <= UINT8_MAX, error::badArgument);
        const std::string data = NormalisePath(dataPath);
        const std::string tab = settledPath(tabPath ? tabPath : TabPathForFile(data));
        const auto type = static_cast<TableDataType>(dataType);
        require(!isInUseForRegistration(tab, data, type), error::alreadyOpen, data);

        RegisterTableFile(tab, data, {type, InitTypeOptions(type)});
        return AddTableSlot(OpenTable(tab, AccessMode::Update));
    });
}

TbxlFlag TbxlRenameTable(TbxlHandle handle, const char* newTabPath) {
    return runStep([&] {
        const std::string fromTab = changeableTableOf(handle).path();
        require(newTabPath && *newTabPath, error::badArgument);
        const bool isTab = platform::hasExtension(newTabPath, ".TAB");
        const std::string toTab = settledPath(
            ResolveRelativePath(isTab ? newTabPath : ChangeExtensionByKind(newTabPath, FileKind::Tab), fromTab));
        requireNameForNewTable(toTab);
        require(!IsFileRegistered(toTab), error::alreadyOpen, toTab);

        TableSlot& slot = slotOf(handle);
        workOrReopen(slot, fromTab, error::notRenamed, [&] {
            CloseTable(std::move(slot));
            slot = moveTable(fromTab, toTab);
        });
    });
}

TbxlFlag TbxlDeleteTable(TbxlHandle handle) {
    return runStep([&] {
        const TableObject& table = changeableTableOf(handle);
        const std::string tabPath = table.path();
        const std::string dataPath = table.dataPath;
        const TableDataType type = table.definition.data.type;

        TableSlot& slot = slotOf(handle);
        attempt([&] { CloseTable(std::move(slot)); });
        workOrReopen(slot, tabPath, error::notDeleted, [&] {
            const std::vector<std::string> files = listFilesOfItsOwn(tabPath, type, dataPath);
            require(std::ranges::none_of(files, platform::isReadOnly), error::fileReadOnly);
            DeleteFilesSafely(files);
        });
    });
}

int TbxlDescribeTable(const char* tabPath, TbxlTableDescription** description) {
    if (description) *description = nullptr;
    return runExport(0, [&] {
        require(tabPath && description, error::badArgument);
        require(!IsFileRegistered(tabPath, FileKind::Tab), error::alreadyOpen, tabPath);
        const FileId claim = RegisterFile(settledPath(tabPath));
        ViewCollector view(claim.path());
        ReadDefinition(claim.path(), &view);
        *description = view.newDescription();
        return 1;
    });
}

void TbxlFreeTableDescription(TbxlTableDescription** description) {
    if (description) ViewCollector::freeDescription(std::exchange(*description, nullptr));
}

TbxlFlag TbxlGetFieldCount(TbxlHandle handle, int* count) {
    return runStep([&] { output(count) = static_cast<int>(tableOf(handle).fields().size()); });
}

TbxlFlag TbxlGetFieldInfo(TbxlHandle handle, TbxlFieldInfo* fields) {
    return runStep([&] { std::ranges::copy(fieldInfoOf(tableOf(handle)), &output(fields)); });
}

TbxlFlag TbxlGetRowCount(TbxlHandle handle, int* count) {
    return runStep([&] { output(count) = tableOf(handle).data.rowCount; });
}

TbxlFlag TbxlGetTableType(TbxlHandle handle, int* version, int* dataType) {
    return runStep([&] {
        const TableDefinition& definition = tableOf(handle).definition;
        output(version) = definition.versions.edit;
        output(dataType) = static_cast<int>(definition.data.type);
    });
}

TbxlFlag TbxlGetTablePath(TbxlHandle handle, char* path) {
    return runStep([&] {
        const std::string& tabPath = tableOf(handle).path();
        output(path) = '\0';
        require(tabPath.size() < tablePathSize, error::fileNameTooLong, tabPath);
        platform::copyText(path, tablePathSize, tabPath);
    });
}

TbxlFlag TbxlHasMemoFields(TbxlHandle handle) {
    return runExport(false, [&] { return DataHasMemoFields(changeableTableOf(handle).data); });
}

}  // namespace tabrix
