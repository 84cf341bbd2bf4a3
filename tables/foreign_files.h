#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"

/// Data files that other programs have written: delimited texts, dBASE files, worksheets and Access databases. Each
/// opens through a .tab that describes it. Failures throw `TableError`.
namespace tabrix LU_DOOR {

struct ForeignKind {
    std::string name;                     ///< "Delimited text"
    std::vector<std::string> extensions;  ///< ".csv", ".txt"
};

/// All such kinds, as the user chooses among them.
std::vector<ForeignKind> foreignKinds();
/// Whether a file is of such a kind, by its extension.
bool isForeignFile(const std::string& path);
bool isDatabaseFile(const std::string& path);

/// The names of a database's tables, in UTF-8.
std::vector<std::string> tablesInDatabase(const std::string& path);

/// The .tab beside the file that names it, and in a database that table.
std::optional<std::string> findDefinition(const std::string& path, const std::string& databaseTable = {});

struct ForeignDefinition {
    std::string tabPath;
    /// Whether the text was found to have letters that no character set of tables holds together. Some read as "_".
    bool lacksLetters = false;
};

/// The .tab for the file. When there is none it is written, as it is anew for a text that has got another delimiter.
/// A text whose first line holds headings rather than values gives its columns these names, and has one row less.
ForeignDefinition defineForeignFile(const std::string& path, const std::string& databaseTable = {});

/// How many bytes of text are read until a table is open, from its data file, which may not have a .tab yet, or from
/// its .tab. 0 for one whose data is no text.
std::uint64_t bytesReadToOpen(const std::string& path, bool hasDefinition = true);

/// A path for a new table beside a file: under the file's name, with `part` added if given, or a longer name when that
/// belongs to another table or to a grid.
std::string freeTablePathBeside(const std::string& path, const std::string& part = {});

}  // namespace tabrix
