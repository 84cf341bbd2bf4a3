// The line to the host, and the only makers of the texts that go into its statements.
//
//     host.run("Close Table " + hostText(name));
//     const int columns = host.evalInteger("TableInfo(" + hostName(name) + ",4)");
//
// Whatever comes from a file, the settings or the user passes one of the host... functions below. None of them can be
// made to say more than one value: what would is refused with a HostTextError, and nothing is sent.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "platform/automation.h"
#include "platform/door.h"

namespace platform LU_DOOR {

class HostTextError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// `text` in double quotes, with its own doubled and its control characters dropped.
std::string hostText(std::string_view text);
/// The name of a table, column or variable, to stand without quotes: one word of letters, digits and "_".
std::string hostName(std::string_view name);

inline constexpr std::size_t longestTableName = 31;
/// The name that the host gives a table by itself: its file's, made a word of letters, digits and "_".
std::string hostTableName(std::string_view path);

/// An open table: its name in statements, and its file.
struct NamedTable {
    std::string name;
    std::string path;
};
/// How people read the names of all open tables: where the host had to make a word of a file's name, as that name,
/// "Höhe" for "H_he". No two are the same, and none is a name in statements of another table.
std::vector<std::string> shownTableNames(const std::vector<NamedTable>& tables);

/// A finite number in the C form, with all its digits.
std::string hostNumber(double value);
/// A text that is one such number, as it stands.
std::string hostNumber(std::string_view text);
/// A clause that holds only the words of a coordinate system, numbers, quoted units, commas and parentheses.
std::string hostCoordSys(std::string_view clause);
/// One Pen, Brush or Font with its parentheses and nothing behind them.
std::string hostStyle(std::string_view clause);

/// A borrowed host object. Texts are UTF-8. Every call throws DispatchError with the host's own words when the host
/// refuses it, and HostLost when there is no host.
class HostLink {
public:
    static constexpr std::int32_t doId = 0x6001000B;
    static constexpr std::int32_t evalId = 0x6001000C;
    static constexpr const char* applicationName = "Kestova.Application";
    static constexpr const char* runtimeName = "Kestova.Runtime";

    class HostLost : public DispatchError {
    public:
        HostLost() : DispatchError("The connection to Kestova is not open.") {}
    };

    HostLink() = default;
    explicit HostLink(Dispatch* host) : host_(host) {}
    /// A link to the running application, else the running runtime; unconnected when there is neither.
    static HostLink toRunningHost();

    explicit operator bool() const { return host_ != nullptr; }
    Dispatch* object() const { return host_; }

    void run(const std::string& statement) const;
    /// Runs a statement that may fail without harm, such as declaring a variable twice. False when the host refused.
    bool tryRun(const std::string& statement) const;

    std::string eval(const std::string& expression) const;
    std::int32_t evalInteger(const std::string& expression) const;
    /// Evaluates to a number, in the C form or with the user's decimal sign, in which format$ answers.
    double evalReal(const std::string& expression) const;
    /// Whether the answer is "T".
    bool evalLogical(const std::string& expression) const;

    std::int32_t menuCommand(std::int32_t number) const;
    std::string lastErrorMessage() const;
    /// Has the host call `listener` at each change of its status bar; null ends that.
    void setCallBack(Dispatch* listener) const;

    void openTable(std::string_view path) const;
    /// Opens the table and shows it in a new map window.
    void openAndMap(std::string_view path) const;

private:
    Dispatch& host() const;

    Dispatch* host_ = nullptr;
};

/// What a tool changes in the host for the time of its work, and puts back on every way out.
class HostSession {
public:
    explicit HostSession(const HostLink& host) : host_(host) {}
    HostSession(const HostSession&) = delete;
    HostSession& operator=(const HostSession&) = delete;
    /// As restore(), but silent about failures.
    ~HostSession();

    void hideProgressBars();

    enum class Edits { Drop, Ask };
    /// Closes a table so that an engine can write to it, and answers with the path of its file. A host that knows of
    /// reopening leaves its windows as they are until then.
    std::string closeTable(std::string_view name, Edits edits = Edits::Drop);

    /// Shows the progress bars again and opens the closed tables whose files are still there; the one that was closed
    /// first is then table 0.
    void restore();

private:
    HostLink host_;
    bool progressBarsHidden_ = false;
    bool reopeningIsExpected_ = false;
    std::vector<std::string> closedTables_;
};

}  // namespace platform
