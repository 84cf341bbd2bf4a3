#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/file.h"

namespace platform {

/// The file "wells.~set", which lies beside the files of one name while a FileSet changes them, locked by the process
/// that does so. A set with files of several names has one for each, and they know of each other. Failures throw.
///
/// Its first byte is "1" once all older files of the set are aside, else "0". Fields follow, each a sign, a text and a
/// zero byte: "=" the set's random name, "+" a file that comes, "-" one that only goes, ">" another journal.
class SetJournal {
public:
    struct Entry {
        std::string place;
        bool comes = false;
    };

    struct Contents {
        std::string setName;
        std::vector<Entry> entries;
        std::vector<std::string> others;
    };

    /// The path of the journal that speaks for this file.
    static std::string pathFor(const std::string& place);

    /// Opens a journal; nothing without one, or when its writer still holds it after a long wait. Entries for files it
    /// doesn't speak for are dropped.
    static std::optional<SetJournal> open(const std::string& path);
    /// Makes a new journal. Fails with FileFailure::Exists when there is one.
    static SetJournal create(const std::string& path, Contents contents);

    const std::string& path() const { return file_.path(); }
    const Contents& contents() const { return contents_; }

    bool goesForward() const { return forward_; }
    void turn(bool forward);
    void sync() const { file_.sync(); }

private:
    bool lock() const;
    void read();

    File file_;
    Contents contents_;
    bool forward_ = false;
};

}  // namespace platform
