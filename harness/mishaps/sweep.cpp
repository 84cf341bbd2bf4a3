/*
 * Runs an operation once undisturbed, noting at each file call what a kill or a power loss would
 * leave on the disk. Then it repeats the operation with each call failing in turn, and finally
 * lays out every noted state and looks at what its users would find. All verdicts compare
 * descriptions with those taken before and after the good run. Failed runs and the settling of
 * crashed states may note more states, which join the same queue.
 */
#include "harness/mishaps/sweep.h"

#include <algorithm>
#include <cerrno>
#include <deque>
#include <filesystem>
#include <map>
#include <set>

#include "harness/mishaps/file_calls.h"
#include "platform/file_set.h"
#include "platform/file_stamp.h"
#include "platform/path.h"

namespace harness {
namespace {

namespace fs = std::filesystem;

/// The bytes of all files, by path.
using State = std::map<std::string, std::string>;

std::uint64_t numberOf(const std::string& path) {
    return platform::FileStamp::of(path).number;
}

bool isJournal(const State::value_type& file) {
    return file.first.ends_with(".~set");
}

class Sweep {
public:
    explicit Sweep(const SweptOperation& operation) : operation_(operation) {}

    SweepResult run() {
        start_ = read();
        before_ = describe();
        runWell();
        after_ = describe();
        // With equal descriptions the old state couldn't be told from the new, and the checks
        // below would prove nothing.
        if (after_ == before_) result_.faults.emplace_back("the operation changes nothing");
        for (int call = 0; call < result_.calls; ++call) runFailing(call);
        // tryCrash may add to the queue while it is being emptied. A deque keeps the reference to
        // its front valid then, and the known states and outlines keep a crash from being queued
        // twice.
        for (; !crashes_.empty(); crashes_.pop_front()) tryCrash(crashes_.front());
        return result_;
    }

private:
    struct Crash {
        std::string moment;
        State state;
    };

    State read() const {
        State state;
        for (const auto& entry : fs::recursive_directory_iterator(operation_.folder)) {
            if (entry.is_regular_file()) state[entry.path()] = platform::readWholeFile(entry.path().string());
        }
        return state;
    }

    void lay(const State& state) const {
        // Files that the state doesn't have must go as well, so the folder is emptied of files
        // first. read() has listed them all before the first is removed.
        for (const auto& [path, bytes] : read()) platform::removeFile(path);
        for (const auto& [path, bytes] : state)
            platform::File(path, platform::OpenMode::CreateNew, platform::Sharing::All, platform::Naming::Exact)
                .write(bytes);
    }

    std::string describe() const {
        try {
            return operation_.describe();
        } catch (const std::exception& error) {
            // A folder that can't be opened gets a description too, so it is reported as a fault
            // instead of ending the sweep.
            return std::string("cannot be opened: ") + error.what();
        }
    }

    static std::string nameOf(const FileCall& call) { return call.name + " of " + platform::fileNameOf(call.path); }

    /// Tables in the making, which no opening looks at, make no difference.
    void noteCrash(const std::string& moment, State state) {
        std::erase_if(state, [](const auto& file) { return platform::fileNameOf(file.first).starts_with("~MAP"); });
        // Many calls change nothing that can be seen, so a state that is already known isn't tried
        // again.
        if (knownStates_.insert(state).second) crashes_.push_back({moment, std::move(state)});
    }

    /// For the steps of a set, whose bytes differ at random from run to run: only names, sizes and turns count.
    void noteStep(const std::string& moment) {
        const State state = read();
        // Without a journal there is no set under way, and nothing to note.
        if (std::ranges::none_of(state, isJournal)) return;
        std::string outline;
        for (const auto& file : state) {
            if (platform::fileNameOf(file.first).starts_with("~MAP")) continue;
            // A journal counts by its first byte and another file by its size, so two runs that
            // differ only in random content give the same outline.
            outline += file.first + (isJournal(file) ? file.second.substr(0, 1) : std::to_string(file.second.size()));
        }
        if (knownOutlines_.insert(outline).second) noteCrash(moment, state);
    }

