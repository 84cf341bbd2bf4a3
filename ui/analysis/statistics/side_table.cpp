/*
 * Settles where an engine's extra tables go, under a checked name or a temporary one, and opens
 * those that are kept.
 */
#include "ui/analysis/statistics/side_table.h"

#include "platform/path.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/recent_tables.h"

namespace gridman {

// `temporary_` is declared before `path_` and so is constructed first, which lets `path_` be read
// from it.
SideTable::SideTable() : temporary_(std::in_place), path_(temporary_->path(".tab")) {}

// With "result.tab" and "_Cor.tab" the path becomes "result_Cor.tab". A table that is not kept
// skips the name check.
std::optional<SideTable> SideTable::beside(const std::string& mainTable, const char* ending, bool isKept) {
    if (!isKept) return SideTable();
    std::string path = platform::replaceExtension(mainTable, "") + ending;
    if (CheckOutputFileName(path, "tab", TableOf::Rows) != OutputCheck::Usable) return {};
    return SideTable(path);
}

void SideTable::browseIfKept() const {
    if (!temporary_) openAndBrowse(path_);
}

void openAndBrowse(const std::string& table) {
    HostDispatch.openTable(table);
    browseFindings(HostTable::newest());
}

}  // namespace gridman
