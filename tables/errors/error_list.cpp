/*
 * Keeps pending errors in one list shared by the whole program, without any locking. `PushError`
 * merges a repeated id into its entry or stores a new one with its texts cut to the room left. An
 * `ErrorMark` compares and restores the list's size, push count and lost flag.
 * `RaisePendingErrors` formats the first group, empties the list and throws, but only while the
 * trap is on.
 */
#include "tables/errors/error_list.h"

#include <algorithm>

#include "tables/errors/message_table.h"
#include "tables/text/charset.h"

namespace tabrix {
namespace {

constexpr std::size_t maxEntries = 30;
constexpr std::size_t textAreaSize = 9000;
constexpr std::size_t maxEntryText = 1023;
constexpr std::size_t fatalTextSize = 2048;
constexpr int groupMark = -1;
constexpr int errorsLostMessage = 588;

struct ErrorList {
    std::vector<ErrorEntry> entries;
    std::uint64_t pushes = 0;  ///< Counts repeated and lost errors too.
    // Once set, new ids are refused until `ClearErrors` or `dropErrors` resets it.
    bool lost = false;
};

ErrorList errorList;
bool trapOn = false;

/// A text takes its length and a terminator of the text area.
std::size_t spaceOf(const std::string& text) {
    return text.empty() ? 0 : text.size() + 1;
}

// Takes the text's space out of `room`. With 10 bytes left, a text of 9 fits exactly with its
// terminator, while one of 10 is cut to at most 9 and sets the lost flag.
std::string fitText(std::string_view text, std::size_t& room) {
    if (text.empty()) return {};
    if (text.size() >= room) errorList.lost = true;
    std::string kept(CutText(text, room == 0 ? 0 : room - 1));
    room -= spaceOf(kept);
    return kept;
}

}  // namespace

void PushError(int id, std::string_view firstText, std::string_view secondText, int severity) {
    std::vector<ErrorEntry>& entries = errorList.entries;
    // Counted before the search, so that `pushedSince` notices a repeated id as well.
    ++errorList.pushes;
    if (const auto listed = std::ranges::find(entries, id, &ErrorEntry::id); listed != entries.end()) {
        listed->severity = std::max(listed->severity, severity);
        return;
    }
    if (entries.size() >= maxEntries) errorList.lost = true;
    if (errorList.lost) return;

    std::size_t room = textAreaSize;
    for (const ErrorEntry& entry : entries) room -= spaceOf(entry.firstText) + spaceOf(entry.secondText);
    // Braced initializers run from left to right, so the first text takes its room before the
    // second.
    entries.push_back({severity, id, fitText(firstText, room), fitText(secondText, room)});
}

void PushError(const TableError& failure) {
    PushError(failure.id(), failure.subject(), failure.detail());
    // Searched for again because a full list may have refused the error.
    const auto listed = std::ranges::find(errorList.entries, failure.id(), &ErrorEntry::id);
    if (listed != errorList.entries.end() && !listed->cause) listed->cause = failure.cause();
}

void pushErrorUnlessListed(int id, std::string_view firstText, std::optional<FileCause> cause) {
    if (errorList.entries.empty()) PushError(TableError(id, firstText, std::move(cause)));
}

void ClearErrors() {
    // The push count goes on; starting it anew could make an older mark's count match again by
    // chance.
    errorList.entries.clear();
    errorList.lost = false;
}

int ErrorCount() {
    return static_cast<int>(errorList.entries.size());
}

bool IsErrorPending(int id) {
    return std::ranges::find(errorList.entries, id, &ErrorEntry::id) != errorList.entries.end();
}

int LastErrorId() {
    return errorList.entries.empty() ? 0 : errorList.entries.front().id;
}

const std::vector<ErrorEntry>& pendingErrors() {
    return errorList.entries;
}

void CloseErrorGroup() {
    // The mark is an entry like others, so it takes one of the 30 places, and a second call leaves
    // the first mark where it is.
    if (!errorList.entries.empty()) PushError(groupMark, {}, {}, 0);
}

ErrorMark::ErrorMark() : entries_(errorList.entries.size()), pushes_(errorList.pushes), lost_(errorList.lost) {}

bool ErrorMark::pushedSince() const {
    return errorList.pushes != pushes_;
}

void ErrorMark::dropErrors() const {
    // The list may have been cleared since the mark; without the minimum, `resize` would add blank
    // entries.
    errorList.entries.resize(std::min(entries_, errorList.entries.size()));
    errorList.pushes = pushes_;
    errorList.lost = lost_;
}

std::string FormatErrorEntry(const ErrorEntry& entry, std::string_view pattern) {
    std::string text;
    while (!pattern.empty()) {
        std::size_t length = 2;
        if (pattern.starts_with("^0")) {
            text += entry.firstText;
        } else if (pattern.starts_with("^1")) {
            text += entry.secondText;
        } else if (pattern.starts_with("^^")) {
            text += '^';
        } else {
            // Steps over a whole character, so a caret byte inside a multibyte one isn't read as a
            // marker. A caret before anything else, as in "^2", is copied.
            length = characterLength(pattern);
            text += pattern.substr(0, length);
        }
        pattern.remove_prefix(length);
    }
    return std::string(CutText(text, maxEntryText));
}

std::string FormatPendingErrors(std::size_t size) {
    std::string text;
    for (const ErrorEntry& entry : errorList.entries) {
        if (entry.id == groupMark) break;
        std::string line = FormatErrorEntry(entry, IsMessageId(entry.id) ? GetMessageText(entry.id) : "");
        // The 1 is for the blank: with a size of 10, a first line of 8 bytes makes 9 and fits, one
        // of 9 doesn't.
        if (text.size() + line.size() + 1 >= size) {
            errorList.lost = true;
            break;
        }
        if (line.ends_with('\n')) line.pop_back();
        text += line + ' ';
    }
    if (errorList.lost && size > 0) {
        const std::string_view notice = CutText(GetMessageText(errorsLostMessage), size - 1);
        // Makes room for the notice at the end. With a size of 2048 and its 50 bytes, at most 1997
        // bytes of the errors stay.
        text.resize(std::min(text.size(), size - 1 - notice.size()));
        text += notice;
    }
    return text;
}

void RaisePendingErrors() {
    if (!trapOn || errorList.entries.empty()) return;
    // Formatted before clearing, which would take away both the texts and the lost flag.
    const std::string message = FormatPendingErrors(fatalTextSize);
    ClearErrors();
    ThrowFatalError(message);
}

void ThrowFatalError(std::string_view message) {
    if (trapOn) throw FatalError(std::string(message));
}

bool isErrorTrapOn() {
    return trapOn;
}

void setErrorTrap(bool on) {
    trapOn = on;
}

}  // namespace tabrix
