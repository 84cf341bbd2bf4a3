/*
 * Puts questions and statements about the host's tables into its language. A HostTable keeps no
 * data of the table, only two texts: token_ names it in statements, and asked_ names it in
 * TableInfo and ColumnInfo. It is made from a name, which may be the one shown to the user, or
 * from a number when all open tables are walked through. HostQuery adds a temporary table that
 * lasts as long as the object does.
 */
#include "ui/frame/host/host_table.h"

#include <algorithm>

#include "platform/path.h"
#include "platform/text.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_object.h"

namespace gridman {
namespace {

constexpr const char* queryName = "luQuery";

// Brings its own leading blank, so it can be appended directly. Without a system nothing is added
// to the statement.
std::string inSystem(std::string_view coordSys) {
    return coordSys.empty() ? "" : " " + platform::hostCoordSys(coordSys);
}

// Tables are addressed by number here, counted from 1. Going by name would lead back through
// nameInHost, which calls this function.
std::vector<platform::NamedTable> tablesOfHost() {
    std::vector<platform::NamedTable> tables;
    const int count = hostTableCount();
    for (int number = 1; number <= count; ++number)
        tables.push_back({HostTable(number).text(TableInfo::Name), HostTable(number).filePath()});
    return tables;
}

/// What a table is called in statements. Only a name that the host would not give a file can be another.
std::string nameInHost(std::string_view name) {
    // A name that comes back unchanged is taken at once, which spares a walk through all open
    // tables.
    if (platform::hostTableName(std::string(name) + ".tab") == name) return std::string(name);
    const std::vector<platform::NamedTable> tables = tablesOfHost();
    const std::vector<std::string> shown = platform::shownTableNames(tables);
    const auto found = std::ranges::find(shown, name);
    // The two lists run in parallel, so a name found at position 2 of shown belongs to tables[2].
    // An unknown name is passed on as given.
    return found == shown.end() ? std::string(name) : tables[found - shown.begin()].name;
}

}  // namespace

// asked_ is copied from token_, so the class must declare token_ first.
HostTable::HostTable(std::string_view name) : token_(platform::hostName(nameInHost(name))), asked_(token_) {}

// Number 3 gives the token "TableInfo(3,1)", which the host evaluates to the name, and "3" for
// questions. As the number is kept and not the name, opening or closing tables can make this stand
// for another table.
HostTable::HostTable(int number)
    : token_("TableInfo(" + std::to_string(number) + ",1)"), asked_(std::to_string(number)) {}

HostTable HostTable::create(std::string_view name, const std::string& columns, const std::string& path) {
    HostDispatch.run("Create Table " + platform::hostText(name) + " (" + columns + ") File " +
                     platform::hostText(path) + " Type NATIVE");
    return HostTable(name);
}

std::string HostTable::expression(TableInfo item) const {
    return "TableInfo(" + asked_ + "," + std::to_string(static_cast<int>(item)) + ")";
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

// The bounds come in the coordinate system chosen last. The smallest y ends up as the rectangle's
// top and the largest as its bottom.
QRectF HostTable::extent() const {
    const auto bound = [this](TableInfo item) { return evalAllDigits(expression(item)); };
    return {QPointF(bound(TableInfo::MinX), bound(TableInfo::MinY)),
            QPointF(bound(TableInfo::MaxX), bound(TableInfo::MaxY))};
}

std::string HostTable::columnText(int column, ColumnInfo item) const {
    return HostDispatch.eval("ColumnInfo(" + asked_ + ",Col" + std::to_string(column) + "," +
                             std::to_string(static_cast<int>(item)) + ")");
}

int HostTable::columnNumber(std::string_view columnName) const {
    return HostDispatch.evalInteger("ColumnInfo(" + asked_ + "," + platform::hostText(columnName) + ",2)");
}

// Compares the names itself, ignoring case, so the host is never asked about a column that it may
// not have. That takes one question for the count and one for each column up to the match.
bool HostTable::hasColumn(std::string_view columnName) const {
    const int count = integer(TableInfo::ColumnCount);
    for (int column = 1; column <= count; ++column) {
        if (platform::equalsNoCase(columnText(column, ColumnInfo::Name), columnName)) return true;
    }
    return false;
}

// The values go in as they stand, so the caller must already have written them in the host's
// notation, separated by commas.
void HostTable::insert(const std::string& values) const {
    HostDispatch.run("Insert Into " + token_ + " Values (" + values + ")");
}

void HostTable::insertObject(const HostObject& object) const {
    HostDispatch.run("Insert Into " + token_ + " (obj) Values (" + object.expression() + ")");
}

void HostTable::alter(const std::string& change) const {
    runQuietly("Alter Table " + token_ + " (" + change + ") Interactive");
}

void HostTable::commit(std::string_view coordSys) const {
    runQuietly("Commit Table " + token_ + inSystem(coordSys));
}

void HostTable::commitAs(std::string_view path, std::string_view coordSys) const {
    runQuietly("Commit Table " + token_ + " As " + platform::hostText(path) + inSystem(coordSys));
}

void HostTable::browse() const {
    HostDispatch.run("Browse * From " + token_);
}

void HostTable::map() const {
    HostDispatch.run("Map from " + token_);
}

void HostTable::close() const {
    HostDispatch.run("Close Table " + token_);
}

void HostTable::closeAsking() const {
    // With "Interactive" the host asks the user about unsaved changes; close() leaves that out.
    runQuietly("Close Table " + token_ + " Interactive");
}

void HostTable::drop() const {
    HostDispatch.run("Drop Table " + token_);
}

int hostTableCount() {
    return HostDispatch.evalInteger("NumTables()");
}

std::vector<std::string> shownNamesInHost() {
    return platform::shownTableNames(tablesOfHost());
}

// The first match wins. Without a kind every table is compared by its path. The number returned
// suits HostTable(int) and holds only while the set of open tables stays the same.
std::optional<int> findHostTable(const std::string& path, std::optional<TableKind> kind) {
    const int count = hostTableCount();
    for (int number = 1; number <= count; ++number) {
        const HostTable table(number);
        if (kind && table.kind() != kind) continue;
        if (platform::namesSameFile(table.filePath(), path)) return number;
    }
    return {};
}

std::string selectedTable() {
    return HostDispatch.eval("SelectionInfo(2)");
}

int selectedRowCount() {
    return HostDispatch.evalInteger("SelectionInfo(3)");
}

// An empty condition leaves out "Where" and takes all rows, and "NoSelect" keeps the user's
// selection untouched. The name of the result is fixed, so only one query should live at a time: a
// second would use the same name, and the first to end would close it.
HostQuery::HostQuery(const HostTable& source, const std::string& columns, const std::string& condition) {
    HostDispatch.run("Select " + columns + " From " + source.token() +
                     (condition.empty() ? "" : " Where " + condition) + " Into " + queryName + " NoSelect");
}

HostQuery::~HostQuery() {
    // Only tried, since the table may be closed already and a destructor must not throw.
    HostDispatch.tryRun(std::string("Close Table ") + queryName);
}

// Good only while the query lives, because its end closes the table.
HostTable HostQuery::table() const {
    return HostTable(queryName);
}

}  // namespace gridman
