#pragma once

#include <string>
#include <string_view>

// A table finds its other files by its name, loosely: without blanks around it, and whatever its extension. These
// checks keep it from taking those of another table. Failures throw 644.

namespace tabrix {

/// The normalised path of a table, once a change of its files that was cut short is finished or taken back.
std::string settledPath(std::string_view tabPath);

/// Refuses " wells.tab" and "wells.txt" beside "wells.tab", and a data file that bears the name of the table's index or
/// objects.
void requireOwnCompanions(const std::string& tabPath, const std::string& dataPath);
/// The same, and no blanks around the name, since a table without them may yet be made.
void requireNameForNewTable(const std::string& tabPath, const std::string& dataPath = {});

/// Whether `path` is a link that leads elsewhere than to a file beside `other` and of its name, links followed.
bool isLinkAwayFrom(const std::string& path, const std::string& other);

/// The file that a link leads to; any other path as it is.
std::string behindLink(const std::string& path);
/// Whether a path is a link that leads to a file.
bool isLink(const std::string& path);

/// Where a table is to be changed: behind its link when that and the link to its rows lead to one table, which others
/// share. All other tables are changed where they are.
std::string placeOfTable(const std::string& tabPath);

}  // namespace tabrix
