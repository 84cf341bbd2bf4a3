#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/file_set.h"
#include "tables/definition/definition.h"

/// The files of a closed table, taken together. A table exists when its .TAB does, so that file is the last to come and
/// the first to go: whenever the process ends, every .TAB on the disk has its data. Failures throw.
namespace tabrix {

/// The files that exist of a table: .TAB, data, .IND, .MAP, .ID. A database isn't among them, as it holds other tables,
/// nor is another program's file of such a name.
std::vector<std::string> ListComponentFiles(const std::string& tabPath, TableDataType type,
                                            const std::string& dataPath);

/// The same without data in which another table beside it has its rows too, unless that is `replacedTab`. It stays
/// where it is when this table goes.
std::vector<std::string> listFilesOfItsOwn(const std::string& tabPath, TableDataType type, const std::string& dataPath,
                                           const std::string& replacedTab = {});

/// Throws `claimedError` when a file that a table of that type would have at `tabPath` belongs to an open table, and
/// 825 when one is read-only or in use by another program, and 369 when one is somebody else's.
void requireReplaceable(const std::string& tabPath, TableDataType type, int claimedError);

/// Lets `changes` make the table `fromTab` appear at `toTab` too, in place of what is there; `claim` is the new .TAB,
/// if it has been begun. Returns the files that the table no longer needs under their old names.
std::vector<std::string> placeTable(platform::FileSet& changes, const std::string& fromTab, const std::string& toTab,
                                    int claimedError, std::optional<platform::NewFile> claim = {});

}  // namespace tabrix