    void runWell() {
        // What a power loss would leave of each file, by file number and not by path, so that
        // synced bytes follow a file through a rename.
        std::map<std::uint64_t, std::string> synced;
        for (const auto& [path, bytes] : start_) synced[numberOf(path)] = bytes;
        const auto noteCrashes = [&](const std::string& moment) {
            State state = read();
            noteCrash("killed " + moment, state);
            std::map<std::uint64_t, std::string> left;
            // A file that was never synced comes out empty: after 500 bytes are written and the
            // file is renamed without a sync, its new name is there with 0 bytes. Only numbers
            // still in the folder are carried over, lest a new file that gets an old number
            // inherits its bytes.
            for (auto& [path, bytes] : state) bytes = left[numberOf(path)] = synced[numberOf(path)];
            synced = std::move(left);
            noteCrash("power lost " + moment, state);
        };
        {
            const FileCallWatch watch(operation_.folder, [&](const FileCall& call) {
                // Comes before the sync is recorded, because the call hasn't been made yet and a
                // crash now would still lose those bytes.
                noteCrashes("before call " + std::to_string(result_.calls++) + ", " + nameOf(call));
                if (call.name == "fsync" && platform::fileExists(call.path))
                    synced[numberOf(call.path)] = platform::readWholeFile(call.path);
                return 0;
            });
            operation_.run();
        }
        // No call follows the last one to announce the finished state, so it is noted here.
        noteCrashes("at the end");
    }

    void runFailing(int failingCall) {
        lay(start_);
        FileCall failed;
        bool reported = false;
        try {
            int calls = 0;
            const FileCallWatch watch(operation_.folder, [&](const FileCall& call) {
                // Only renames after the failing call are noted, which are steps of taking the
                // failure back or of going on in spite of it.
                if (calls > failingCall && call.name == "rename") noteStep("killed after a failed " + nameOf(failed));
                if (calls++ != failingCall) return 0;
                failed = call;
                // Calls that need room fail as on a full disk, the others as on a broken one.
                return call.name == "pwrite" || call.name == "fallocate" ? ENOSPC : EIO;
            });
            operation_.run();
        } catch (const std::exception&) {
            reported = true;
        }
        const std::string moment = "call " + std::to_string(failingCall) + ", " + nameOf(failed) + ", failed" +
                                   (reported ? " and that was reported" : " unreported");
        // The watch is gone by now, so the describing is neither heard nor made to fail. An
        // operation that stayed silent is held to the new state, even though one of its calls
        // failed.
        if (const std::string found = describe(); found != (reported ? before_ : after_))
            return noteFault(moment, found);
        for (const auto& [path, bytes] : read()) {
            // A failed unlink may itself be the reason why a file is left, so it is excused.
            if (platform::fileNameOf(path).find('~') != std::string::npos && failed.name != "unlink")
                noteFault(moment, path + " is left");
        }
    }

    void tryCrash(const Crash& crash) {
        ++result_.crashes;
        lay(crash.state);
        const std::string found = describe();
        if (found != before_ && found != after_) return noteFault(crash.moment, found);
        // Only a state with a journal has something to settle, so only there are leftovers looked
        // for and a second crash tried.
        if (std::ranges::none_of(crash.state, isJournal)) return;
        for (const auto& [path, bytes] : read()) {
            if (path.find(".~old") != std::string::npos) noteFault(crash.moment, path + " is left");
        }

        // Describing may already have settled the files, so the crashed state is laid out afresh
        // to watch the settling step by step.
        lay(crash.state);
        const FileCallWatch watch(operation_.folder, [&](const FileCall& call) {
            if (call.name == "rename" || call.name == "unlink")
                noteStep(crash.moment + "; again before " + nameOf(call));
            return 0;
        });
        platform::settleFolder(operation_.folder);
    }

    void noteFault(const std::string& moment, const std::string& found) {
        const char* known = found == before_ ? "the old state" : found == after_ ? "the new state" : nullptr;
        result_.faults.push_back(moment + ": " + (known != nullptr ? known : found));
    }

    const SweptOperation& operation_;
    State start_;
    std::string before_;
    std::string after_;
    std::set<State> knownStates_;
    std::set<std::string> knownOutlines_;
    std::deque<Crash> crashes_;
    SweepResult result_;
};

}  // namespace

SweepResult sweep(const SweptOperation& operation) {
    return Sweep(operation).run();
}

}  // namespace harness
