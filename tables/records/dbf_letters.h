#pragma once

#include <optional>
#include <string>

#include "tables/files/file_id.h"
#include "tables/text/letter_choice.h"

// The letters of dBASE files, of which a definition knows only the character set that they are read in. What the texts
// themselves show comes before what is said of them by the ".cpg" beside the file and the language byte of its header:
// both are often wrong.
namespace tabrix {

/// Whether the file holds its texts in UTF-8. It may be open.
bool isDbfInUtf8(FileId& file);

/// The set for the letters of a file in UTF-8; nothing for any other file.
std::optional<LetterSet> lettersOfUtf8Dbf(const std::string& path, CharsetId preferred = CharsetId::WindowsLatin1);

/// The set in which to read a file that nobody has described yet; nothing when neither it nor its texts tell.
std::optional<CharsetId> charsetOfDbf(const std::string& path);

/// Has an empty file under a work name take its texts as the file does in whose place it will come; whether that is in
/// UTF-8.
bool keepDbfLetters(FileId& file, const std::string& workPath);

}  // namespace tabrix
