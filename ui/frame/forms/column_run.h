#pragma once

#include <QString>
#include <functional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"

namespace gridman LU_DOOR {

struct NewColumn {
    std::string name;
    std::string type = "Float";
};

/// The name that a tool is to propose for a new column: this one, with a number if the table has it: "Area_2".
QString freeColumnName(const HostTable& table, const QString& wanted, int longest = 31);

/// An engine's run that fills columns of one of the user's tables, new ones as a rule. The host has the table closed
/// meanwhile and always opens it again. New columns stay only when they have been filled.
///
///     ColumnRun run(table);
///     run.add({{"Area"}});
///     const RunOutcome outcome = run.fill([&](const std::string& path) { return runEngine(...); });
///     if (outcome == RunOutcome::Done) run.table().browse();
class ColumnRun {
public:
    explicit ColumnRun(const HostTable& table);
    ColumnRun(const ColumnRun&) = delete;
    ColumnRun& operator=(const ColumnRun&) = delete;
    ~ColumnRun();

    /// The table as the host has it open now: one that was opened again may have got another name.
    HostTable table() const;

    /// Adds the columns, all at once.
    void add(const std::vector<NewColumn>& columns);
    /// Saves the table's edits and runs the engine on its file.
    RunOutcome fill(const std::function<RunOutcome(const std::string& path)>& engine);

private:
    void takeColumnsBack() const;

    std::string path_;
    std::vector<std::string> unfilled_;
};

}  // namespace gridman
