// Files that belong together change together, whatever fails and whenever the process or the machine stops.
//
// A commit first moves all older files aside ("wells.~old.DAT"), and only then the new ones in ("wells.~new.DAT"), so
// that old and new never stand side by side under their proper names. Meanwhile a journal ("wells.~set") lists the
// files and tells which of the two halves is under way. settleFiles takes back a first half and finishes a second.
// Either way it only moves a waiting file to a name that is free and removes waiting files: a journal needs no trust,
// since none can make it replace or remove a file that has a proper name.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/door.h"
#include "platform/file.h"
#include "platform/file_stamp.h"

namespace platform LU_DOOR {

/// New files and removals that take effect all or not at all. Without a commit nothing changes. Failures throw
/// FileError.
///
///     FileSet files;
///     files.add(std::move(cells));
///     files.add(std::move(table));
///     files.commit();
class FileSet {
public:
    /// Adds a new file. They come in this order and older ones go in the reverse: add a table behind what it names.
    void add(NewFile file);
    /// Has the file of exactly this name removed, if any; of a link only the link. Removals go last of all, in the
    /// order of these calls.
    void remove(const std::string& path);

    /// Keeps what others save meanwhile: the commit fails with FileFailure::Changed unless the file of this name is
    /// still that of the stamp, or there still is none. Note the stamp before reading what the new files are made from.
    void expect(const std::string& path, const FileStamp& stamp);

    /// Makes all changes, or throws with the older files back. They yield only to what is on disk; a set displacing
    /// nothing doesn't wait for the disk. `check` runs while the new files stand in their places and the older ones can
    /// still return, which they do when it throws. A full disk has no room for the journal of mere removals: there a
    /// stop in between may leave some of the files.
    void commit(const std::function<void()>& check = {});

private:
    std::vector<NewFile> files_;
    std::vector<std::string> removals_;
    std::vector<std::pair<std::string, FileStamp>> expected_;
};

/// Commits these NewFiles as a set; they are of no use afterwards.
template <class... Files>
void commitTogether(Files&... files) {
    FileSet set;
    (set.add(std::move(files)), ...);
    set.commit();
}

/// Brings the files of this name, whatever their extensions, to their old or their new state after a commit that was
/// cut short, and waits for one that is under way. Call it before looking for a file that may be part of a set. It
/// costs next to nothing when there is nothing to do, and does nothing where it has no right to.
void settleFiles(std::string_view path);
/// The same for all files of a folder, before they are listed.
void settleFolder(const std::string& folder);

}  // namespace platform
