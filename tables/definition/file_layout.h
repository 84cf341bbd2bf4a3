#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "tables/text/charset.h"
#include "tables/values/field.h"

/// What a data file from elsewhere looked like when this library described it. By that a later opening tells what has
/// changed in the file from what somebody has chosen in the definition. It stands there as comments, one a line, which
/// other programs skip, and lose when they write the definition anew: then the names of its fields have to tell.
///
///     ' Column of the file: Depth Smallint
namespace tabrix LU_DOOR {

struct FileColumn {
    std::string name;
    std::string type;  ///< The type that the library gave it, as definitions write it; empty for one not its own.

    bool operator==(const FileColumn&) const = default;
};

struct FileLayout {
    std::vector<FileColumn> columns;
    /// The rows below the titles of a worksheet, when the definition takes all of them.
    std::string wholeRange;
    /// Whether the table was given a file of another name. One that was copied by hand names such a file, too.
    bool hasChosenFile = false;
    /// Whether the types are known to fit the values, where older definitions have others (`hasOlderTypes`).
    bool fitsValues = false;
    /// Whether that was found since each value and each title between blanks stands in its own column.
    bool fitsColumns = false;
};

FileColumn columnOf(const FieldRecord& field);

/// Takes the layout from the text of a definition; without columns when none stands there.
FileLayout readFileLayout(std::string_view definition);
std::string fileLayoutText(const FileLayout& layout);

}  // namespace tabrix
