#include "ui/frame/session/host_tables.h"

#include "platform/path.h"
#include "platform/text.h"
#include "ui/frame/session/session.h"

namespace gridman {

HostTable::HostTable(std::string_view name) : token_(platform::hostName(name)) {}

std::string HostTable::expression(TableInfo item) const {
    return "TableInfo(" + token_ + "," + std::to_string(static_cast<int>(item)) + ")";
}

std::string HostTable::text(TableInfo item) const {
    return HostDispatch.eval(expression(item));
}

std::string HostTable::filePath() const {
    return std::string(platform::trimmed(text(TableInfo::Path)));
}

int HostTable::integer(TableInfo item) const {
    return HostDispatch.evalInteger(expression(item));
}

double HostTable::real(TableInfo item) const {
    return HostDispatch.evalReal(expression(item));
}

bool HostTable::is(TableInfo item) const {
    return HostDispatch.evalLogical(expression(item));
}

std::string HostTable::columnText(int column, ColumnInfo item) const {
    return HostDispatch.eval("ColumnInfo(" + token_ + ",Col" + std::to_string(column) + "," +
                             std::to_string(static_cast<int>(item)) + ")");
}

int HostTable::columnNumber(std::string_view columnName) const {
    return HostDispatch.evalInteger("ColumnInfo(" + token_ + "," + platform::hostText(columnName) + ",2)");
}

int hostTableCount() {
    return HostDispatch.evalInteger("NumTables()");
}

bool hostHasSelection() {
    return HostDispatch.evalInteger("SelectionInfo(3)") != 0;
}

std::optional<int> findHostTable(const std::string& path, std::optional<TableKind> kind) {
    const int count = hostTableCount();
    for (int number = 1; number <= count; ++number) {
        const HostTable table(number);
        if (kind && table.kind() != kind) continue;
        if (namesSameFile(table.filePath(), path)) return number;
    }
    return {};
}

bool namesSameFile(const std::string& a, const std::string& b) {
    // Two files whose names differ only in case may lie side by side here.
    const std::string first = platform::resolvePath(a);
    const std::string second = platform::resolvePath(b);
    const bool bothExist = platform::fileExists(first) && platform::fileExists(second);
    return bothExist ? platform::isSameFile(first, second) : platform::equalsNoCase(first, second);
}

}  // namespace gridman
