#include "ui/analysis/inspection/inspection_run.h"

#include <algorithm>
#include <utility>

#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/host/map_place.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::hostName;

constexpr int mostBytesOfName = 31;
constexpr int mostBytesOfBase = 28;

bool isDigit(QChar character) {
    return character >= '0' && character <= '9';
}

bool mayStandInName(QChar character) {
    constexpr char16_t lastAscii = 127;
    if (character.unicode() > lastAscii) return IvBinaryDictionary1.isFarEastern();
    return character.isLetterOrNumber() || character == '_';
}

QString baseNameOf(const GridHeader& grid) {
    return platform::ui::toQt(platform::splitPath(grid.gridPath).stem);
}

}  // namespace

std::string MakeInspectionColumnName(const std::string& table, QString base) {
    if (!base.isEmpty() && isDigit(base.front())) base.prepend('_');
    base = cutToBytes(base, mostBytesOfBase);
    for (QChar& character : base) {
        if (!mayStandInName(character)) character = '_';
    }

    const HostTable host(table);
    std::vector<std::string> taken;
    for (int column = host.integer(TableInfo::ColumnCount); column >= 1; --column) {
        taken.emplace_back(platform::trimmed(host.columnText(column, ColumnInfo::Name)));
    }
    for (int number = 1;; ++number) {
        const std::string ending = "_" + std::to_string(number);
        const int room = mostBytesOfName - static_cast<int>(ending.size());
        std::string name = platform::ui::toUtf8(cutToBytes(base, room)) + ending;
        const auto isSame = [&name](const std::string& other) { return platform::equalsNoCase(name, other); };
        if (std::ranges::none_of(taken, isSame)) return name;
    }
}

InspectionRun::InspectionRun(std::string table)
    : table_(std::move(table)), path_(platform::trimmed(HostTable(table_).text(TableInfo::Path))) {}

InspectionRun::~InspectionRun() {
    if (unfilledNames_.empty()) return;
    runGuarded("The new columns could not be removed: ", [this] { takeColumnsBack(); });
}

void InspectionRun::addValueColumn(const GridHeader& grid) {
    addColumn(baseNameOf(grid), grid.isContinuous() ? "Float" : "Char(100)");
}

void InspectionRun::addStatisticColumns(std::span<GridHeader* const> grids, std::span<const QString> suffixes) {
    for (const GridHeader* grid : grids) {
        QString base = baseNameOf(*grid);
        for (const QString& suffix : suffixes) {
            base = cutToBytes(base, std::max(mostBytesOfBase - 1 - MultiByteLength(suffix), 0));
            addColumn(base + '_' + suffix, "Float");
        }
    }
}

void InspectionRun::addColumn(const QString& base, const char* type) {
    const std::string name = MakeInspectionColumnName(table_, base);
    HostTable(table_).alter("Add " + hostName(name) + " " + type);
    unfilledNames_.push_back(name);
    numbers_.push_back(HostTable(table_).columnNumber(name));
}

void InspectionRun::fill(const QString& progressText, const Engine& engine) {
    if (const HostTable table(table_); table.is(TableInfo::HasUnsavedEdits)) table.commit();
    const MapPlace place(path_);
    platform::HostSession session(HostDispatch);
    session.closeTable(table_, platform::HostSession::Edits::Ask);
    const LuErrorCode status = callEngine(progressText, [&] { return engine(path_.c_str(), numbers_.data()); });
    if (status == 0) unfilledNames_.clear();
    // Told at once: as the host opens the table again, the words of the failure are lost.
    const bool isFilled = succeeded(status);
    session.restore();
    place.putBack();
    if (isFilled) HostTable(nameInHost()).browse();
}

void InspectionRun::takeColumnsBack() {
    std::string names;
    for (const std::string& name : unfilledNames_) names += (names.empty() ? "" : ", ") + hostName(name);
    HostTable(nameInHost()).alter("Drop " + names);
}

/// A table that was opened again may have got another name.
std::string InspectionRun::nameInHost() const {
    const std::optional<int> number = findHostTable(path_, TableKind::Base);
    return number ? HostTable(*number).text(TableInfo::Name) : table_;
}

}  // namespace gridman
