#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "tables/table_error.h"

/// The list of a running operation's errors, which outlives it so that its caller can ask for them.
namespace tabrix LU_DOOR {

/// What `ThrowFatalError` throws while the trap is on.
class FatalError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

inline constexpr int errorSeverity = 4;

struct ErrorEntry {
    int severity = 0;
    int id = 0;  ///< -1 marks the end of a group.
    std::string firstText;
    std::string secondText;
    std::optional<FileCause> cause{};
};

/// Adds an error. An id stands once in the list, with its highest severity and the texts of its first push. The list
/// holds 30 errors and 9000 bytes of texts; what doesn't fit is lost.
void PushError(int id, std::string_view firstText = {}, std::string_view secondText = {}, int severity = errorSeverity);
void PushError(const TableError& failure);

/// Adds a general error only when the list is empty, so that a more precise one wins.
void pushErrorUnlessListed(int id, std::string_view firstText = {}, std::optional<FileCause> cause = {});

void ClearErrors();
int ErrorCount();
bool IsErrorPending(int id);
/// The id of the first error, 0 when there is none.
int LastErrorId();
const std::vector<ErrorEntry>& pendingErrors();

/// Ends the group of errors pushed so far; `FormatPendingErrors` stops there.
void CloseErrorGroup();

/// Remembers the state of the error list, so that a step can tell whether it failed and take back its own errors.
class ErrorMark {
public:
    ErrorMark();

    /// True when anything was pushed since the mark, even an id that was listed already.
    bool pushedSince() const;
    /// Drops what was pushed since the mark and keeps what stood before.
    void dropErrors() const;

private:
    std::size_t entries_;
    std::uint64_t pushes_;
    bool lost_;
};

/// `pattern` with "^0" and "^1" replaced by the entry's texts and "^^" by one caret.
std::string FormatErrorEntry(const ErrorEntry& entry, std::string_view pattern);
/// The texts of the first group of pending errors, each followed by a blank; shorter than `size`.
std::string FormatPendingErrors(std::size_t size);
/// Turns the pending errors into a fatal failure while the trap is on; with the trap off they stay listed.
void RaisePendingErrors();

/// Throws `FatalError` while the trap is on, which the running operation reports as 479; returns while it is off.
void ThrowFatalError(std::string_view message);
bool isErrorTrapOn();
void setErrorTrap(bool on);

}  // namespace tabrix
