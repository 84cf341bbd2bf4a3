#include "platform/set_journal.h"

#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <thread>

#include "platform/path.h"
#include "platform/text.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t largestJournal = 256 * 1024;
/// A commit holds its journals for some renames and syncs of folders; one that takes longer has been stopped.
constexpr auto longestWait = 20s;

}  // namespace

std::string SetJournal::pathFor(const std::string& place) {
    const PathParts parts = splitPath(place);
    return parts.folder + lowerAscii(parts.stem) + ".~set";
}

std::optional<SetJournal> SetJournal::open(const std::string& path) {
    struct stat status{};
    if (lstat(path.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
    const bool writable = !isReadOnly(path) && access(path.c_str(), W_OK) == 0;
    SetJournal journal;
    journal.file_ = File(path, writable ? OpenMode::Update : OpenMode::Read, Sharing::All, Naming::Exact);
    if (!journal.lock()) return std::nullopt;
    journal.read();
    return journal;
}

SetJournal SetJournal::create(const std::string& path, Contents contents) {
    std::string text = "0";
    const auto addField = [&](char sign, const std::string& field) { text.append(1, sign).append(field) += '\0'; };
    addField('=', contents.setName);
    for (const Entry& entry : contents.entries) addField(entry.comes ? '+' : '-', fileNameOf(entry.place));
    // Bare names stay true when the folder is moved.
    for (const std::string& other : contents.others)
        addField('>', folderOf(other) == folderOf(path) ? fileNameOf(other) : other);
    if (text.size() > largestJournal) throw FileError(FileStep::Write, E2BIG, path);

    if (struct stat status{}; lstat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) removeFile(path);
    SetJournal journal;
    journal.contents_ = std::move(contents);
    journal.file_ = File(path, OpenMode::CreateNew, Sharing::All, Naming::Exact);
    // Until it is locked, others take it for a leftover.
    if (!journal.lock()) throw FileError(FileStep::Open, EEXIST, path);
    try {
        journal.file_.write(text);
    } catch (const FileError&) {
        removeFile(path);
        throw;
    }
    return journal;
}

void SetJournal::turn(bool forward) {
    if (forward == forward_) return;
    file_.writeAt(0, forward ? "1" : "0", 1);
    forward_ = forward;
}

/// False when the wait was in vain, or the journal has been removed meanwhile.
bool SetJournal::lock() const {
    const auto end = std::chrono::steady_clock::now() + longestWait;
    for (int kind = LOCK_EX; flock(file_.descriptor(), kind | LOCK_NB) != 0;) {
        if (errno == EBADF && kind == LOCK_EX) {
            kind = LOCK_SH;  // all that a network file system grants to a reader
            continue;
        }
        if (errno != EWOULDBLOCK) break;  // a file system without locks
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(2ms);
    }
    struct stat held{}, named{};
    return fstat(file_.descriptor(), &held) == 0 && lstat(path().c_str(), &named) == 0 && held.st_ino == named.st_ino;
}

void SetJournal::read() {
    std::string text(std::min<std::uint64_t>(file_.size(), largestJournal), '\0');
    text.resize(file_.readSomeAt(0, text.data(), text.size()));
    forward_ = text.starts_with('1');
    const std::string folder = folderOf(path());
    for (std::size_t at = 1, end = 0; (end = text.find('\0', at)) != std::string::npos; at = end + 1) {
        if (end - at < 2) continue;
        const char sign = text[at];
        const std::string field = text.substr(at + 1, end - at - 1);
        if (sign == '=') {
            contents_.setName = field;
        } else if (sign == '>') {
            const std::string other = joinPath(folder, field);
            if (pathFor(other) == other) contents_.others.push_back(other);
        } else if (pathFor(folder + field) == path()) {
            contents_.entries.push_back({folder + field, sign == '+'});
        }
    }
}

}  // namespace platform
